// Traits that bring others along: "adds({SK:Sword}=13, {AD:Wings} with {Loud, -5%})" names traits of the library,
// "creates({SK:Secret Signs, IQ/E}=11)" makes them from lines of a data file.

#include "calc/calculationstate.h"
#include "character.h"
#include "directivearguments.h"
#include "kivsystem.h"
#include "log.h"
#include "protection.h"
#include "texts.h"
#include "traitdirectives.h"
#include "traitlines.h"
#include "traitprompts.h"

/// One entry of such a list, taken apart from its end.
struct TraitDirectives::Element
{
    explicit Element(QString text, bool takesResponses);
    void setReference(const QString &whole);
    /// "SK:" as it is written; empty without a prefix.
    QString writtenPrefix() const { return prefix.isEmpty() ? QString() : prefix + u':'; }
    QString writtenValue() const { return comparison.type == NoComparison ? QString() : u'=' + comparison.value; }

    QStringList responses{};
    QString mods{};
    bool hasMods = false;
    bool isOwned = true;
    bool isNeeded = true;
    Comparison comparison{};
    QString prefix{};
    int type = 0;
    QString reference{}; ///< without the prefix
};

static QString takeAfter(QString &text, QStringView separator, bool *found = nullptr)
{
    const QStringList parts = ParseStringToArray(text, separator, allNesting);
    text = parts[0];
    if (found)
        *found = parts.size() > 1;
    return parts.value(1);
}

static bool takeWord(QString &text, QStringView word)
{
    const qsizetype at = text.indexOf(word, 0, Qt::CaseInsensitive);
    if (at >= 0)
        text.remove(at, word.size());
    return at >= 0;
}

TraitDirectives::Element::Element(QString text, bool takesResponses)
{
    if (takesResponses) {
        bool found = false;
        QString list = takeAfter(text, u" respond ", &found);
        if (!found)
            list = takeAfter(text, u" input ", &found);
        if (found) {
            for (const QString &response : ParseToArray(list, u",", allNesting))
                responses += unwrapped(response, DoubledQuotes::InQuotes);
        }
    }
    mods = takeAfter(text, u" with ", &hasMods);
    isOwned = !takeWord(text, u"#donotown");
    isNeeded = !takeWord(text, u"#noneeds") && isOwned;
    comparison = GetCompareParts(text);
}

void TraitDirectives::Element::setReference(const QString &whole)
{
    const ItemReference parts = ParseItemReference(whole);
    prefix = parts.prefix.toString();
    type = TypeIndexFromPrefix(prefix);
    reference = trimBlanks(parts.rest).toString();
}

/// Calls \a add, which returns the key of the new trait, and is given whether a second one of a name is wanted. The
/// character refuses that at first; then the user hears of it, and the trait is added nevertheless.
template<class Add>
clsItem *TraitDirectives::addTwice(Add add)
{
    const int lastKey = m_character.LastKey;
    const int key = add(false);
    clsItem *existing = m_character.itemByKey(key);
    if (key < 1 || key > lastKey)
        return existing;
    // Learnt a moment ago as a need of another one, it isn't learnt twice. A component isn't shared, nor is it its owner.
    if (existing && key > m_lastKeyBefore && existing->isSkillOrSpell() && !m_brought.contains(key)
        && existing->TagItem(u"keep").isEmpty() && !m_character.calculation->unfinished.contains(existing))
        return existing;
    // The first attempt asked its questions already.
    m_character.ResponseQueue = m_character.answersGiven + m_character.ResponseQueue;
    QString worn, side;
    if (existing && key <= m_lastKeyBefore) {
        worn = existing->TagItem(u"aa");
        side = existing->TagItem(u"shieldarc");
        m_character.CheckDupe(*existing);
    }
    clsItem *added = m_character.itemByKey(add(true));
    if (added && !worn.isEmpty() && !m_character.itemByKey(key)) { // in place of the one that was worn
        added->setOrDeleteTag(u"shieldarc", side);
        putOn(m_character, *added);
        m_character.calculate(*added);
    }
    return added;
}

