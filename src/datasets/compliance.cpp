#include "compliance.h"

#include "character.h"
#include "crc32.h"
#include "datasetfile.h"
#include "folders.h"
#include "kivsystem.h"
#include "log.h"
#include "numbers.h"
#include "settingslists.h"
#include "tagtext.h"
#include "textfile.h"
#include "textsplitter.h"
#include "texts.h"
#include "traitprompts.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

using enum ReportLine::Color;

struct Difference
{
    QString tag;
    QString libraryValue;
    QString value;
};

/// "Region: %region%" is "Region: Ashmere" once the trait has asked, and "#list(Colors)" gives way to its result.
bool isFilledIn(const QString &expected, const QString &value)
{
    static const QRegularExpression gap(u"%\\w+%|#\\w+\\(.*\\)"_qs, QRegularExpression::DotMatchesEverythingOption);
    QStringList parts = expected.split(gap);
    if (parts.size() == 1)
        return false;
    for (QString &part : parts)
        part = QRegularExpression::escape(part);
    const QString pattern = QRegularExpression::anchoredPattern(parts.join(u".*"_qs));
    return QRegularExpression(pattern, QRegularExpression::DotMatchesEverythingOption).match(value).hasMatch();
}

/// The trait may have asked for a word of its own: "#inputreplace({Whose fault is it?}, XXWHO)".
QString withGaps(QString text, const QString &libraryTags)
{
    static const QRegularExpression question(uR"(#inputreplace\(\s*(?:\{[^}]*\}|"[^"]*"|[^,]*),\s*([^\s,)][^,)]*))"_qs,
                                             QRegularExpression::CaseInsensitiveOption);
    for (const QRegularExpressionMatch &asked : question.globalMatch(libraryTags))
        text.replace(asked.captured(1).trimmed(), u"%answer%"_qs, Qt::CaseInsensitive);
    return text;
}

template<class Counts>
QList<Difference> differences(const QString &libraryTags, const QString &tags, Counts counts)
{
    QList<Difference> differences;
    const QList<Tag> own = ReturnTagItems(tags);
    for (const Tag &expected : ReturnTagItems(libraryTags)) {
        for (const Tag &tag : own) {
            if (tag.name == expected.name && tag.value != expected.value && counts(tag.name, expected.value, tag.value)
                && !isFilledIn(withGaps(expected.value, libraryTags), tag.value))
                differences.append({tag.name, expected.value, tag.value});
        }
    }
    return differences;
}

/// "8" fits "7-9".
bool isWithin(const QString &techLevel, const QString &range)
{
    const QStringList ends = range.isEmpty() ? QStringList() : ParseToArray(range, u"-", Nesting::None);
    const double value = leadingNumber(techLevel);
    return ends.size() > 1 && leadingNumber(ends[0]) <= value && value <= leadingNumber(ends[1]);
}

class Validation
{
public:
    explicit Validation(const KIVCharacter &character) : m_character(character), m_library(character.library()) { }

    Report run(const QString &firstLine)
    {
        LogWrite(u"Beginning Validation..."_qs);
        if (!firstLine.isEmpty())
            addParagraph(firstLine, Red);
        addParagraph(u"Character: "_qs + m_character.Name);
        const auto progress = m_character.prompts().startProgress(u"Compliance Validation Report"_qs);
        const double count = m_character.Items.count();
        int done = 0;
        for (const clsItem &item : m_character.Items) {
            if (!progress->update(done++ / count, u"Checking "_qs + item.FullName()))
                return {};
            check(item);
        }
        summarize();
        return std::move(m_report);
    }

private:
    template<class Holder>
    struct Failed
    {
        const Holder *holder;
        QString tags;
    };

    void add(const QString &text = {}, ReportLine::Color color = Black) { m_report.append({text, color}); }
    /// With an empty line behind it.
    void addParagraph(const QString &text, ReportLine::Color color = Black)
    {
        add(text, color);
        add();
    }
    /// The same in the log and in the report.
    void tell(const QString &text, ReportLine::Color color = Black)
    {
        LogWrite(text);
        add(text, color);
    }
    static QString indented(const QString &text, int depth = 1) { return QString(2 * depth, u' ') + text; }

