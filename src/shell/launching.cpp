#include "launching.h"

#include "folders.h"
#include "prompts.h"
#include "texts.h"
#include "version.h"

#include <QDesktopServices>
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QUrl>

namespace {

/// The path of something that exists, or nothing.
QString found(const QString &path)
{
    QStringList places{path};
    if (QDir::isRelativePath(newFilePath(path)))
        places.prepend(folders().app + path);
    for (const QString &place : places) {
        const QString real = realPath(place);
        if (!path.isEmpty() && QFileInfo::exists(real))
            return QFileInfo(real).absoluteFilePath();
    }
    return {};
}

/// A missing page of the reference leads to its first one.
QString foundOrReference(const QString &path)
{
    const QString real = found(path);
    const bool isHelp = SplitPath(path).fileName.startsWith(u"ref_", Qt::CaseInsensitive);
    return real.isEmpty() && isHelp ? found(u"help/index_reference.html"_qs) : real;
}

/// "help\index.html#skills": what follows the file's name is for the reader of the file.
QUrl fileAddress(const QString &target)
{
    if (const QString path = found(target); !path.isEmpty())
        return QUrl::fromLocalFile(path);
    static const QRegularExpression rest(u"[?#].*$"_qs);
    const QRegularExpressionMatch match = rest.match(target);
    const QString path = foundOrReference(target.first(match.hasMatch() ? match.capturedStart() : target.size()));
    if (path.isEmpty())
        return {};
    return QUrl::fromLocalFile(path).resolved(QUrl(match.captured()));
}

QUrl addressOf(const QString &target)
{
    static const QRegularExpression scheme(u"^([a-z][a-z0-9+.-]+):"_qs, QRegularExpression::CaseInsensitiveOption);
    const QString kind = scheme.match(target).captured(1).toLower();
    if (kind == u"http" || kind == u"https" || kind == u"mailto")
        return QUrl(target);
    if (kind == u"file")
        return fileAddress(QUrl(target).toLocalFile());
    if (target.startsWith(u"www.", Qt::CaseInsensitive))
        return QUrl(u"http://"_qs + target);
    return fileAddress(target);
}

bool open(const QUrl &address)
{
    if (!address.isValid() || address.isEmpty())
        return false;
    if (QDesktopServices::openUrl(address))
        return true;
#if defined(Q_OS_UNIX) && !defined(Q_OS_MACOS)
    return QProcess::startDetached(u"xdg-open"_qs, {address.toString(QUrl::FullyEncoded)}); // without a display
#else
    return false;
#endif
}

} // namespace

bool LaunchDocument(const QString &target, Prompts &prompts)
{
    QString wanted = trimBlanks(target).toString();
    for (const QString &token : {u"%version%"_qs, u"kiv_long_ver"_qs})
        ReplaceNoCase(wanted, token, VersionText());
    if (open(addressOf(wanted)))
        return true;
    prompts.report(Prompts::Severity::Information, u"Failed to launch: "_qs + wanted);
    return false;
}
