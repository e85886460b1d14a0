// The skill that serves an attack mode best, and how well the character attacks and parries with it.

#include "calcnumbers.h"
#include "itemtypes.h"
#include "parrytext.h"
#include "reference.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>

namespace {

constexpr int noParry = -99;

/// "SK:Broadsword-2" is a trait and a modifier.
struct Alternative
{
    QString reference;
    QString modifier;
};

Alternative readAlternative(const QString &text)
{
    if (IsQuoted(text))
        return {text, {}};
    QString signs;
    const TextViews parts = ParseByChars(text, u"+-", Nesting::Quotes | Nesting::Parens, signs);
    Alternative result{parts[0].toString(), {}};
    for (qsizetype i = 1; i < parts.size(); ++i) {
        // "Fast-Draw" has a dash in its name: only a number begins the modifier.
        const bool isModifier = !result.modifier.isEmpty() || Money::fromText(parts[i]);
        (isModifier ? result.modifier : result.reference) += signs[i - 1] + parts[i].toString();
    }
    return result;
}

/// The traits that a reference names. "SK:Sword" is also the Sword that the user has called "Sword (Father's)", but no
/// other with an extension.
QVarLengthArray<int, 8> traitsNamed(const Reference &reference, const KIVCharacter &character)
{
    QVarLengthArray<int, 8> found = traitsMeant(reference, character);
    if (!found.isEmpty())
        return found;
    for (const int position : traitsMeant(reference, character, Extensions::Any)) {
        if (equalsNoCase(character.item(position)->TagItem(u"basedon"), reference.name))
            found += position;
    }
    return found;
}

/// The positions of the traits that a reference may mean. Without a type skills come first, then attributes.
QVarLengthArray<int, 8> traitsToFightWith(QStringView text, const KIVCharacter &character)
{
    using enum ItemTypes::Type;
    Reference reference(text);
    if (reference.type == None) {
        reference.prefix = u"SK";
        reference.type = Skill;
        if (const auto skills = traitsNamed(reference, character); !skills.isEmpty())
            return skills;
        reference.prefix = {};
    }
    const bool counts = reference.type == Attribute || reference.type == Skill || reference.type == Spell;
    return counts ? traitsNamed(reference, character) : QVarLengthArray<int, 8>();
}

/// "10M" states no requirement.
int minimumStrength(const QString &text)
{
    const auto letter = std::ranges::find_if(text, [](QChar c) { return c < u'0' || c > u'9'; });
    if (letter != text.end() && letter->toLower() == u'm')
        return 0;
    return leadingWhole(text);
}

}

struct TraitCalculation::UsedSkill
{
    clsItem *item = nullptr;
    QString modifier;
    double score = 0;
};

TraitCalculation::UsedSkill TraitCalculation::bestSkill(const QString &alternatives) const
{
    UsedSkill best;
    for (const QString &text : ParseToArray(alternatives, u",", Nesting::Quotes)) {
        const Alternative alternative = readAlternative(text);
        for (const int position : traitsToFightWith(alternative.reference, m_character)) {
            clsItem *item = m_character.item(position);
            const QString value = item->ItemType() == ItemTypes::Attribute ? numberText(item->Score)
                                                                           : QString::number(item->Level);
            const double score = solve(value + alternative.modifier);
            if (score > best.score)
                best = {item, alternative.modifier, score};
        }
    }
    best.score = std::min(best.score, 2e9);
    return best;
}

/// What the character lacks to the strength that the mode asks for: 0 or less.
Money TraitCalculation::lackOfStrength(int mode) const
{
    const int minimum = minimumStrength(m_item.DamageModeTagItem(mode, u"charminst"));
    QString basis = m_item.DamageModeTagItem(mode, u"minstbasedon");
    if (basis.isEmpty())
        basis = m_item.DamageModeTagItem(mode, u"chareffectivest");
    const double strength = solve(basis.isEmpty() ? u"ST:Striking ST"_qs : basis);
    return strength > 0 && strength < minimum ? toMoney(strength - minimum) : Money();
}

