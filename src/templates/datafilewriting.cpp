#include "datafilewriting.h"

#include "datafilelines.h"
#include "datafilereader.h"
#include "folders.h"
#include "item.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "numbers.h"
#include "prompts.h"
#include "tagtext.h"
#include "textfile.h"
#include "texts.h"
#include "version.h"

#include <QDate>
#include <QLocale>
#include <QSet>

#include <algorithm>

namespace {

/// Results of calculations, and what ties a trait to its character.
const QSet<QString> &ownTags()
{
    static const QSet<QString> tags = [] {
        const QString all = u"name nameext cat needscheck taboofailed tabootext score basescore basepoints points baselevel level "
                            "multpoints apppoints premodspoints deflevel deffrom deffromid sd pointmult extralevels levelmult "
                            "childpoints stepoff step count premodscost ocount childrencosts childrenweights syslevels bonuslist "
                            "basedon parrylevel blocklevel chardamage chardamtype charrangehalfdam charrangemax charreach characc "
                            "chardr chardb charparry charrof charshots charrcl chararmordivisor charskillscore charskillused "
                            "charparryscore charminst chareffectivest parryatbonus parryatmult x pkids owned keep isparent "
                            "childkeylist parentkey locked hide initmods combokeys frozenlevel frozencost"_qs;
        const QStringList names = all.split(u' ');
        return QSet<QString>(names.begin(), names.end());
    }();
    return tags;
}

bool isRich(const QString &text)
{
    return text.startsWith(u"{\\rtf");
}

/// "5/10/20" as what each level adds: "5/5/10".
QString costInSteps(const QString &cost)
{
    QStringList steps = cost.split(u'/');
    double total = 0;
    for (QString &step : steps) {
        const std::optional<double> next = exactNumber(step);
        if (!next)
            return cost;
        step = numberText(*next - std::exchange(total, *next));
    }
    return steps.join(u'/');
}

QString tag(const QString &name, const QString &value)
{
    const bool isProse = name == u"description" || name == u"notes";
    return u',' + name + u'(' + tagText(value, isProse && !isRich(value) ? u"\\par "_qs : u" "_qs) + u')';
}

bool isBareField(const QString &value)
{
    return !value.isEmpty() && !value.contains(u'(') && !value.contains(u',');
}

QString header()
{
    const QString stars(120, u'*');
    const QString lines[] = {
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
    return text;
}

/// A section of a data file as the reader sees it, with its place in the text.
struct FoundSection
{
    QString name;
    qsizetype begin = 0;      ///< of its header
    qsizetype content = 0;    ///< behind the header
    qsizetype lastContent = 0; ///< behind the last line that says something
    QString category;         ///< in force where the section begins
    bool beginsWithCategory = false; ///< before its first entry
};

QList<FoundSection> sectionsOf(const QString &text)
{
    QList<FoundSection> sections;
    DataFileLines lines(text);
    QString category;
    bool isUndecided = false;
    while (!lines.atEnd()) {
        const qsizetype begin = lines.position();
        const bool isAuthor = !sections.isEmpty() && sections.last().name == u"AUTHOR";
        const QStringView line = isAuthor ? lines.nextAsWritten() : lines.next();
        if (line.isEmpty())
            continue;
        if (line.startsWith(u'[')) {
            const qsizetype end = std::min(lines.position(), text.size());
            sections.append({line.mid(1, std::max<qsizetype>(0, line.size() - 2)).toString().toUpper(), begin, end, end, category});
            isUndecided = true;
            continue;
        }
        if (sections.isEmpty())
            continue;
        sections.last().lastContent = std::min(lines.position(), text.size());
        const bool isCategory = line.startsWith(u'<');
        if (isCategory)
            category = line.toString();
        if (std::exchange(isUndecided, false))
            sections.last().beginsWithCategory = isCategory;
    }
    return sections;
}

} // namespace

QString nameField(const QString &name)
{
    static const QString signs = u"*#[<"_qs;
    const bool isSafe = !name.contains(u',') && !name.startsWith(u"//") && !(name.size() > 0 && signs.contains(name[0]))
        && !name.endsWith(u'_') && !name.endsWith(u'|');
    if (isSafe)
        return name;
    return name.contains(u'"') ? u'{' + name + u'}' : u'"' + name + u'"';
}

QString tagText(const QString &text, const QString &lineEnd)
{
    QString result = text;
    result.replace(u"\r\n"_qs, u"\n"_qs).replace(u'\r', u'\n').replace(u'\n', lineEnd);
    result.replace(u" //"_qs, u" / /"_qs);
    // An unpaired bracket gets one that means nothing to the reader, an odd quote becomes an inch mark.
    const auto pair = [&result](QChar open, QChar close, QChar plainOpen, QChar plainClose) {
        QList<qsizetype> waiting;
        for (qsizetype i = 0; i < result.size(); ++i) {
            if (result[i] == open)
                waiting += i;
            else if (result[i] == close && !waiting.isEmpty())
                waiting.removeLast();
            else if (result[i] == close)
                result[i] = plainClose;
        }
        for (const qsizetype place : std::as_const(waiting))
            result[place] = plainOpen;
    };
    pair(u'(', u')', u'[', u']');
    pair(u'{', u'}', u'[', u']');
    if (result.count(u'"') % 2 == 1)
        result[result.lastIndexOf(u'"')] = QChar(0x2033);
    return result;
}

QString modifiersText(const ModifierHolder &owner)
{
    static const QStringList leftOut{u"name"_qs, u"nameext"_qs, u"premodsvalue"_qs, u"value"_qs, u"valuenum"_qs, u"initmods"_qs};
    QStringList entries;
    for (const clsMod &modifier : owner.Mods) {
        QString entry = u'"' + tagText(modifier.FullName()).remove(u'"') + u'"';
        const QString cost = modifier.TagItem(u"cost");
        if (isBareField(cost))
            entry += u", "_qs + cost;
        for (const Tag &own : ReturnTagItems(modifier.TagList())) {
            const bool isWritten = leftOut.contains(own.name) || (own.name == u"cost" && isBareField(cost));
            if (!isWritten)
                entry += tag(own.name, own.value);
        }
        if (const QString below = modifiersText(modifier); !below.isEmpty())
            entry += u",initmods("_qs + below + u')';
        entries += u'{' + entry + u'}';
    }
    return entries.join(u" | "_qs);
}

TraitLine TraitLine::of(const clsItem &item, bool inSteps)
{
    const int type = item.ItemType();
    const bool hasCost = type >= ItemTypes::Advantage && type <= ItemTypes::Perk;
    const QString second = hasCost ? u"cost"_qs : type == ItemTypes::Skill ? u"type"_qs : QString();
    TraitLine line;
    line.text = nameField(tagText(item.FullName()));
    QString tags;
    QString bare;
    for (const Tag &own : ReturnTagItems(item.TagList())) {
        const bool isKeptStep = own.name == u"step" && type == ItemTypes::Attribute;
        if ((ownTags().contains(own.name) && !isKeptStep)
            || (type == ItemTypes::Equipment && (own.name == u"cost" || own.name == u"weight")))
            continue;
        const bool isStepCost = inSteps
            && ((hasCost && own.name == u"cost") || (type == ItemTypes::Attribute && (own.name == u"up" || own.name == u"down")));
        const QString value = isStepCost ? costInSteps(own.value) : own.value;
        if (own.name == second && bare.isEmpty() && isBareField(value))
            bare = value;
        else if (!value.isEmpty())
            tags += tag(own.name, value);
    }
    if (!bare.isEmpty())
        line.text += u", "_qs + bare;
    line.text += tags;
    const QString categories = item.TagItem(u"cat");
    if (type != ItemTypes::Attribute && !categories.isEmpty())
        line.text += tag(u"cat"_qs, categories);
    line.modifiers = modifiersText(item);
    return line;
}

// Files

UserDataFile UserDataFile::open(const QString &path)
{
    UserDataFile file;
    file.m_path = path;
    file.m_text = FileExists(path) ? ReadTextFile(path) : header();
    return file;
}

bool UserDataFile::hasOldCosts() const
{
    DataFileLines lines(m_text);
    while (!lines.atEnd()) {
        const QStringView line = lines.next();
        if (line.startsWith(u"version=", Qt::CaseInsensitive))
            return leadingNumber(line.sliced(8)) < 3;
        if (line.startsWith(u'['))
            break;
    }
    return true;
}

void UserDataFile::append(const QStringList &lines)
{
    if (!m_text.isEmpty() && !m_text.endsWith(u'\n'))
        m_text += u"\r\n"_qs;
    m_text += lines.join(u"\r\n"_qs) + u"\r\n"_qs;
}

void UserDataFile::insertTemplate(const QString &entry)
{
    static const QStringList names{u"NEWPACKAGES"_qs, u"TEMPLATES"_qs, u"META-TRAITS"_qs};
    const QList<FoundSection> sections = sectionsOf(m_text);
    const auto target = std::find_if(sections.rbegin(), sections.rend(),
                                     [](const FoundSection &section) { return names.contains(section.name); });
    if (target == sections.rend()) {
        append({{}, u"[Templates]"_qs, u"<User Items>"_qs, entry});
        return;
    }
    QString inserted = u"<User Items>\r\n"_qs + entry + u"\r\n"_qs;
    const qsizetype next = sections.size() - (target - sections.rbegin());
    if (next < sections.size() && !sections[next].beginsWithCategory && !sections[next].category.isEmpty())
        inserted += sections[next].category + u"\r\n"_qs; // a category goes on in the section that follows
    const qsizetype place = target->lastContent;
    if (place > 0 && m_text[place - 1] != u'\n')
        inserted.prepend(u"\r\n"_qs);
    m_text.insert(place, inserted);
}

bool UserDataFile::save(const QStringList &traits, Prompts &prompts) const
{
    KIVSystem reread;
    DataFileReader(reread).read(m_text, SplitPath(m_path).fileName);
    for (const QString &trait : traits) {
        const int type = trait.left(1).toInt();
        if (reread.ItemPositionByNameAndExt(trait.mid(1), type) >= 0)
            continue;
        prompts.report(Prompts::Severity::Error,
                       u"'%1' can't be written so that it could be read again. Nothing was saved."_qs.arg(trait.mid(1)));
        return false;
    }
    QString reason;
    if (writeFile(m_path, "Encoding=UTF-8\r\n" + m_text.toUtf8(), &reason))
        return true;
    prompts.report(Prompts::Severity::Error, u"The data file '%1' can't be written: %2"_qs.arg(m_path, reason));
    return false;
}

QString withDataFileExtension(const QString &path)
{
    const QString trimmed = trimBlanks(path).toString();
    const QString name = SplitPath(trimmed).fileName;
    return name.isEmpty() || name.contains(u'.') ? trimmed : trimmed + u".QDF"_qs;
}

bool mayWriteDataFile(const QString &path, Prompts &prompts)
{
    if (SplitPath(path).fileName.isEmpty())
        return false;
    if (!FileExists(path)) {
        return prompts.confirm(u"%1\nThe file '%1' does not exist. Create it?"_qs.arg(path)) == Prompts::Answer::Yes;
    }
    return path.endsWith(u".qdf", Qt::CaseInsensitive)
        || prompts.confirm(u"'%1' is no data file by its name. Shall it be changed all the same?"_qs.arg(path)) == Prompts::Answer::Yes;
}

QString SaveItemsGetFilename(Prompts &prompts, const QString &proposed)
{
    Prompts::FileQuestion question{u"Save File As"_qs, folders().dataFilesUser, proposed,
                                   {u"Data Files (*.QDF)"_qs, u"All Files (*)"_qs}, true};
    const QString path = withDataFileExtension(prompts.pickFiles(question).value(0));
    return mayWriteDataFile(path, prompts) ? path : QString();
}
