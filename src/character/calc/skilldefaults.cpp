// The level at which a skill can be used without learning it, from another trait.

#include "calcnumbers.h"
#include "calculationstate.h"
#include "itemtypes.h"
#include "reference.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>
#include <set>

namespace {

/// Used when nothing better is found; a default this low is as good as none.
constexpr int lowest = -999;

QString quoted(const QString &text) { return u'"' + text + u'"'; }

/// "8^" is 8 and "8+1^" is 8+1.
QStringView plainTechLevel(QStringView text)
{
    const auto digitsEnd = [&](qsizetype from) {
        while (from < text.size() && text[from] >= u'0' && text[from] <= u'9')
            ++from;
        return from;
    };
    qsizetype end = digitsEnd(0);
    if (end < text.size() && text[end] == u'+')
        end = digitsEnd(end + 1);
    return text.first(end);
}

int techLevelPenalty(int difference)
{
    if (difference > 3)
        return lowest;
    if (difference > 0)
        return -5 * difference;
    return difference < 0 ? 2 * difference + 1 : 0;
}

}

/// Replaces the words that stand for the skill's prerequisites.
void TraitCalculation::expandPrerequisites(QString &defaults) const
{
    for (const QStringView word : {u"prereqlist", u"lowprereq", u"prereq"}) {
        const qsizetype found = defaults.indexOf(word, 0, Qt::CaseInsensitive);
        if (found < 0)
            continue;
        const QString before = defaults.first(found);
        const QString after = defaults.sliced(found + word.size());
        QStringList needs;
        for (const QString &need : GetPrereqArray(m_item))
            needs += StripQuotes(need).toString();
        if (word == u"lowprereq") {
            defaults = lowestPrerequisite(before, needs, after);
            continue;
        }
        for (QString &need : needs)
            need = before + quoted(need) + after;
        defaults = needs.join(u", "_qs);
    }
}

