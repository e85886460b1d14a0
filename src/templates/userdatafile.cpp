#include "userdatafile.h"

#include "datafilelines.h"
#include "datafilereader.h"
#include "folders.h"
#include "kivsystem.h"
#include "numbers.h"
#include "prompts.h"
#include "textfile.h"
#include "texts.h"
#include "version.h"

#include <QDate>
#include <QLocale>
#include <QSet>

#include <algorithm>

namespace {

constexpr QByteArrayView marker = "Encoding=UTF-8";

QByteArray header()
{
    const QString stars(120, u'*');
    const QString lines[] = {
        u"Encoding=UTF-8"_qs,
        u"Version=3"_qs,
        u"* The version information above MUST be the first line of the data file, "_qs,
        u"* or the first line AFTER the 'Encoding=UTF-8' line, when that is included."_qs,
        {},
        u"Description=User created data file containing custom traits saved from within KIV."_qs,
        u"Program="_qs + VersionText(),
        {},
        u"[AUTHOR]"_qs,
        stars,
        u"*"_qs,
        u"* Quarn(R) Chartomy Data File"_qs,
        u"* Created: "_qs + QLocale().toString(QDate::currentDate(), QLocale::LongFormat),
        u"* Requires KIV v4 or later!"_qs,
        u"*"_qs,
        stars,
    };
    QString text;
    for (const QString &line : lines)
        text += line + u"\r\n"_qs;
    return text.toUtf8();
}

/// The bytes as they are, with our mark in front. Text without one that can't be UTF-8 is old 8-bit text.
QByteArray markedUtf8(QByteArray bytes)
{
    const bool hadMark = bytes.startsWith("\xEF\xBB\xBF");
    if (hadMark)
        bytes.remove(0, 3);
    if (bytes.first(std::min(bytes.size(), marker.size())).compare(marker, Qt::CaseInsensitive) == 0)
        return bytes;
    return marker.toByteArray() + "\r\n" + (hadMark || bytes.isValidUtf8() ? bytes : fromAnsi(bytes).toUtf8());
}

/// The lines of a data file as the reader sees them, with their places. Each byte counts as a character: what means
/// something to the reader is ASCII.
class PlacedLines
{
public:
    explicit PlacedLines(const QByteArray &bytes) : m_lines(QString::fromLatin1(bytes)) { }

    bool next()
    {
        if (m_lines.atEnd())
            return false;
        begin = m_lines.position();
        line = m_isAuthor ? m_lines.nextAsWritten() : m_lines.next();
        end = std::min(m_lines.position(), m_lines.size());
        if (line.startsWith(u'['))
            m_isAuthor = sectionName() == u"AUTHOR";
        return true;
    }
    QString sectionName() const { return line.mid(1, std::max<qsizetype>(0, line.size() - 2)).toString().toUpper(); }

    QStringView line;
    qsizetype begin = 0;
    qsizetype end = 0;

private:
    DataFileLines m_lines;
    bool m_isAuthor = false; ///< where lines don't go on
};

struct FoundSection
{
    QString name;
    qsizetype lastContent = 0; ///< behind the last line that says something
    QString category;          ///< in force where the section begins
    bool beginsWithCategory = false; ///< before its first entry
};

QList<FoundSection> sectionsOf(const QByteArray &bytes)
{
    QList<FoundSection> sections;
    PlacedLines lines(bytes);
    QString category;
    bool isUndecided = false;
    while (lines.next()) {
        if (lines.line.startsWith(u'[')) {
            sections.append({lines.sectionName(), lines.end, category});
            if (sections.last().name == u"BODY")
                category = u"<Humanoid>"_qs;
            isUndecided = true;
        } else if (!lines.line.isEmpty() && !sections.isEmpty()) {
            sections.last().lastContent = lines.end;
            const bool isCategory = lines.line.startsWith(u'<');
            if (isCategory)
                category = lines.line.toString();
            if (std::exchange(isUndecided, false))
                sections.last().beginsWithCategory = isCategory;
        }
    }
    return sections;
}

} // namespace

std::optional<UserDataFile> UserDataFile::open(const QString &path, Prompts &prompts)
{
    UserDataFile file;
    file.m_path = realPath(path); // an existing file may differ in letter case
    if (!FileExists(path)) {
        file.m_bytes = header();
        return file;
    }
    QString reason;
    const std::optional<QByteArray> bytes = readFile(path, &reason);
    if (bytes)
        reason = adviceForText(*bytes);
    if (!reason.isEmpty()) {
        prompts.report(Prompts::Severity::Error,
                       u"Nothing was saved, because the data file '%1' can't be read: %2"_qs.arg(path, reason));
        return {};
    }
    file.m_bytes = markedUtf8(*bytes);
    return file;
}

bool UserDataFile::hasOldCosts() const
{
    PlacedLines lines(m_bytes);
    while (lines.next()) {
        if (!lines.line.startsWith(u"version=", Qt::CaseInsensitive))
            continue;
        if (const int version = toInt(leadingNumber(lines.line.sliced(8))); version != 0)
            return version < 3;
    }
    return true;
}

