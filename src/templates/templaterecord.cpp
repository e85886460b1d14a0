#include "templaterecord.h"

#include "datafilewriting.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "numbers.h"
#include "prompts.h"
#include "tagtext.h"
#include "texts.h"
#include "userdatafile.h"

#include <algorithm>

namespace {

const QString newLine = u",\r\n"_qs;
const QString indent(5, u' ');

bool isBlank(const QString &text) { return trimBlanks(text).isEmpty(); }

QString trimmed(const QString &text) { return tagText(trimBlanks(text).toString()); }

/// A number may be typed with signs that would end it in the file, or mean something else there: "2,5" and "1.500".
QString withPoint(const QString &value)
{
    const QString text = trimmed(value);
    const bool hasSigns = text.contains(u',') || text.contains(u'.');
    const QString unit = text.endsWith(u"pts", Qt::CaseInsensitive) ? text.last(3) : QString();
    const std::optional<double> number = hasSigns ? typedNumber(text.chopped(unit.size())) : std::nullopt;
    return number ? (text.startsWith(u'+') ? u"+"_qs : QString()) + numberText(*number) + unit : text;
}

/// "12" would run into the name before it.
QString withSign(const QString &value, QChar sign)
{
    const QString text = withPoint(value);
    return !text.isEmpty() && text[0].isDigit() ? sign + text : text;
}

QString braced(const QString &trait)
{
    const QString text = trimmed(trait);
    return text.startsWith(u'{') ? text : u'{' + text + u'}';
}

QString quotedIfNeeded(const QString &trait)
{
    const QString text = trimmed(trait);
    return text.contains(u',') && !IsQuoted(text) ? u'"' + text + u'"' : text;
}

QString listBlock(const QString &tag, const QStringList &items)
{
    if (items.isEmpty())
        return {};
    return newLine + tag + u"(_\r\n"_qs + indent + items.join(newLine + indent) + u"_\r\n"_qs + indent + u')';
}

template<class Item>
QStringList itemsOf(const QList<TraitAndValue> &entries, Item item)
{
    QStringList items;
    for (const TraitAndValue &entry : entries) {
        if (!isBlank(entry.trait))
            items += item(entry);
    }
    return items;
}

QString limits(const QString &tag, const PickLimit (&wanted)[2])
{
    static const QString words[] = {{}, u"atleast "_qs, u"exactly "_qs, u"upto "_qs};
    QStringList phrases;
    for (const PickLimit &limit : wanted) {
        if (limit.qualifier != PickLimit::None)
            phrases += words[limit.qualifier] + QString::number(limit.value);
    }
    return phrases.isEmpty() ? QString() : indent + tag + u'(' + phrases.join(u", "_qs) + u"),\r\n"_qs;
}

/// Only the first word of a limit is read, so several go into parentheses.
QString limitValue(const QString &value)
{
    const QString text = trimmed(value);
    if (!text.contains(u' '))
        return text;
    for (const QString &unit : {u"points"_qs, u"pts"_qs}) {
        if (text.endsWith(unit, Qt::CaseInsensitive))
            return u'(' + text.chopped(unit.size()).trimmed() + u')' + unit;
    }
    return u'(' + text + u')';
}

QString rowText(const SelectionRecord::Row &row)
{
    QStringList codes;
    if (!isBlank(row.upto))
        codes += u"upto "_qs + limitValue(row.upto);
    if (!isBlank(row.downto))
        codes += u"downto "_qs + limitValue(row.downto);
    const QString trait = trimmed(row.trait);
    return (trait.contains(u',') ? braced(trait) : trait)
        + (codes.isEmpty() ? QString() : u" #codes("_qs + codes.join(u", "_qs) + u')');
}

QString selectionText(const SelectionRecord &selection, int number)
{
    QStringList rows;
    bool hasAdvantages = false;
    bool hasSkills = false;
    for (const SelectionRecord::Row &row : selection.rows) {
        if (isBlank(row.trait))
            continue;
        rows += rowText(row);
        const QString prefix = trimmed(row.trait).left(3).toUpper();
        hasAdvantages |= QStringList{u"AD:"_qs, u"DI:"_qs, u"PE:"_qs, u"QU:"_qs, u"TE:"_qs}.contains(prefix);
        hasSkills |= prefix == u"SK:" || prefix == u"SP:";
    }
    const QString wide(10, u' ');
    return newLine + u"select%1(_\r\n"_qs.arg(number) + indent + u"text(\""_qs
        + tagText(selection.Text, u"~P"_qs).replace(u'"', u'\'') + u"\"),\r\n"_qs + limits(u"pointswanted"_qs, selection.points)
        + limits(u"itemswanted"_qs, selection.items)
        + (hasAdvantages && hasSkills ? indent + u"multitype(yes),\r\n"_qs : QString()) + indent + u"list(_\r\n"_qs
        + (rows.isEmpty() ? QString() : wide + rows.join(newLine + wide)) + u"_\r\n"_qs + indent + u")_\r\n)"_qs;
}

} // namespace