QString TraitCalculation::lowestPrerequisite(const QString &before, const QStringList &needs, const QString &after) const
{
    QString result;
    Money lowestValue = Money::fromWhole(99'999);
    for (const DefaultCandidate &candidate : expandedDefaults(needs)) {
        const clsItem *item = m_character.itemByKey(candidate.key);
        const QString text = before + quoted(PrefixFromType(item->ItemType()) + u':' + item->FullName()) + after;
        const Money value = toMoney(solve(text));
        if (value < lowestValue) {
            lowestValue = value;
            result = text;
        }
    }
    return result;
}

/// One candidate for each trait of the character that an entry means.
QList<TraitCalculation::DefaultCandidate> TraitCalculation::expandedDefaults(const QStringList &entries) const
{
    QList<DefaultCandidate> candidates;
    for (const QString &entry : entries) {
        // Without "(" and ")": in "SK:Guns (Pistol)-2" they belong to the name, and functions name no trait.
        const QStringView firstPart = ParseByChars(entry, u"+-/*=><&|^\\", allNesting)[0];
        const Reference reference = Reference::inFormula(trimBlanks(firstPart));
        const QStringView valueTag = reference.tag.isEmpty() ? reference.usualTag : reference.tag;
        const QString formula = u"??"_qs + (valueTag.isEmpty() ? QString() : u"::"_qs + valueTag.toString())
            + entry.sliced(firstPart.size());
        const auto add = [&](int position, const QString &penalty = {}) {
            const clsItem &item = *m_character.item(position);
            if (&item != &m_item)
                candidates += DefaultCandidate{QString::number(item.IDKey()) + formula + penalty, item.IDKey()};
        };

        for (const int position : traitsMeant(reference, m_character))
            add(position);
        if (!reference.hasPrefix() || reference.namesExtension())
            continue;
        for (const int position : traitsMeant(reference, m_character, Extensions::Any))
            add(position, m_character.item(position)->TagItem(u"optspec") == u"1" ? u"-2"_qs : QString());
    }
    return candidates;
}

/// A trait must be learnt itself to default from it, and must not default from this skill in turn.
bool TraitCalculation::isValidDefault(int candidateKey) const
{
    std::set<int> seen;
    for (int key = candidateKey; key != 0;) {
        const clsItem *candidate = m_character.itemByKey(key);
        if (!candidate || key == m_item.IDKey() || !seen.insert(key).second)
            return false;
        if (candidate->ItemType() == ItemTypes::Attribute)
            return true;
        if (candidate->ItemType() != ItemTypes::Skill && candidate->ItemType() != ItemTypes::Spell)
            return false;
        if (candidate->BasePoints <= Money() && !isTechnique(*candidate) && !isTechnique(m_item))
            return false;
        key = leadingWhole(candidate->TagItem(u"deffromid"));
    }
    return true;
}

/// Whether a skill may serve as a default also depends on the skills that it defaults from in turn. Those between need
/// not change themselves when one of these is learnt, forgotten or gets another default.
void TraitCalculation::queueThroughDefaults(const clsItem::Snapshot &before) const
{
    static const FreeTags::Name source(u"deffromid");
    const bool wasLearnt = before.values.MultPoints > Money(); // the base points may just have been typed
    if (!m_item.isSkillOrSpell()
        || (wasLearnt == (m_item.MultPoints > Money()) && before.free.value(source) == tag(u"deffromid")))
        return;
    std::vector<const clsItem *> chain{&m_item};
    for (size_t i = 0; i < chain.size(); ++i) {
        const QString key = QString::number(chain[i]->IDKey());
        for (const clsItem *between : chain[i]->Affects) {
            if (between->TagItem(u"deffromid") != key || std::ranges::find(chain, between) != chain.end())
                continue;
            chain.push_back(between);
            for (clsItem *dependant : between->Affects)
                m_character.calculation->queue(*dependant);
        }
    }
}

QList<TraitCalculation::DefaultCandidate> TraitCalculation::validDefaults() const
{
    QString defaults = tag(u"default");
    if (defaults.isEmpty())
        return {};
    expandPrerequisites(defaults);
    QList<DefaultCandidate> candidates = expandedDefaults(ParseToArray(defaults, u",", allNesting));
    // The last one takes the place of one that goes. Of equal defaults the first is chosen, so this counts.
    for (qsizetype i = candidates.size() - 1; i >= 0; --i) {
        if (isValidDefault(candidates[i].key))
            continue;
        candidates[i] = candidates.last();
        candidates.removeLast();
    }
    return candidates;
}

TraitCalculation::SkillDefault TraitCalculation::bestDefault() const
{
    SkillDefault best;
    const QList<DefaultCandidate> candidates = validDefaults();
    if (!candidates.isEmpty())
        best.level = lowest;
    for (const DefaultCandidate &candidate : candidates) {
        const DefaultValue value = SolverForDefaults(candidate.text, m_item);
        if (const int level = toWhole(value.value); level > best.level)
            best = {level, value.defaultedFrom, value.defaultKey};
    }
    considerOtherTechLevels(best);
    return best;
}

/// The same skill, learnt at another tech level.
void TraitCalculation::considerOtherTechLevels(SkillDefault &best) const
{
    const QString techLevel = tag(u"tl");
    if (techLevel.isEmpty())
        return;
    const auto levelOf = [this](const QString &text) { return toWhole(solve(plainTechLevel(text))); };
    const QString name = m_item.FullName();
    for (int at = m_character.itemByNameAndExt(name, ItemTypes::Skill); at >= 0;
         at = m_character.itemByNameAndExt(name, ItemTypes::Skill, at + 1)) {
        const clsItem &other = *m_character.item(at);
        if (&other == &m_item || !isValidDefault(other.IDKey()))
            continue;
        const int penalty = techLevelPenalty(levelOf(techLevel) - levelOf(other.TagItem(u"tl")));
        const QString text = QString::number(other.IDKey()) + u"??"_qs + (penalty < 0 ? u""_qs : u"+"_qs)
            + QString::number(penalty);
        const DefaultValue value = SolverForDefaults(text, m_item);
        if (const int level = toWhole(value.value); level > best.level)
            best = {level, value.defaultedFrom, value.defaultKey};
    }
}

void TraitCalculation::SetOptionalSpecialtyStatus(bool optional)
{
    const int position = m_character.skillTypeIndex(m_item.SkillType);
    const clsSkillCosts *type = m_character.SkillTypes.at(position);
    const bool isOptional = tag(u"optspec") == u"1";
    if (optional && !isOptional && type && type->Base < -1 && position > 0) {
        m_item.SkillType = m_character.SkillTypes.at(position - 1)->Name;
        setTag(u"optspec", u"1"_qs);
    } else if (!optional && isOptional) {
        m_item.DeleteTag(u"optspec");
        if (const clsSkillCosts *next = type ? m_character.SkillTypes.at(position + 1) : nullptr)
            m_item.SkillType = next->Name;
    }
    Calculate();
}
