#include "launching.h"

#include "folders.h"
#include "prompts.h"
#include "textfile.h"
#include "version.h"

#include <QDesktopServices>
#include <QDir>
#include <QTemporaryDir>
#include <QTextBrowser>
#include <QUrl>

#include <gtest/gtest.h>

namespace {

/// In the place of the system's programs. A browser already has what a handler of addresses needs.
class Opener : public QTextBrowser
{
public:
    Opener()
    {
        for (const QString &scheme : {u"file"_qs, u"https"_qs, u"http"_qs})
            QDesktopServices::setUrlHandler(scheme, this, "setSource");
    }
    ~Opener() override
    {
        for (const QString &scheme : {u"file"_qs, u"https"_qs, u"http"_qs})
            QDesktopServices::unsetUrlHandler(scheme);
    }

    QStringList opened;

protected:
    void doSetSource(const QUrl &address, QTextDocument::ResourceType) override { opened += address.toString(); }
};

struct Told : Prompts
{
    QStringList texts;
    void report(Severity, const QString &text, const QString &) override { texts += text; }
};

} // namespace

TEST(LaunchDocument, OpensWhatIsMeantForReading)
{
    const QTemporaryDir dir;
    const Folders before = folders();
    folders() = Folders::under(dir.path(), dir.path() + u"/settings"_qs, dir.path() + u"/documents"_qs);
    QDir(dir.path()).mkpath(u"help"_qs);
    writeFile(dir.path() + u"/help/index_reference.html"_qs, "x");
    writeFile(dir.path() + u"/a#b.txt"_qs, "x");
    const QString reference = u"file://"_qs + dir.path() + u"/help/index_reference.html"_qs;
    const std::pair<QString, QString> targets[] = {
        {u"https://example.org/%version%"_qs, u"https://example.org/"_qs + VersionText()},
        {u" www.example.org "_qs, u"http://www.example.org"_qs},
        {u"help\\Index_Reference.html?v=%VERSION%"_qs, reference + u"?v="_qs + VersionText()},
        {folders().app + u"help\\index_reference.html#skills"_qs, reference + u"#skills"_qs},
        {reference, reference},
        {u"help\\ref_noteswindow.html"_qs, reference},
        {u"a#b.txt"_qs, u"file://"_qs + dir.path() + u"/a%23b.txt"_qs},
        {u"javascript:alert(1)"_qs, {}},
        {u"ms-settings:network"_qs, {}},
        {u"nowhere.html"_qs, {}},
        {{}, {}},
    };
    Opener opener;
    Told told;
    for (const auto &[target, address] : targets) {
        opener.opened.clear();
        told.texts.clear();
        EXPECT_EQ(LaunchDocument(target, told), !address.isEmpty()) << qPrintable(target);
        EXPECT_EQ(opener.opened.value(0), address);
        EXPECT_EQ(told.texts.size(), address.isEmpty() ? 1 : 0);
    }
    folders() = before;
}
