#include "solver.h"

#include "arithmetic.h"
#include "formula.h"
#include "numbers.h"
#include "reference.h"
#include "solveguard.h"
#include "solverfunctions.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>

namespace {

/// Words that stand for something else than a trait of that name.
enum class Word { None, Char, Owner, Me, Level, Count, Prereq, LowPrereq, Default };

Word wordFrom(QStringView name)
{
    static constexpr std::pair<QStringView, Word> words[] = {
        {u"me", Word::Me},        {u"owner", Word::Owner},   {u"char", Word::Char},       {u"%level", Word::Level},
        {u"%count", Word::Count}, {u"prereq", Word::Prereq}, {u"default", Word::Default}, {u"lowprereq", Word::LowPrereq},
    };
    const auto row = std::ranges::find_if(words, [&](const auto &each) { return equalsNoCase(each.first, name); });
    return row == std::end(words) ? Word::None : row->second;
}

QStringView orLevel(QStringView tag) { return tag.isEmpty() ? QStringView(u"level") : tag; }

QString wordText(Word word, QStringView tag, const SolverItem &calcItem)
{
    switch (word) {
    case Word::Char: return calcItem.ownerCharacter() ? calcItem.ownerCharacter()->TagItem(tag) : QString();
    case Word::Owner: return calcItem.Owner() ? calcItem.Owner()->TagItem(orLevel(tag)) : QString();
    case Word::Me: return calcItem.TagItem(orLevel(tag));
    case Word::Level: return calcItem.TagItem(u"level");
    case Word::Count: return calcItem.TagItem(u"count");
    case Word::Prereq:
    case Word::LowPrereq: return GetValueList(CreateListFromStringArray(GetPrereqArray(calcItem)), calcItem);
    case Word::Default: return calcItem.TagItem(u"deffrom");
    case Word::None: break;
    }
    return {};
}

double solveWord(Word word, QStringView tag, const SolverItem &calcItem)
{
    const QString text = wordText(word, tag, calcItem);
    switch (word) {
    case Word::Char:
    case Word::Me: return Solver(text, calcItem);
    case Word::Owner: return calcItem.Owner() ? Solver(text, *calcItem.Owner()) : 0;
    case Word::Prereq: return SolverReturnMax(text, calcItem);
    case Word::LowPrereq:
    case Word::Default: return SolverReturnMin(text, calcItem);
    default: return leadingNumber(text);
    }
}

double solveReference(QStringView text, const SolverItem &calcItem)
{
    const SolverCharacter *character = calcItem.ownerCharacter();
    if (character) {
        if (const clsToken *token = character->CachedTokens.Reference(text))
            return token->Value;
    }
    const Reference reference = Reference::inFormula(text);
    if (!reference.hasPrefix()) {
        if (const Word word = wordFrom(reference.name); word != Word::None) {
            const SolveGuard guard(text, calcItem); // a trait may need itself
            SolveGuard::dependsOnItem();
            return guard.mayGoOn() ? solveWord(word, reference.tag, calcItem) : 0;
        }
    }
    if (const SolverItem *found = traitMeant(reference, character)) {
        const double value = to15Digits(found->tagNumber(reference.tagToRead())); // as the tag's text has it
        if (!SolveGuard::isGivingUp()) // else it may be incomplete
            character->CachedTokens.AddReference(text, value, found->IDKey());
        return value;
    }
    // A bare name or an "ST:" may yet come to mean something by a symbol, so those aren't kept.
    if (character && reference.hasPrefix() && !equalsNoCase(reference.prefix, u"ST"))
        character->CachedTokens.AddReference(text, 0, 0);
    return 0;
}

/// "12" and whatever else begins with a number; but "0 x" is a name.
std::optional<double> leadingValue(QStringView reference)
{
    const double value = valueOf(reference);
    if (value != 0 || reference == u"0")
        return value;
    return {};
}

} // namespace

