#include "restorepoint.h"

#include "calc/calculationstate.h"
#include "character.h"

#include <algorithm>

namespace {

struct ModifierRecord
{
    std::shared_ptr<clsMod> modifier;
    QString tags;
    int flag = 0;
    bool isSingleLevel = false;
    std::vector<ModifierRecord> modifiers; ///< of its own

    bool operator==(const ModifierRecord &) const = default;
};

std::vector<ModifierRecord> modifiersOf(const ModifierHolder &owner)
{
    std::vector<ModifierRecord> records;
    for (int i = 0; i < owner.Mods.count(); ++i) {
        const std::shared_ptr<clsMod> modifier = owner.Mods.share(i);
        records.push_back({modifier, modifier->TagList(), modifier->Flag, modifier->SingleLevel, modifiersOf(*modifier)});
    }
    return records;
}

void restoreModifiers(ModifierHolder &owner, const std::vector<ModifierRecord> &records)
{
    for (clsMod &modifier : owner.Mods)
        modifier.setOwner(nullptr);
    owner.Mods.clear();
    for (const ModifierRecord &record : records) {
        clsMod &modifier = *record.modifier;
        modifier.setOwner(&owner);
        modifier.setTagList(record.tags);
        modifier.Flag = record.flag;
        modifier.SingleLevel = record.isSingleLevel;
        owner.Mods.append(record.modifier, collectionKey(modifier.IDKey()));
        restoreModifiers(modifier, record.modifiers);
    }
}

class TraitRecord
{
public:
    explicit TraitRecord(std::shared_ptr<clsItem> trait)
        : m_item(std::move(trait)), m_tags(m_item->snapshot()), m_textsRevision(m_item->textsRevision()),
          m_type(m_item->ItemType()), m_modifiers(modifiersOf(*m_item)), m_state(*m_item)
    {
    }

    const std::shared_ptr<clsItem> &item() const { return m_item; }
    int type() const { return m_type; }
    bool isStill() const
    {
        const TraitValues &values = *m_item;
        return hasSameTexts() && values == m_tags.values && m_item->ItemType() == m_type && m_item->Flag == m_state.Flag
            && modifiersOf(*m_item) == m_modifiers;
    }
    void restore(KIVCharacter &character) const
    {
        clsItem &item = *m_item;
        item.setOwner(nullptr); // or it would look for its place in the lists
        if (hasSameTexts())
            static_cast<TraitValues &>(item) = m_tags.values;
        else
            item.restore(m_tags);
        item.setOwner(&character);
        item.setItemType(m_type);
        if (!item.Mods.isEmpty() || !m_modifiers.empty())
            restoreModifiers(item, m_modifiers);
        static_cast<TraitState &>(item) = m_state;
    }

private:
    bool hasSameTexts() const { return m_item->textsRevision() == m_textsRevision; }

    std::shared_ptr<clsItem> m_item;
    clsItem::Snapshot m_tags;
    quint64 m_textsRevision;
    int m_type;
    std::vector<ModifierRecord> m_modifiers;
    TraitState m_state;
};

/// Members of a list with what they said.
template<class T>
class Records
{
public:
    explicit Records(const KeyedList<T> &list)
    {
        m_records.reserve(size_t(list.count()));
        for (int i = 0; i < list.count(); ++i)
            m_records.push_back({list.share(i), *list.at(i)});
    }
    void restoreTo(KeyedList<T> &list) const
    {
        list.clear();
        for (const auto &[member, value] : m_records) {
            *member = value;
            list.add(member);
        }
    }

private:
    std::vector<std::pair<std::shared_ptr<T>, T>> m_records;
};

std::vector<clsItem *> membersOf(const clsSortedItemCollection &list)
{
    std::vector<clsItem *> members;
    members.reserve(size_t(list.count()));
    for (clsItem &item : list)
        members.push_back(&item);
    return members;
}

} // namespace

struct RestorePoint::State
{
    explicit State(const KIVCharacter &character);
    void restore(KIVCharacter &character) const;
    void restoreTraits(KIVCharacter &character) const;
    void restoreCalculation(KIVCharacter &character) const;