/// The parry formula of a skill for a weapon that is used at \a score.
static QString parryFormula(const clsItem &skill, const QString &score)
{
    QString formula = skill.TagItem(u"parryat");
    if (formula.isEmpty())
        return u"@int("_qs + score + u"/2)+3"_qs;
    if (skill.ItemType() == ItemTypes::Attribute) {
        ReplaceNoCase(formula, u"me::score", score);
    } else {
        ReplaceNoCase(formula, u"me::level", score);
        ReplaceNoCase(formula, u"%level", score);
    }
    // What stands behind the "+3" is taken off again. Data files are written for that.
    for (const QStringView three : {u"+3", u"+ 3"}) {
        const qsizetype found = InStrTopLevel(formula, three, Nesting::Quotes | Nesting::Parens);
        if (found < 0)
            continue;
        const QString rest = trimBlanks(QStringView(formula).sliced(found + three.size())).toString();
        return rest.isEmpty() ? formula : formula + u'-' + rest;
    }
    return formula;
}

QString TraitCalculation::modeParry(int mode, const UsedSkill &used, Money skillScore, const TagBonuses &bonuses)
{
    QString parry = m_item.DamageModeTagItem(mode, u"charparry");
    if (parry.isEmpty() || equalsNoCase(parry, u"no") || !used.item)
        return u"No"_qs;

    clsItem &skill = *used.item;
    const Money base = toMoney(TraitCalculation(m_character, skill).solve(parryFormula(skill, skillScore.toText())));
    const Money added = leadingMoney(skill.TagItem(u"parryatbonus"));
    const Money multiplier = leadingMoney(skill.TagItem(u"parryatmult"));
    double value = times(checked(base + added), multiplier == Money() ? Money::fromWhole(1) : multiplier).toDouble();
    if (const clsItem *general = m_character.findItem(u"Parry", ItemTypes::Attribute))
        value += general->Score;

    const ParryMarks marks = takeParryMarks(parry);
    if (parry.isEmpty())
        parry = u"0"_qs;
    const bool hasSign = parry.startsWith(u'+') || parry.startsWith(u'-');
    QString expression = numberText(value) + (hasSign ? QString() : u"+"_qs) + parry;
    const Money score = CalcTagItemScore(mode, expression, bonuses);
    return score == Money::fromWhole(noParry) ? u"No"_qs : score.toText() + marks.text();
}

void TraitCalculation::calculateSkillUsed()
{
    const QString skillUsed = tag(u"skillused");
    if (skillUsed.isEmpty()) {
        for (const QStringView name : {u"charskillscore", u"charskillused", u"charparryscore"})
            m_item.DeleteTag(name);
        return;
    }
    const TagBonuses skillBonuses = bonusesIfAny(u"skillscore");
    const TagBonuses parryBonuses = bonusesIfAny(u"parryscore");
    const bool parries = !tag(u"charparry").isEmpty();
    const QStringList entries = ParseToArray(skillUsed, u"|", Nesting::Quotes);
    QStringList usedTexts;
    QStringList scores;
    QStringList parryScores;
    for (int mode = 1; mode <= entries.size(); ++mode) {
        const UsedSkill used = bestSkill(entries[mode - 1]);
        QString scoreText = numberText(used.score);
        Money score = CalcTagItemScore(mode, scoreText, skillBonuses);
        if (const Money lack = lackOfStrength(mode); lack != Money()) {
            score = checked(score + lack);
            const QString which = entries.size() > 1 ? u" (mode "_qs + QString::number(mode) + u')' : QString();
            m_item.BonusListItems += lack.toText() + u" to charskillscore"_qs + which + u" from MinST"_qs;
        }
        scores += score.toText();
        usedTexts += used.item
            ? u'"' + PrefixFromType(used.item->ItemType()) + u':' + used.item->FullName() + u'"' + used.modifier
            : QString();
        if (parries)
            parryScores += modeParry(mode, used, score, parryBonuses);
    }
    setTag(u"charskillscore", scores.join(u'|'));
    setTag(u"charskillused", usedTexts.join(u'|'));
    setTag(u"charparryscore", parryScores.join(u'|'));
}
