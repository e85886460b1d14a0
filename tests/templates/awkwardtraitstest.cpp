#include "awkwardtexts.h"
#include "character.h"
#include "config.h"
#include "datafilereader.h"
#include "datafilewriting.h"
#include "item.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "tagtext.h"
#include "textfile.h"
#include "traitprompts.h"
#include "traitsaving.h"

#include <QRegularExpression>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

const QStringList writtenTags{u"cost"_qs, u"notes"_qs, u"usernotes"_qs, u"description"_qs, u"page"_qs, u"damage"_qs};

/// What has to survive: words, numbers and most signs.
QString essence(QString text)
{
    static const QRegularExpression replaced(u"[\\s(){}\\[\\]\"\u2033/]|\\\\par"_qs);
    return text.remove(replaced);
}

/// Without what the values of others hold.
QHash<QString, QString> tagsOf(const QString &tagList)
{
    QHash<QString, QString> tags;
    for (const Tag &tag : ReturnTagItems(tagList))
        tags[tag.name] = tag.value;
    return tags;
}

std::unique_ptr<clsItem> awkwardTrait(AwkwardTexts &texts, int type, int number)
{
    auto item = std::make_unique<clsItem>();
    item->setItemType(type);
    while (item->Name().isEmpty()) // refuses single parentheses
        item->setNames(texts.text(4) + u"No%1"_qs.arg(number) + texts.text(2), texts.upTo(2) ? QString() : texts.text(3));
    for (const QString &tag : writtenTags + QStringList{u"type"_qs, u"cat"_qs}) {
        if (texts.upTo(1))
            item->setTagItem(tag, texts.text(texts.upTo(12)));
    }
    for (int i = texts.upTo(3); i > 0; --i) {
        const auto modifier = std::make_shared<clsMod>();
        modifier->setIDKey(i);
        modifier->NewTagList(u",name(Mod%1),cost(+5%)"_qs.arg(i));
        modifier->setTagItem(u"name", u"Mod"_qs + texts.text(3));
        modifier->setTagItem(u"notes", texts.text(5));
        item->addModifier(modifier);
    }
    return item;
}

struct Quiet : TraitPrompts
{
    QString path;
    QStringList told;
    void report(Severity severity, const QString &text, const QString &) override
    {
        if (severity != Severity::Information)
            told += text;
    }
    Answer confirm(const QString &, const QString &) override { return Answer::Yes; }
    QStringList pickFiles(FileQuestion &) override { return {path}; }
};

} // namespace

TEST(AwkwardTraits, ComeBackFromTheFileOneByOne)
{
    const QTemporaryDir folder;
    Quiet prompts;
    prompts.path = folder.filePath(u"worst.qdf"_qs);
    AwkwardTexts texts(1);
    std::vector<std::unique_ptr<clsItem>> traits;
    QList<clsItem *> saved;
    const int count = 600;
    for (int i = 0; i < count; ++i)
        saved += traits.emplace_back(awkwardTrait(texts, ItemTypes::Advantage + i % 8, i)).get();
    Config config;
    KIVSystem library;
    SaveItemsToDataFile(KIVCharacter({&library, &config, &prompts}), saved, prompts);
    ASSERT_EQ(prompts.told.join(u' ').toStdString(), "");

    DataFileReader(library).read(ReadTextFile(prompts.path), prompts.path);
    EXPECT_EQ(library.Items.count(), count);
    for (const clsItem *item : saved) {
        SCOPED_TRACE(TraitLine::of(*item).whole().toStdString());
        const clsSystemItem *copy = library.Items.item(QString::number(item->ItemType())
                                                       + writtenName(item->Name(), item->NameExt()));
        ASSERT_TRUE(copy);
        EXPECT_EQ(essence(copy->FullName()).toStdString(), essence(item->FullName()).toStdString());
        const QHash<QString, QString> written = tagsOf(item->TagList());
        const QHash<QString, QString> read = tagsOf(copy->TagList());
        for (const QString &tag : writtenTags) {
            const bool isOwn = tag == u"cost" && item->ItemType() == ItemTypes::Equipment;
            EXPECT_EQ(essence(read[tag]).toStdString(), isOwn ? "" : essence(written[tag]).toStdString()) << tag.toStdString();
        }
    }
}