    void check(const clsItem &item)
    {
        const QString name = item.FullName();
        if (!item.TagItem(u"disabled").isEmpty()) {
            LogWrite(indented(name + u" ignored, since it is marked as disabled."_qs));
            add(u"'%1' ignored, since it is marked as disabled."_qs.arg(name), Blue);
            m_hasDisabled = true;
            return;
        }
        const clsSystemItem *definition = definitionOf(item);
        if (!definition) {
            LogWrite(indented(u"Not found. '%1' not found."_qs.arg(name)));
            add(u"Not found. '%1': No corresponding System item was found."_qs.arg(name), Blue);
            m_notFound += &item;
            return;
        }
        const bool isTechLevel = equalsNoCase(definition->fullNameView(), u"tech level");
        const QString failed =
            listDifferences(u"Item"_qs, name,
                            differences(definition->TagList(), item.TagList(),
                                        [&](const QString &tag, const QString &expected, const QString &value) {
                                            return tag != u"x" && tag != u"load" && !(tag == u"tl" && isWithin(value, expected))
                                                && !(tag == u"basevalue" && isTechLevel);
                                        }));
        if (!failed.isEmpty()) {
            m_failed.append({&item, failed});
            m_hasAnswers |= !definition->TagItem(u"x").isEmpty();
        }
        checkModifiers(item, 2);

        if (!item.NeedsCheck()) {
            tell(u"Item '%1' does not have all prereqs (needs) satisfied."_qs.arg(name));
            m_unmetNeeds += &item;
        }
        if (item.TabooFailed()) {
            const QString text = u"Item '%1' has taboo items on the character: "_qs.arg(name);
            tell(text);
            LogWrite(indented(item.TagItem(u"tabootext")));
            add(u'\t' + item.TagItem(u"tabootext"));
            m_taboos += &item;
        }
    }

    const clsSystemItem *definitionOf(const clsItem &item)
    {
        const QString name = item.FullName();
        const int type = item.ItemType();
        if (const QString former = item.TagItem(u"basedon"); !former.isEmpty()) {
            if (const clsSystemItem *found = m_library.Items.at(m_library.ItemPositionByNameAndExt(former, type))) {
                LogWrite(indented(u"%1 matched with %2 (using BasedOn)"_qs.arg(name, found->FullName())));
                add(u"Match using BasedOn. '%1' matched with system item '%2'"_qs.arg(name, found->FullName()), Blue);
                return found;
            }
            const QString text = u"BasedOn item '%1' not found."_qs.arg(former);
            LogWrite(indented(text));
            add(text, Blue);
        }
        if (const clsSystemItem *found = m_library.Items.at(m_library.ItemPositionByNameAndExt(name, type)))
            return found;
        const clsSystemItem *general = item.NameExt().isEmpty()
            ? nullptr
            : m_library.Items.at(m_library.ItemPositionByNameOnly(name, type));
        if (!general || !general->nameExtView().isEmpty())
            return nullptr;
        LogWrite(indented(u"%1 matched with %2"_qs.arg(name, general->FullName())));
        add(u"No exact match. '%1' matched with system item '%2'"_qs.arg(name, general->FullName()), Blue);
        return general;
    }

    /// Returns the names of the tags, each once.
    QString listDifferences(const QString &kind, const QString &name, const QList<Difference> &differences)
    {
        QString tags;
        if (!differences.isEmpty())
            add(u"%1 '%2':"_qs.arg(kind, name));
        for (const Difference &difference : differences) {
            const QString failure = u"tag '%1' failed compliance check."_qs.arg(difference.tag);
            LogWrite(indented(u"%1 '%2' "_qs.arg(kind, name) + failure));
            add(indented(failure));
            add(u"\tSystem Value: \t"_qs + difference.libraryValue);
            add(u"\tItem Value: \t"_qs + difference.value);
            InsertItemIntoList(difference.tag, tags);
            LogWrite(u"invalid = "_qs + tags);
        }
        return tags;
    }