QString needsText(const QList<TraitAndValue> &needs)
{
    if (needs.isEmpty())
        return u"No prerequisites"_qs;
    QStringList blocks;
    QStringList lines;   // of the block
    QStringList choices; // joined by ORs
    bool isJoining = false;
    const auto endLine = [&] {
        if (!choices.isEmpty())
            lines += choices.size() == 1 ? choices.first() : u'(' + choices.join(u" | "_qs) + u')';
        choices.clear();
    };
    for (const TraitAndValue &need : needs) {
        if (equalsNoCase(trimBlanks(need.trait), u"OR BLOCK")) {
            endLine();
            blocks += lines.join(u", "_qs);
            lines.clear();
            isJoining = false;
        } else if (equalsNoCase(trimBlanks(need.trait), u"OR")) {
            isJoining = !choices.isEmpty();
        } else if (isBlank(need.trait)) {
            endLine();
            isJoining = false;
        } else {
            if (!std::exchange(isJoining, false))
                endLine();
            const QString trait = trimmed(need.trait);
            choices += (trait.contains(u',') ? braced(trait) : trait) + withSign(need.value, u'=');
        }
    }
    endLine();
    blocks += lines.join(u", "_qs);
    return blocks.join(u" | "_qs);
}

QString TemplateRecord::problem() const
{
    if (isBlank(name) || name == u"Name Here")
        return u"You must enter a name for the template. This template was NOT saved."_qs;
    const std::pair<QStringView, const QString &> texts[] = {{u"name", name},
                                                             {u"name extension", nameExt},
                                                             {u"categories", categories},
                                                             {u"description", description},
                                                             {u"features", features},
                                                             {u"race", race}};
    for (const auto &[field, text] : texts) {
        if (!hasPairedParens(text)) // as in "1) at dawn"
            return u"Parentheses in the %1 have to come in pairs. This template was NOT saved."_qs.arg(field);
    }
    for (const TraitAndValue &bonus : gives) {
        if (!isBlank(bonus.trait) && isBlank(bonus.value))
            return u"The bonus to '%1' is empty. This template was NOT saved."_qs.arg(trimBlanks(bonus.trait));
        if (isBlank(bonus.trait) && !isBlank(bonus.value))
            return u"The bonus '%1' names no trait. This template was NOT saved."_qs.arg(trimBlanks(bonus.value));
    }
    for (qsizetype i = 0; i < selections.size(); ++i) {
        const SelectionRecord &selection = selections[i];
        const bool hasTraits = std::ranges::any_of(selection.rows, [](const auto &row) { return !isBlank(row.trait); });
        const auto demands = [](const PickLimit &limit) {
            return (limit.qualifier == PickLimit::AtLeast || limit.qualifier == PickLimit::Exactly) && limit.value > 0;
        };
        if (!hasTraits && (std::ranges::any_of(selection.points, demands) || std::ranges::any_of(selection.items, demands)))
            return u"Trait Selection Block %1 wants the user to pick something, but lists no traits. This template was NOT saved."_qs
                .arg(i + 1);
    }
    return {};
}

