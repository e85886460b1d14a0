#include "fileassociations.h"

#include "folders.h"
#include "textfile.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QSettings>
#include <QStandardPaths>

#ifndef Q_OS_WIN
static void loadDesktopFiles()
{
    Q_INIT_RESOURCE(desktopfiles); // a static library's resources wait to be asked for
}
#endif

namespace {

#ifdef Q_OS_WIN

struct FileType
{
    const char16_t *extension;
    const char16_t *name;
    const char16_t *description;
};

constexpr FileType fileTypes[] = {
    {u"kiv3", u"kiv3_char", u"KIV3 Character file"},
    {u"kiv4", u"kiv4_char", u"KIV4 Character file"},
    {u"kiv4base", u"kiv4_charbase", u"KIV4 Character Base file"},
    {u"kiv4party", u"kiv4_party", u"KIV4 Party List file"},
};

QString text(const char16_t *text) { return QString::fromUtf16(text); }

bool associate(const QString &program)
{
    QSettings classes(u"HKEY_CURRENT_USER\\Software\\Classes"_qs, QSettings::NativeFormat);
    for (const FileType &type : fileTypes) {
        const QString name = text(type.name);
        classes.setValue(u'.' + text(type.extension) + u"/."_qs, name);
        classes.setValue(name + u"/."_qs, text(type.description));
        classes.setValue(name + u"/shell/open/command/."_qs,
                         u"\"%1\" \"%2\""_qs.arg(QDir::toNativeSeparators(program), u"%1"_qs));
    }
    classes.sync();
    return classes.status() == QSettings::NoError;
}

#else

/// Within quotes of a desktop entry these signs need a backslash, and each backslash another one.
QString quoted(QString path)
{
    for (const QChar sign : u"\\\"`$"_qs)
        path.replace(sign, u"\\\\"_qs + (sign == u'\\' ? u"\\\\"_qs : QString(sign)));
    return u'"' + path.replace(u'%', u"%%"_qs) + u'"';
}

/// One of the files that an installation gives the desktop, too.
QByteArray desktopFile(const QString &name) { return readFile(u":/desktop/"_qs + name).value_or(QByteArray()); }

bool associate(const QString &program)
{
    loadDesktopFiles();
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString name = u"quarn-chartomy.desktop"_qs;
    QString entry = QString::fromUtf8(desktopFile(name));
    entry.replace(u"Exec=kiv4 "_qs, u"Exec=%1 "_qs.arg(quoted(program))); // it may stand where no search path leads
    const std::pair<QString, QByteArray> files[] = {
        {u"/mime/packages/quarn-chartomy.xml"_qs, desktopFile(u"quarn-chartomy.xml"_qs)},
        {u"/icons/hicolor/scalable/apps/quarn-chartomy.svg"_qs, desktopFile(u"quarn-chartomy.svg"_qs)},
        {u"/applications/"_qs + name, entry.toUtf8()},
    };
    for (const auto &[path, content] : files) {
        if (!QDir().mkpath(SplitPath(data + path).folder) || !writeFile(data + path, content))
            return false;
    }
    // Desktops that keep no such indexes have no such programs either, and read the files themselves.
    QProcess::execute(u"update-mime-database"_qs, {data + u"/mime"_qs});
    QProcess::execute(u"update-desktop-database"_qs, {data + u"/applications"_qs});
    const QString mimeTypes = entry.section(u"MimeType="_qs, 1).section(u'\n', 0, 0);
    QProcess::execute(u"xdg-mime"_qs, QStringList{u"default"_qs, name} + mimeTypes.split(u';', Qt::SkipEmptyParts));
    return true;
}

#endif

} // namespace

bool SetFileAssociations() { return associate(QCoreApplication::applicationFilePath()); }