    void checkModifiers(const ModifierHolder &owner, int depth)
    {
        if (owner.Mods.isEmpty())
            return;
        LogWrite(u"checking mods..."_qs);
        add(u"Checking mods for %1 ..."_qs.arg(owner.FullName()));
        for (const clsMod &modifier : owner.Mods) {
            const QString name = modifier.FullName();
            const clsMod *definition = definitionOf(modifier, depth);
            if (!definition) {
                LogWrite(indented(u"Not found. Modifier '%1' of Modifier Group '%2' not found."_qs.arg(name, modifier.Group()),
                                  depth));
                add(indented(u"Not found. Modifier '%1' of Modifier Group '%2' : No corresponding System item was found."_qs.arg(
                                 name, modifier.Group()),
                             depth),
                    Blue);
                m_modifiersNotFound += &modifier;
                continue;
            }
            const auto all = [](const QString &, const QString &, const QString &) { return true; };
            const QString failed = listDifferences(u"Modifier"_qs, name,
                                                   differences(definition->TagList(), modifier.TagList(), all));
            if (!failed.isEmpty())
                m_failedModifiers.append({&modifier, failed});
            checkModifiers(modifier, depth + 1);
        }
    }

    const clsMod *findModifier(const QString &group, const QString &name, const QString &ext) const
    {
        const auto found = std::ranges::find_if(m_library.Mods, [&](const clsMod &modifier) {
            return modifier.Group() == group && modifier.Name() == name && modifier.NameExt() == ext;
        });
        return found == m_library.Mods.end() ? nullptr : &*found;
    }

    const clsMod *definitionOf(const clsMod &modifier, int depth)
    {
        if (const QString former = modifier.TagItem(u"basedon"); !former.isEmpty()) {
            const QString group = modifier.TagItem(u"basedgroup");
            const NameAndExt parts = ParseNameAndExt(former);
            if (const clsMod *found = findModifier(group, parts.name.toString(), parts.ext.toString())) {
                const QString matched = u"'%1' matched with %2'%3' of ModGroup '%4'"_qs;
                LogWrite(indented(u"Modifier "_qs + matched.arg(modifier.FullName(), QString(), found->FullName(), found->Group())
                                      + u" (using BasedOn)"_qs,
                                  depth));
                add(indented(u"Match using BasedOn. "_qs
                                 + matched.arg(modifier.FullName(), u"system item "_qs, found->FullName(), found->Group()) + u'.',
                             depth),
                    Blue);
                return found;
            }
            tell(indented(u"BasedOn item '%1', from ModGroup '%2' not found."_qs.arg(former, group), depth), Blue);
        }
        return findModifier(modifier.Group(), modifier.Name(), modifier.NameExt());
    }

    void tellCount(qsizetype count, const QString &text)
    {
        LogWrite(QString::number(count) + text);
        add(u'\t' + QString::number(count) + text, count > 0 ? Red : Black);
    }

    template<class List, class Line>
    void addList(const QString &heading, const List &list, Line line)
    {
        if (list.isEmpty())
            return;
        add(heading);
        for (const auto &member : list)
            add(u'\t' + line(member));
        add();
    }