static bool costsPoints(const QString &trait, const KIVSystem &library)
{
    const ItemReference reference = ParseItemReference(StripBraces(trimBlanks(trait)));
    const int type = TypeIndexFromPrefix(reference.prefix);
    if (type == ItemTypes::Skill || type == ItemTypes::Spell)
        return true;
    const clsSystemItem *item = library.Items.at(library.ItemPositionByNameAndExt(trimBlanks(reference.rest), type));
    return item && item->ItemType() != ItemTypes::Equipment && leadingNumber(item->TagItem(u"cost")) != 0;
}

QString TemplateRecord::doubt(const KIVSystem &library) const
{
    for (qsizetype i = 0; i < selections.size(); ++i) {
        const SelectionRecord &selection = selections[i];
        if (std::ranges::any_of(selection.points, [](const PickLimit &limit) { return limit.qualifier != PickLimit::None; }))
            continue; // without a limit it wants exactly 0
        const auto row = std::ranges::find_if(selection.rows, [&](const auto &r) { return costsPoints(r.trait, library); });
        if (row != selection.rows.end())
            return u"Trait Selection Block %1 doesn't say how many points are wanted. That means none, so the user can't pick '%2', which costs points."_qs
                .arg(QString::number(i + 1), trimBlanks(row->trait));
    }
    return {};
}

QString TemplateRecord::text() const
{
    QString text = nameField(writtenName(name, nameExt)) + u", displaycost("_qs + trimmed(displayCost) + u"), cost("_qs
        + withPoint(cost) + u')';
    const auto add = [&](const QString &tag, const QString &value) {
        if (!value.isEmpty())
            text += newLine + tag + u'(' + tagText(value, tag == u"description" ? u"\\par "_qs : u" "_qs) + u')';
    };
    add(u"cat"_qs, categories);
    add(u"description"_qs, description);
    add(u"race"_qs, race);
    add(u"features"_qs, features);
    add(u"page"_qs, u"User"_qs);
    add(u"noresync"_qs, u"yes"_qs);
    add(u"owns"_qs, owns ? u"yes"_qs : QString());
    add(u"locks"_qs, locks ? u"yes"_qs : QString());
    add(u"hides"_qs, hides ? u"yes"_qs : QString());

    text += listBlock(u"gives"_qs, itemsOf(gives, [](const TraitAndValue &e) {
                          return withSign(e.value, u'+') + u" to "_qs + quotedIfNeeded(e.trait);
                      }));
    if (const QString prerequisites = needsText(needs); !needs.isEmpty() && !prerequisites.isEmpty())
        text += listBlock(u"needs"_qs, {prerequisites});
    text += listBlock(u"sets"_qs, itemsOf(sets, [](const TraitAndValue &e) {
                          const QString value = withPoint(e.value);
                          const QString trait = e.trait.contains(u',') ? quotedIfNeeded(e.trait) : braced(e.trait);
                          return trait + (value.isEmpty() || value.startsWith(u'=') ? value : u'=' + value);
                      }));
    const auto broughtAlong = [](const TraitAndValue &e) { return braced(e.trait) + withSign(e.value, u'='); };
    text += listBlock(u"adds"_qs, itemsOf(adds, broughtAlong));
    text += listBlock(u"creates"_qs, itemsOf(creates, broughtAlong));
    for (qsizetype i = 0; i < selections.size(); ++i)
        text += selectionText(selections[i], int(i) + 1);
    return text;
}

bool TemplateRecord::save(const QString &path, Prompts &prompts) const
{
    if (const QString wrong = problem(); !wrong.isEmpty()) {
        prompts.report(Prompts::Severity::Warning, wrong);
        return false;
    }
    if (!mayWriteDataFile(path, prompts, u"File '%1' does not exist. Create it?"_qs)) {
        prompts.report(Prompts::Severity::Information, u"This template was NOT saved."_qs);
        return false;
    }
    std::optional<UserDataFile> file = UserDataFile::open(path, prompts);
    if (!file)
        return false;
    file->insertTemplate(text());
    return file->save({QString::number(ItemTypes::Template) + writtenName(name, nameExt)}, prompts);
}