/// The library knows the trait without an extension, and the reference has one.
clsItem *TraitDirectives::addVariant(const QString &reference, const QString &libraryKey, int type, bool noBuild)
{
    clsItem variant;
    variant.NewTagList(m_character.library().Items.item(libraryKey)->TagList());
    variant.setNameExt(ParseNameAndExt(reference).ext.toString());
    const QString tags = variant.TagListForSaving();
    return addTwice([&](bool force) {
        return m_character.CreateNewItem(
            type, tags, {}, {.noBuild = noBuild, .noAutoAddNeeds = true, .forceDupes = force, .variantOf = libraryKey});
    });
}

clsItem *TraitDirectives::addFromLibrary(const clsItem &owner, const Element &element, bool &bringsItself)
{
    const KIVSystem &library = m_character.library();
    const auto add = [&](const clsSystemItem &source) {
        const QString key = source.collectionKey();
        bringsItself = m_character.isBeingAdded(key);
        return addTwice([&](bool force) {
            return m_character.AddItemFromSystem(key, {.noBuild = element.hasMods, .noAutoAddNeeds = true, .forceDupes = force});
        });
    };
    const QString &reference = element.reference;
    if (const clsSystemItem *source = library.Items.at(library.ItemPositionByNameAndExt(reference, element.type)))
        return add(*source);

    const NameAndExt parts = ParseNameAndExt(reference);
    if (!parts.ext.isEmpty()) {
        const clsSystemItem *general = library.Items.at(library.ItemPositionByNameAndExt(parts.name, element.type));
        if (!general)
            return nullptr;
        bringsItself = m_character.isBeingAdded(general->collectionKey());
        return addVariant(reference, general->collectionKey(), general->ItemType(), element.hasMods);
    }

    const QList<clsSystemItem *> variants = library.GetAllItems(reference, element.type);
    if (variants.isEmpty())
        return nullptr;
    Prompts::ChoiceList question;
    question.title = u"Choose Item: "_qs + reference;
    question.text = u"%1 requested the adding of %2. Please select the specific one that you wish."_qs.arg(owner.FullName(),
                                                                                                           reference);
    for (const clsSystemItem *variant : variants)
        question.entries += variant->FullName();
    question.chosen = {0};
    const std::optional<QList<int>> chosen = m_character.prompts().choose(question);
    const clsSystemItem *variant = chosen ? variants.value(chosen->value(0, -1)) : nullptr;
    return variant ? add(*variant) : nullptr;
}

clsItem *TraitDirectives::create(const clsItem &owner, const Element &element)
{
    QString tags;
    switch (element.type) {
    case ItemTypes::Skill: tags = ReturnSkillItem(element.reference); break;
    case ItemTypes::Spell: tags = ReturnGenericItem(element.reference); break;
    case ItemTypes::Attribute:
    case ItemTypes::Equipment:
    case ItemTypes::Template: tags = ReturnStatItem(element.reference); break;
    default: tags = ReturnAdItem(element.reference);
    }
    ReturnTagValueExtractingTag(tags, u"owned"); // whoever says so isn't listed as a component yet
    if (element.isOwned)
        tags += u",keep(%1)"_qs.arg(owner.IDKey());
    return addTwice([&](bool force) {
        return m_character.CreateNewItem(element.type, tags, {},
                                         {.noBuild = element.hasMods, .noAutoAddNeeds = true, .forceDupes = force});
    });
}

void TraitDirectives::own(clsItem &owner, clsItem &item)
{
    const QString ownerKey = QString::number(owner.IDKey());
    if (item.TagItem(u"owned") == u"yes" && item.TagItem(u"keep") == ownerKey)
        return;
    // The list may be long, and is not searched: whoever stands in it says so himself.
    const QString components = owner.TagItem(u"pkids");
    const QString key = QString::number(item.IDKey());
    owner.setTagItem(u"pkids", components.isEmpty() ? key : components + u", "_qs + key);
    item.setTagItem(u"keep", ownerKey);
    item.setTagItem(u"owned", u"yes"_qs);
}

void TraitDirectives::setBroughtValue(clsItem &item, const Comparison &comparison)
{
    const auto &[reference, value, type] = comparison;
    const bool isPoints = value.endsWith(u"pts");
    SetExistingItemToValue(item, isPoints ? value.chopped(3) : value, type, isPoints ? u"points"_qs : QString());
}

void TraitDirectives::repeatExactValues()
{
    for (const auto &[key, comparison] : std::exchange(m_exactValues, {})) {
        if (clsItem *item = m_character.itemByKey(key))
            setBroughtValue(*item, comparison);
    }
}