double GetItemVal(QStringView reference, const SolverItem &calcItem)
{
    if (const std::optional<double> number = leadingValue(reference))
        return *number;
    const QStringView text = unwrapped(reference);
    if (text.contains(boundMinus))
        return solveReference(text.toString().replace(boundMinus, u'-'), calcItem);
    return solveReference(text, calcItem);
}

QString GetItemTextVal(QStringView text, const SolverItem &calcItem)
{
    if (leadingValue(text))
        return text.toString();
    const Reference reference = Reference::inFormula(text);
    if (!reference.hasPrefix()) {
        if (const Word word = wordFrom(reference.name); word != Word::None)
            return wordText(word, reference.tag, calcItem);
    }
    const SolverItem *found = traitMeant(reference, calcItem.ownerCharacter());
    return found ? found->TagItem(reference.tagToRead()) : u"0"_qs;
}

bool namesMissingTrait(QStringView formula, const SolverItem &calcItem)
{
    if (!formula.contains(u':') || formula.contains(u'@'))
        return false;
    const FormulaParts split = splitFormula(formula);
    return std::ranges::any_of(split.parts, [&](QStringView part) {
        const Reference reference = Reference::inFormula(part);
        return reference.type != ItemTypes::None && !traitMeant(reference, calcItem.ownerCharacter());
    });
}

QStringList GetPrereqArray(const SolverItem &calcItem)
{
    static constexpr QStringView comparisons[] = {u"<>", u">=", u"<=", u"==", u">", u"<", u"="};
    QStringList references = ParseToArray(calcItem.TagItem(u"needs"), u",|", allNesting);
    for (QString &reference : references) {
        for (const QStringView comparison : comparisons) {
            if (const qsizetype at = reference.indexOf(comparison); at >= 0) {
                reference = trimBlanks(QStringView(reference).first(at)).toString();
                break;
            }
        }
    }
    return references;
}

QList<const SolverItem *> groupItems(QStringView reference, const SolverCharacter &character)
{
    const QStringView group = ParseItemReference(reference).rest;
    QList<SolverCharacter::GroupMember> members;
    for (int i = 0; i < character.groupMemberCount(); ++i) {
        if (const auto member = character.groupMember(i); equalsNoCase(member.group, group))
            members.append(member);
    }
    if (members.isEmpty())
        return {};

    const auto isMember = [&](const SolverItem &item) {
        if (IsInList(group, item.TagItem(u"group")))
            return true;
        return std::any_of(members.cbegin(), members.cend(), [&](const SolverCharacter::GroupMember &member) {
            return member.itemType == item.ItemType() && equalsNoCase(member.name, item.LCaseName())
                && (member.nameExt.isEmpty() || equalsNoCase(member.nameExt, item.LCaseNameExt()));
        });
    };
    QList<const SolverItem *> items;
    for (int i = 0; i < character.itemCount(); ++i) {
        if (const SolverItem *item = character.item(i); isMember(*item))
            items.append(item);
    }
    return items;
}

QString GetValueList(QStringView list, const SolverItem &calcItem)
{
    const bool scoresAndLevels = toInt(calcItem.tagNumber(u"sd")) != 0;
    QStringList values;
    const auto append = [&](QString reference, bool isAttribute) {
        if (scoresAndLevels)
            reference += isAttribute ? u"::score" : u"::level";
        values.append(numberText(GetItemVal(reference, calcItem)));
    };
    for (const QStringView part : ParseByChars(list, u"|,", allNesting)) {
        const QStringView reference = trimBlanks(part);
        if (reference.startsWith(u"GR:", Qt::CaseInsensitive)) {
            if (!calcItem.ownerCharacter())
                continue;
            for (const SolverItem *item : groupItems(reference, *calcItem.ownerCharacter())) {
                append(PrefixFromType(item->ItemType()) + u':' + item->FullName(), item->ItemType() == ItemTypes::Attribute);
            }
            continue;
        }
        const QStringView stripped = unwrapped(reference);
        append(stripped.toString(), stripped.startsWith(u"ST:", Qt::CaseInsensitive));
    }
    return values.join(u',');
}
