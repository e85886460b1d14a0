#include "datasetfile.h"

#include "datafilelines.h"
#include "folders.h"
#include "texts.h"
#include "textfile.h"

/// Cuts at commas. Nothing inside quotes counts, so a path may hold commas and single parentheses.
static QStringList entriesOf(QStringView list)
{
    QStringList entries;
    bool inQuotes = false;
    qsizetype start = 0;
    for (qsizetype i = 0; i <= list.size(); ++i) {
        if (i < list.size() && list[i] == u'"')
            inQuotes = !inQuotes;
        if (i < list.size() && (inQuotes || list[i] != u','))
            continue;
        QStringView entry = trimBlanks(list.sliced(start, i - start));
        if (entry.startsWith(u'"'))
            entry = entry.mid(1, entry.size() - (entry.size() > 1 && entry.endsWith(u'"') ? 2 : 1));
        entries += entry.toString();
        start = i + 1;
    }
    return entries;
}

/// Calls \a use with the name and value of each item in a line like "files(...),other(...)".
template<typename Use>
static void forEachList(QStringView line, Use use)
{
    bool inQuotes = false;
    int depth = 0;
    qsizetype name = 0;
    qsizetype value = 0;
    for (qsizetype i = 0; i < line.size(); ++i) {
        const QChar c = line[i];
        if (c == u'"') {
            inQuotes = !inQuotes;
        } else if (inQuotes) {
            continue;
        } else if (c == u'(' && depth++ == 0) {
            value = i + 1;
        } else if (c == u')' && depth > 0 && --depth == 0) {
            use(trimBlanks(line.sliced(name, value - 1 - name)), line.sliced(value, i - value));
        } else if (c == u',' && depth == 0) {
            name = i + 1;
        }
    }
}

QStringList ReadDataSetFiles(const QString &path)
{
    QStringList files;
    for (const QString &line : readLines(path, TextEncoding::Detect)) {
        forEachList(line, [&](QStringView name, QStringView value) {
            if (equalsNoCase(name, u"files"))
                files = trimBlanks(value).isEmpty() ? QStringList() : entriesOf(value);
        });
    }
    return files;
}

bool WriteDataSetFile(const QString &path, const QStringList &files)
{
    static constexpr QStringView systemFolder = u"%sys%\\"; // where bare names belong anyway
    QStringList entries;
    for (const QString &file : files) {
        if (file.contains(u'"'))
            return false; // it would swallow the files behind it
        const auto [folder, fileName] = SplitPath(file);
        const QString entry = equalsNoCase(folder, systemFolder) ? fileName : file;
        if (!entry.isEmpty())
            entries += u'"' + entry + u'"';
    }
    const QString line = u"files("_qs + entries.join(u", "_qs) + u")\r\n"_qs;
    return writeFile(path, fitsAnsi(line) ? toAnsi(line) : "Encoding=UTF-8\r\n" + line.toUtf8());
}

QString GetQDFDescription(const QString &path)
{
    static constexpr QStringView key = u"description=";
    if (!FileExists(path))
        return u"<file not found>"_qs;
    DataFileLines lines(ReadTextFileBytes(path, TextEncoding::Detect));
    while (!lines.atEnd()) {
        const QStringView line = lines.next();
        if (line.startsWith(key, Qt::CaseInsensitive))
            return line.sliced(key.size()).toString();
        if (line.startsWith(u'['))
            break;
    }
    return u"<no description found>"_qs;
}
