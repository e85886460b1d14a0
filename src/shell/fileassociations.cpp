#include "fileassociations.h"

#include "folders.h"
#include "textfile.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QSettings>
#include <QStandardPaths>

namespace {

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

#ifdef Q_OS_WIN

bool associate(const QString &program)
{
    QSettings classes(u"HKEY_CURRENT_USER\\Software\\Classes"_qs, QSettings::NativeFormat);
    for (const FileType &type : fileTypes) {
        const QString name = text(type.name);
        classes.setValue(u'.' + text(type.extension) + u"/."_qs, name);
        classes.setValue(name + u"/."_qs, text(type.description));
        classes.setValue(name + u"/shell/open/command/."_qs, u"\"%1\" \"%2\""_qs.arg(QDir::toNativeSeparators(program), u"%1"_qs));
    }
    classes.sync();
    return classes.status() == QSettings::NoError;
}

#else

QString mimeType(const FileType &type) { return u"application/x-"_qs + text(type.name).replace(u'_', u'-'); }

QString mimePackage()
{
    QString package = u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                       "<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"_qs;
    for (const FileType &type : fileTypes) {
        package += u"  <mime-type type=\"%1\"><comment>%2</comment><glob pattern=\"*.%3\"/></mime-type>\n"_qs.arg(
            mimeType(type), text(type.description), text(type.extension));
    }
    return package + u"</mime-info>\n"_qs;
}

/// Within quotes of a desktop entry these signs need a backslash, and each backslash another one.
QString quoted(QString path)
{
    for (const QChar sign : u"\\\"`$"_qs)
        path.replace(sign, u"\\\\"_qs + (sign == u'\\' ? u"\\\\"_qs : QString(sign)));
    return u'"' + path.replace(u'%', u"%%"_qs) + u'"';
}

QString desktopEntry(const QString &program, const QStringList &mimeTypes)
{
    return u"[Desktop Entry]\nType=Application\nName=Quarn Chartomy\nComment=Characters of the Quarn role-playing game\n"
            "Exec=%1 %F\nTerminal=false\nCategories=Game;RolePlaying;\nMimeType=%2;\n"_qs.arg(quoted(program),
                                                                                              mimeTypes.join(u';'));
}

bool writeInto(const QString &folder, const QString &name, const QString &content)
{
    return QDir().mkpath(folder) && writeFile(folder + u'/' + name, content.toUtf8());
}

bool associate(const QString &program)
{
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString entry = u"quarn-chartomy.desktop"_qs;
    QStringList mimeTypes;
    for (const FileType &type : fileTypes)
        mimeTypes += mimeType(type);
    if (!writeInto(data + u"/mime/packages"_qs, u"quarn-chartomy.xml"_qs, mimePackage())
        || !writeInto(data + u"/applications"_qs, entry, desktopEntry(program, mimeTypes)))
        return false;
    // Desktops that keep no such indexes have no such programs either, and read the files themselves.
    QProcess::execute(u"update-mime-database"_qs, {data + u"/mime"_qs});
    QProcess::execute(u"update-desktop-database"_qs, {data + u"/applications"_qs});
    QProcess::execute(u"xdg-mime"_qs, QStringList{u"default"_qs, entry} + mimeTypes);
    return true;
}

#endif

} // namespace

bool SetFileAssociations()
{
    return associate(QCoreApplication::applicationFilePath());
}