    void summarize()
    {
        const qsizetype failed = m_failed.size() + m_unmetNeeds.size() + m_taboos.size();
        const bool hasStrangers = !m_notFound.isEmpty() || !m_failed.isEmpty() || !m_modifiersNotFound.isEmpty()
            || !m_failedModifiers.isEmpty();
        add();
        if (!hasStrangers && failed == 0)
            return tell(u"Validation complete: All items compliant."_qs);
        tell(u"Validation complete: "_qs, Red);
        tellCount(m_notFound.size(), u" items not found."_qs);
        tellCount(failed, u" failed compliance in some way."_qs);
        tellCount(m_modifiersNotFound.size(), u" modifiers not found."_qs);
        tellCount(m_failedModifiers.size(), u" modifiers failed compliance in some way."_qs);
        add();

        const auto nameOf = [](const clsItem *item) { return item->FullName(); };
        const auto ofGroup = [](const clsMod &modifier) {
            return modifier.FullName() + u", of modifier group "_qs + modifier.Group();
        };
        const auto ownedBy = [](const clsMod &modifier) { return u"\t(owned by "_qs + modifier.Owner()->FullName() + u')'; };
        addList(u"Items not found in the System lists: "_qs, m_notFound, nameOf);
        addList(u"Items that failed to match System items: "_qs, m_failed,
                [](const Failed<clsItem> &item) { return item.holder->FullName() + u":\t"_qs + item.tags; });
        addList(u"Items that have unmet prereqs/needs: "_qs, m_unmetNeeds, nameOf);
        addList(u"Items that have taboo items on the character: "_qs, m_taboos,
                [](const clsItem *item) { return item->FullName() + u": \t"_qs + item->TagItem(u"tabootext"); });
        addList(u"Modifiers not found in the System lists: "_qs, m_modifiersNotFound,
                [&](const clsMod *modifier) { return ofGroup(*modifier) + ownedBy(*modifier); });
        addList(u"Modifiers that failed to match System items: "_qs, m_failedModifiers, [&](const Failed<clsMod> &modifier) {
            return ofGroup(*modifier.holder) + u":\t"_qs + modifier.tags + ownedBy(*modifier.holder);
        });
        if (hasStrangers)
            addParagraph(
                u"Note: It's likely that some items added from Racial Templates and Meta-Traits (through the creates() feature) will "
                "fail compliance checking. This is a result of the template creating custom versions of certain types of items in "
                "order to reduce clutter and improve ease of use."_qs);
        if (m_hasAnswers)
            addParagraph(
                u"Note: Some of these traits ask something when they are added. The answer in their Item Value is no mistake."_qs);
        if (m_hasDisabled)
            addParagraph(
                u"Note: There are two kinds of disabled items: 1) a template component that has been disabled; and, 2) the KIV created "
                "item of opposite point value that corresponds to the first type of disabled item. Type 2 is marked as disabled in "
                "order to prevent users from disabling it."_qs);
    }

    const KIVCharacter &m_character;
    const KIVSystem &m_library;
    Report m_report;
    QList<const clsItem *> m_notFound;
    QList<Failed<clsItem>> m_failed;
    QList<const clsItem *> m_unmetNeeds;
    QList<const clsItem *> m_taboos;
    QList<const clsMod *> m_modifiersNotFound;
    QList<Failed<clsMod>> m_failedModifiers;
    bool m_hasDisabled = false;
    bool m_hasAnswers = false; ///< perhaps, among the differences
};

} // namespace

Report ValidateCurrent(const KIVCharacter &character, const QString &firstLine) { return Validation(character).run(firstLine); }

std::optional<ReferenceDataSet> referenceDataSet(Prompts &prompts)
{
    const std::optional<ValidationFile> expected = IniReadValidationFile();
    const QString file = expected ? folders().dataFilesSystem() + expected->file : QString();
    const std::optional<QByteArray> bytes = expected && !expected->file.isEmpty() && FileExists(file) ? readFile(file)
                                                                                                      : std::nullopt;
    if (!bytes) {
        prompts.report(
            Prompts::Severity::Warning,
            u"Unable to find the 4th Edition file to validate with. No checking for 4th Edition compliance will occur.\n\nYou "
            "can try manually loading the 4th Edition data file, and using the option to Validate Against Current Files "
            "instead."_qs);
        return {};
    }

    ReferenceDataSet result{folders().dataSets + u"compliance_checking.qds"_qs, {}};
    const QString crc = QString::number(quint32(GetByteArrayCrc32(*bytes)), 16).toUpper();
    if (bytes->size() != expected->size || crc != expected->crc32) {
        prompts.report(
            Prompts::Severity::Warning,
            u"The file I found\n\n%1\n\ndoesn't seem to match the 4th Edition file I'm supposed to use. I'll still validate for 4th "
            "Edition compliance, but the result may not be correct."_qs.arg(file));
        result.warning = file + u" Failed CRC Check."_qs;
    }
    if (!WriteDataSetFile(result.path, {MakeAliasPath(PathKind::DataFiles, file)})) {
        prompts.report(Prompts::Severity::Error, u"The data set for checking can't be written."_qs);
        return {};
    }
    return result;
}
