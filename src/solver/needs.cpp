#include "needs.h"

#include "arithmetic.h"
#include "config.h"
#include "needschecker.h"
#include "solveguard.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

// Nested alternatives multiply. Nobody chooses among more ways than this.
static constexpr qsizetype mostWays = 2000;

bool NeedsCheckORItems(const SolverItem &owner, QStringView needs, QStringList &unmet, const Config &config)
{
    return NeedsChecker(owner, config).checkList(needs, unmet);
}

bool TabooCheckItems(const SolverItem &owner, QStringView taboos, QString &found, const Config &config)
{
    const NeedsChecker checker(owner, config, NeedsChecker::Purpose::Taboos);
    for (QString &taboo : ParseToArray(taboos, u",", allNesting)) {
        if (!taboo.isEmpty() && checker.checkNeed(taboo))
            found += (trimBlanks(found).isEmpty() ? QString() : u", "_qs) + taboo;
    }
    return found.isEmpty();
}

static Comparison splitAtOperator(QStringView text, NeedOperator singleEqual)
{
    const std::pair<QStringView, NeedOperator> signs[] = {
        {u"<=", NeedOperator::AtMost}, {u">=", NeedOperator::AtLeast}, {u"<>", NeedOperator::Differs},
        {u">", NeedOperator::Above},   {u"<", NeedOperator::Below},    {u"==", NeedOperator::Equal},
        {u"=", singleEqual},
    };
    for (const auto &[sign, op] : signs) {
        if (!text.contains(sign)) // most have none
            continue;
        if (const qsizetype at = InStrTopLevel(text, sign, Nesting::Quotes | Nesting::Braces); at >= 0) // not in a name
            return {text.first(at), text.sliced(at + sign.size()), op};
    }
    return {text, {}, NeedOperator::None};
}

Comparison GetComparisonValues(QStringView text) { return splitAtOperator(text, NeedOperator::AtLeast); }

Comparison GetAbsoluteComparisonValues(QStringView text) { return splitAtOperator(text, NeedOperator::Equal); }

QString ComparisonOperatorText(NeedOperator op)
{
    switch (op) {
    case NeedOperator::AtLeast:
    case NeedOperator::None: return u">="_qs;
    case NeedOperator::AtMost: return u"<="_qs;
    case NeedOperator::Differs: return u"<>"_qs;
    case NeedOperator::Equal: return u"="_qs;
    case NeedOperator::Above: return u">"_qs;
    case NeedOperator::Below: return u"<"_qs;
    }
    return {};
}

bool NeedsChecker::checkList(QStringView needs, QStringList &unmet)
{
    for (const QStringView alternative : ParseByChars(needs, u"|", allNesting)) {
        QStringList ways;
        const bool isMet = checkAlternative(trimBlanks(alternative), ways);
        unmet += ways.mid(0, mostWays - qMin(unmet.size(), mostWays));
        if (isMet)
            return true;
    }
    return false;
}

/// Every way of the one combined with every way of the other.
static QStringList combinedWays(const QStringList &first, const QStringList &second)
{
    QStringList ways;
    for (const QString &a : first) {
        for (const QString &b : second) {
            if (ways.size() == mostWays)
                return ways;
            ways += a + u", "_qs + b;
        }
    }
    return ways;
}

bool NeedsChecker::checkAlternative(QStringView needs, QStringList &unmet)
{
    QStringList missing;
    QList<QStringList> groups;
    for (const QStringView part : ParseByChars(needs, u",", allNesting)) {
        QString need = unwrapped(part).toString();
        if (!need.startsWith(u'(')) {
            if (!checkNeed(need))
                missing += need;
            continue;
        }
        const QStringView inside = QStringView(need).sliced(1);
        const qsizetype close = MatchingParen(inside);
        if (close < 0 || m_depth == maxNesting) {
            warnAboutFormula(needs, m_owner, u"a parenthesis is never closed or nests too deeply");
            missing += need;
            continue;
        }
        QStringList ways;
        ++m_depth;
        if (!checkList(inside.first(close), ways))
            groups += ways;
        --m_depth;
    }

    for (const QStringList &ways : std::as_const(groups)) {
        if (unmet.size() * ways.size() > mostWays)
            warnAboutFormula(needs, m_owner, u"there are too many ways to meet its needs to list them all");
        unmet = unmet.isEmpty() ? ways : combinedWays(unmet, ways);
    }
    if (!missing.isEmpty())
        unmet = unmet.isEmpty() ? QStringList(missing.join(u", ")) : combinedWays(unmet, {missing.join(u", ")});
    return unmet.isEmpty();
}

// How data files say that there is none.
static constexpr Money noValue = Money::fromWhole(-9999);

std::optional<Money> NeedsChecker::neededValue(QStringView formula) const
{
    const Money value = Money::fromDouble(Solver(formula, m_owner));
    return value == noValue ? std::nullopt : std::optional(value);
}