void UserDataFile::insert(qsizetype place, const QString &lines, const QString &section)
{
    if (place > 0 && m_bytes[place - 1] != '\n' && m_bytes[place - 1] != '\r') {
        m_bytes.insert(place, "\r\n");
        place += 2;
    }
    m_place = place;
    m_added = lines;
    m_section = section;
    m_bytes.insert(place, lines.toUtf8());
}

void UserDataFile::append(const QStringList &lines) { insert(m_bytes.size(), lines.join(u"\r\n"_qs) + u"\r\n"_qs); }

void UserDataFile::insertTemplate(const QString &entry)
{
    static const QStringList names{u"NEWPACKAGES"_qs, u"TEMPLATES"_qs, u"META-TRAITS"_qs};
    const QList<FoundSection> sections = sectionsOf(m_bytes);
    const auto target = std::find_if(sections.rbegin(), sections.rend(),
                                     [](const FoundSection &section) { return names.contains(section.name); });
    // A category goes on in the section that follows. There is no line that ends one.
    const FoundSection *next = target == sections.rbegin() || target == sections.rend() ? nullptr : &*std::prev(target);
    const bool needsCategory = next && !next->beginsWithCategory;
    if (target == sections.rend() || (needsCategory && next->category.isEmpty()))
        return append({{}, u"[Templates]"_qs, u"<User Items>"_qs, entry});
    const QString lines = u"<User Items>\r\n"_qs + entry + u"\r\n"_qs;
    insert(target->lastContent, lines, u"[Templates]\r\n"_qs);
    if (needsCategory)
        m_bytes.insert(m_place + lines.toUtf8().size(), next->category.toLatin1() + "\r\n");
}

bool UserDataFile::standsAlone() const
{
    const qsizetype begin = m_place + (m_added.startsWith(u"\r\n") ? 2 : 0); // an empty line ends one that goes on after "_"
    const qsizetype end = m_place + m_added.toUtf8().size();
    bool beginsLine = false;
    bool endsLine = end == m_bytes.size();
    PlacedLines lines(m_bytes);
    while (lines.next()) {
        beginsLine |= lines.begin == begin;
        endsLine |= lines.begin == end;
    }
    return beginsLine && endsLine;
}

QString UserDataFile::misread(const QStringList &traits) const
{
    KIVSystem reread;
    DataFileReader(reread).read(u"Version=3\r\n"_qs + m_section + m_added, SplitPath(m_path).fileName);
    QSet<const clsSystemItem *> meant;
    for (const QString &trait : traits) {
        const clsSystemItem *item = reread.Items.at(reread.ItemPositionByNameAndExt(trait.mid(1), trait.left(1).toInt()));
        if (!item)
            return trait.mid(1);
        meant += item;
    }
    for (const clsSystemItem *item : reread.Items) {
        if (!meant.contains(item))
            return item->FullName();
    }
    return {};
}

bool UserDataFile::save(const QStringList &traits, Prompts &prompts) const
{
    const auto fail = [&prompts](const QString &text) {
        prompts.report(Prompts::Severity::Error, text);
        return false;
    };
    if (const QString name = misread(traits); !name.isEmpty())
        return fail(u"'%1' can't be written so that it could be read again. Nothing was saved."_qs.arg(name));
    if (!standsAlone())
        return fail(
            u"The last line of the data file '%1' isn't finished: it ends in a sign that makes it go on. What is added would become part of it. "
            "Nothing was saved."_qs.arg(m_path));
    QString reason;
    if (!writeFile(m_path, m_bytes, &reason))
        return fail(u"The data file '%1' can't be written: %2"_qs.arg(m_path, reason));
    return true;
}

QString withDataFileExtension(const QString &path)
{
    const QString trimmed = trimBlanks(path).toString();
    const QString name = SplitPath(trimmed).fileName;
    const bool isWhole = name.endsWith(u".qdf", Qt::CaseInsensitive) || (name.contains(u'.') && FileExists(trimmed));
    return name.isEmpty() || isWhole ? trimmed : trimmed + u".qdf"_qs;
}

bool mayWriteDataFile(const QString &path, Prompts &prompts, const QString &newFileQuestion)
{
    if (SplitPath(path).fileName.isEmpty())
        return false;
    if (!FileExists(path))
        return prompts.confirm(newFileQuestion.arg(path)) == Prompts::Answer::Yes;
    return path.endsWith(u".qdf", Qt::CaseInsensitive)
        || prompts.confirm(u"'%1' is no data file by its name. Shall it be changed all the same?"_qs.arg(path))
        == Prompts::Answer::Yes;
}

QString pickDataFile(Prompts &prompts, const QString &proposed)
{
    return withDataFileExtension(prompts.pickFile({.title = u"Save File As"_qs,
                                                   .folder = folders().dataFilesUser,
                                                   .fileName = proposed,
                                                   .filters = {u"Data Files (*.qdf)"_qs, u"All Files (*)"_qs},
                                                   .save = true,
                                                   .asksToReplace = false})); // the file only gets something more
}

QString SaveItemsGetFilename(Prompts &prompts)
{
    const QString path = pickDataFile(prompts);
    return mayWriteDataFile(path, prompts) ? path : QString();
}