/// Level, modifiers and ownership of a trait that was brought along.
void TraitDirectives::finish(clsItem &owner, clsItem &item, const Element &element)
{
    m_brought.insert(item.IDKey());
    if (element.comparison.type != NoComparison)
        setBroughtValue(item, element.comparison);
    if (element.comparison.type == Exactly)
        m_exactValues.append({item.IDKey(), element.comparison});
    m_character.AddModsFromAndList(element.mods, item);
    if (!element.isOwned)
        return;
    if (!owner.TagItem(u"owns").isEmpty())
        own(owner, item);
    if (!owner.TagItem(u"locks").isEmpty())
        item.setTagItem(u"locked", u"yes"_qs);
    if (const QString hides = owner.TagItem(u"hides"); !hides.isEmpty())
        item.setTagItem(u"hide", hides);
}

void TraitDirectives::addNeeds(clsItem &owner, QStringList needs)
{
    const QString before = owner.rawTagItem(u"needs");
    const QStringList known = ParseToArray(before, u",", allNesting); // the copy of a template has them already
    needs.removeIf([&known](const QString &need) { return known.contains(need); });
    if (needs.isEmpty())
        return;
    const QString added = needs.join(u", ");
    if (before.isEmpty())
        owner.setTagItem(u"needs", added);
    else
        owner.setTagItem(u"needs", (before.contains(u'|') ? u'(' + before + u')' : before) + u", "_qs + added);
}

void TraitDirectives::HandleAdds(clsItem &owner)
{
    const QString list = owner.TagItem(u"adds");
    if (list.isEmpty())
        return;
    QStringList needs;
    for (const QString &text : ParseToArray(list, u",", allNesting)) {
        if (text.isEmpty())
            continue; // a comma too many
        Element element(text, true);
        for (const QString &response : element.responses)
            m_character.PushResponse(response);
        element.setReference(unwrapped(element.comparison.reference).toString());

        bool bringsItself = false;
        clsItem *item = addFromLibrary(owner, element, bringsItself);
        if (owner.leaving)
            break; // the user let it go in favour of what it brought
        if (item)
            finish(owner, *item, element);
        if (!element.isNeeded || bringsItself)
            continue;
        QString need = element.writtenPrefix() + element.reference;
        if (item)
            need = u'{' + (element.prefix.isEmpty() ? PrefixFromType(item->ItemType()) : element.prefix) + u':' + item->FullName()
                + u'}';
        needs += need + element.writtenValue();
    }
    addNeeds(owner, needs);
    m_character.ClearResponses();
}

void TraitDirectives::HandleCreates(clsItem &owner)
{
    const QString list = owner.TagItem(u"creates");
    if (list.isEmpty())
        return;
    QStringList needs;
    for (const QString &text : ParseToArray(list, u",", allNesting)) {
        if (text.isEmpty())
            continue;
        Element element(text, false);
        element.setReference(unwrapped(element.comparison.reference, DoubledQuotes::InQuotes));
        if (element.type == 0) {
            LogWrite(u"'%1' can't create a trait without a type, such as SK: for a skill: %2"_qs.arg(owner.FullName(), text),
                     LogKind::Warning);
            continue;
        }
        clsItem *item = create(owner, element);
        if (owner.leaving)
            break;
        if (!item)
            continue;
        finish(owner, *item, element);
        if (element.isNeeded)
            needs += u'{' + element.prefix + u':' + item->FullName() + u'}' + element.writtenValue();
    }
    addNeeds(owner, needs);
}

/// "%AddedItemsList%" becomes "SK:Sword, EQ:Shield (Small)".
void TraitDirectives::HandleAddedItemsList(QString &tags, clsItem &item)
{
    static constexpr QStringView variable = u"%addeditemslist%";
    const qsizetype at = tags.indexOf(variable, 0, Qt::CaseInsensitive);
    if (at < 0)
        return;
    QStringList names;
    for (const QString &key : ParseToArray(item.TagItem(u"pkids"), u",", Nesting::None)) {
        if (const clsItem *component = m_character.Items.item(u'k' + key))
            names += PrefixFromType(component->ItemType()) + u':' + component->FullName();
    }
    tags.replace(at, variable.size(), names.join(u", "));
}