/// Fills in what the need leaves open: nothing at all, or the tag of its value.
NeedsChecker::Wanted NeedsChecker::withDefaults(const Wanted &wanted, int itemType) const
{
    struct Default
    {
        Money value;
        const QString &tag;
        QStringView tagOfValue;
    };
    const auto forType = [&]() -> Default {
        switch (itemType) {
        case ItemTypes::Attribute: return {m_config.NeedsDefaultLevelStats, m_config.NeedsDefaultValueStats, u"score"};
        case ItemTypes::Advantage:
        case ItemTypes::Disadvantage:
        case ItemTypes::Quirk:
        case ItemTypes::Perk:
        case ItemTypes::Template: return {m_config.NeedsDefaultLevelAds, m_config.NeedsDefaultValueAds, u"level"};
        case ItemTypes::Spell: return {m_config.NeedsDefaultLevelSpells, m_config.NeedsDefaultValueSpells, u"level"};
        case ItemTypes::Equipment: return {m_config.NeedsDefaultLevelEquipment, m_config.NeedsDefaultValueEquipment, u"count"};
        default: return {m_config.NeedsDefaultLevelSkills, m_config.NeedsDefaultValueSkills, u"level"};
        }
    };
    const Default byDefault = forType();
    Wanted complete = wanted;
    if (wanted.tag.isEmpty())
        complete.tag = wanted.value ? byDefault.tagOfValue.toString() : byDefault.tag;
    if (!wanted.value)
        complete.value = byDefault.value;
    return complete;
}

/// Whether a trait lets itself be counted for the needs of others, and for those of the owner.
bool NeedsChecker::countsAsNeed(const SolverItem &item) const
{
    if (!item.NeedsCheck())
        return false;
    const QString countAsNeed = item.TagItem(u"countasneed");
    if (countAsNeed.isEmpty())
        return true;
    if (equalsNoCase(countAsNeed, u"no"))
        return false;
    const QString identities = m_owner.TagItem(u"ident");
    const TextViews entries = ParseByChars(identities, u",", Nesting::Quotes | Nesting::Braces);
    return std::any_of(entries.begin(), entries.end(),
                       [&](QStringView entry) { return IsInList(unwrapped(entry), countAsNeed); });
}

bool NeedsChecker::isMetBy(const SolverItem &item, const Wanted &wanted) const
{
    const Wanted complete = withDefaults(wanted, item.ItemType());
    return CompareNeedValues(*complete.value, Money::fromDouble(item.tagNumber(complete.tag)), wanted.op) && countsAsNeed(item);
}

/// In a taboo check, traits that are mitigated aren't there.
bool NeedsChecker::counts(const SolverItem &item) const
{
    if (m_purpose == Purpose::Needs)
        return true;
    const QString mitigated = item.TagItem(u"mitigated");
    return mitigated.isEmpty() || equalsNoCase(mitigated, u"gives");
}

bool NeedsChecker::checkNamedItem(const Reference &reference, const Wanted &wanted) const
{
    // Without an extension, any will do where the trait itself isn't there.
    for (const Extensions extensions : {Extensions::AsNamed, Extensions::Any}) {
        bool found = false;
        for (const int position : traitsMeant(reference, *m_character, extensions)) {
            const SolverItem &item = *m_character->item(position);
            if (!counts(item))
                continue;
            found = true;
            if (isMetBy(item, wanted))
                return true;
        }
        if (found)
            break;
    }
    return false;
}

/// A name without a prefix is an attribute or a spell.
const SolverItem *NeedsChecker::findBareName(const Reference &reference) const
{
    if (!m_character || reference.name.isEmpty())
        return nullptr;
    if (const SolverItem *attribute = traitMeant(reference, m_character))
        return attribute;
    const int spell = m_character->itemByNameAndExt(reference.name, ItemTypes::Spell);
    return spell < 0 ? nullptr : m_character->item(spell);
}

bool NeedsChecker::checkNeed(QString &need) const
{
    if (need.isEmpty())
        return true;
    if (const std::optional<bool> answer = checkCounted(need))
        return *answer;

    const Comparison comparison = GetComparisonValues(need);
    Wanted wanted{.value = {}, .tag = {}, .op = comparison.op};
    if (QStringView value = comparison.right; !value.isEmpty()) {
        wanted.tag = takeTag(value).toString().toLower();
        if (value.endsWith(u"pts", Qt::CaseInsensitive)) {
            value.chop(3);
            wanted.tag = u"baseapppoints"_qs;
        }
        wanted.value = neededValue(value);
    }
    const Reference reference(comparison.left);
    if (!reference.tag.isEmpty())
        wanted.tag = reference.tag.toString().toLower();

    int itemType = reference.type;
    bool isMet = false;
    if (reference.hasPrefix()) {
        isMet = itemType != ItemTypes::None && m_character && checkNamedItem(reference, wanted);
    } else if (const SolverItem *item = findBareName(reference)) {
        itemType = item->ItemType();
        isMet = isMetBy(*item, wanted);
    } else {
        const Money value = Money::fromDouble(Solver(reference.text, m_owner));
        isMet = value > Money() && CompareNeedValues(wanted.value.value_or(noValue), value, wanted.op);
    }
    if (isMet)
        return true;

    const Wanted complete = withDefaults(wanted, itemType);
    const bool usualTag = complete.tag == u"score" || complete.tag == u"level" || complete.tag == u"count";
    QString text = reference.text.toString();
    if (text.contains(u','))
        text = u'"' + text + u'"';
    text += ComparisonOperatorText(wanted.op) + complete.value->toText();
    need = usualTag ? text : text + u"::"_qs + complete.tag;
    return false;
}