    std::vector<TraitRecord> traits; ///< in the order of Items
    std::array<std::vector<clsItem *>, ItemTypes::Count> traitsByType;
    Records<clsBonus> bonuses;
    Records<clsBonus> conditionals;
    Records<clsTaboo> taboos;

    CalculationRecords calculation;
    CharacterValues values;
    CharacterTotals totals;
    CharacterRecords records;
    std::shared_ptr<clsBody> body;
    clsBody bodyValues;
    int techLevel;
    bool isDirty;
};

RestorePoint::State::State(const KIVCharacter &character)
    : bonuses(character.Bonuses), conditionals(character.Conditionals), taboos(character.Taboos),
      calculation(*character.calculation), values(character), totals(character), records(character), body(character.Body),
      techLevel(character.m_techLevel), isDirty(character.m_dirty)
{
    traits.reserve(size_t(character.Items.count()));
    for (int i = 0; i < character.Items.count(); ++i)
        traits.emplace_back(character.Items.share(i));
    std::ranges::transform(character.ItemsByType, traitsByType.begin(), membersOf);
    body->CopyTo(bodyValues);
}

void RestorePoint::State::restore(KIVCharacter &character) const
{
    std::array<bool, ItemTypes::Count> isChanged{};
    for (int type = 0; type < ItemTypes::Count; ++type)
        isChanged[size_t(type)] = membersOf(character.ItemsByType[size_t(type)]) != traitsByType[size_t(type)];
    for (const TraitRecord &trait : traits) {
        bool &ofType = isChanged[size_t(trait.type())];
        ofType = ofType || !trait.isStill();
    }

    static_cast<CharacterValues &>(character) = values;
    static_cast<CharacterTotals &>(character) = totals;
    character.Body = body;
    bodyValues.CopyTo(*body);
    character.m_techLevel = techLevel;
    restoreTraits(character);
    static_cast<CharacterRecords &>(character) = records;
    restoreCalculation(character);

    for (int type = ItemTypes::Attribute; type < ItemTypes::Count; ++type) {
        if (isChanged[size_t(type)])
            character.markChanged(type);
    }
    character.m_dirty = isDirty;
    Q_EMIT character.valuesChanged();
}

void RestorePoint::State::restoreTraits(KIVCharacter &character) const
{
    // All of them end, though somebody may still hold them, and those that were there return.
    for (clsItem &item : character.Items) {
        static_cast<TraitState &>(item) = {};
        item.leaving = true;
        item.setOwner(nullptr);
    }
    for (clsSortedItemCollection &list : character.ItemsByType)
        list.clear();
    character.Items.clear();
    for (const TraitRecord &trait : traits) {
        trait.restore(character);
        character.Items.append(trait.item(), collectionKey(trait.item()->IDKey()));
    }
    for (size_t type = 0; type < traitsByType.size(); ++type) {
        for (const clsItem *item : traitsByType[type]) {
            const QString key = collectionKey(item->IDKey());
            character.ItemsByType[type].append(character.Items.share(key), key);
        }
    }

    for (KeyedList<clsBonus> *list : {&character.Bonuses, &character.Conditionals}) {
        for (clsBonus &bonus : *list)
            bonus.leave();
    }
    for (clsTaboo &taboo : character.Taboos)
        taboo.Owner = nullptr;
    bonuses.restoreTo(character.Bonuses);
    conditionals.restoreTo(character.Conditionals);
    taboos.restoreTo(character.Taboos);
}

void RestorePoint::State::restoreCalculation(KIVCharacter &character) const
{
    CalculationState &state = *character.calculation;
    Q_ASSERT(state.isIdle()); // what is under way would go on with traits that have left
    static_cast<CalculationRecords &>(state) = calculation;
    state.registerAll(character.Bonuses, character.Conditionals);
    character.CachedTokens.Clear();
}

RestorePoint::RestorePoint(KIVCharacter &character)
    : m_character(character), m_state(std::make_unique<const State>(character)) { }

RestorePoint::~RestorePoint() = default;

void RestorePoint::restore() const { m_state->restore(m_character); }
