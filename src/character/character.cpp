#include "character.h"

#include "calc/calculationstate.h"
#include "config.h"
#include "folders.h"
#include "kivsystem.h"
#include "log.h"
#include "numbers.h"
#include "overloaded.h"
#include "tagtext.h"
#include "texts.h"

#include <QDate>

#include <limits>
#include <variant>

KIVCharacter::KIVCharacter(const CharacterServices &services) : m_services(services) { Clear(); }

KIVCharacter::~KIVCharacter() { TerminateItems(); }

void KIVCharacter::Clear()
{
    TerminateItems();
    static_cast<CharacterRecords &>(*this) = {};
    static_cast<CharacterTotals &>(*this) = {};
    static_cast<CharacterValues &>(*this) = {};
    Campaign = clsCampaignInfo(config());

    FileName.clear();
    fileHash.reset();
    TempBackupFileName = UniqueTempFileName(folders().appData);
    DataSet = library().DataSetPath + library().DataSet;
    for (const DataFile &file : library().dataFiles)
        DataFiles += file.path();

    DateCreated = QDate::currentDate().toString(u"MM-dd-yyyy");
    FlexFile = config().DefaultQCSPath + config().DefaultQCS;
    AltFlexFiles = config().AlternateQCS;
    QuickView = config().DefaultQuickView;
    QuickViewPath = config().DefaultQuickViewPath;
    Rules = config();

    InitBodyParts();
    m_refreshList = {};
    setDirty(false);
}

void KIVCharacter::TerminateItems()
{
    // Bonuses and calculations point to traits, so they go first.
    calculation = std::make_unique<CalculationState>();
    CachedTokens.Clear();
    AffectedByBonuses.clear();
    AffectedByConditionals.clear();
    // Somebody may still hold one of these.
    for (KeyedList<clsBonus> *bonuses : {&Bonuses, &Conditionals}) {
        for (clsBonus &bonus : *bonuses)
            bonus.leave();
        bonuses->clear();
    }
    for (clsTaboo &taboo : Taboos)
        taboo.Owner = nullptr;
    Taboos.clear();
    for (clsItem &item : Items) {
        item.leaving = true;
        item.setOwner(nullptr);
    }
    for (clsSortedItemCollection &list : ItemsByType)
        list.clear();
    Items.clear();
}

/// The highest key up to a limit that a trait or modifier has.
static int highestKey(const KIVCharacter &character, int limit)
{
    int highest = 0;
    const auto take = [&](const ModifierHolder &holder) {
        if (holder.IDKey() <= limit)
            highest = std::max(highest, holder.IDKey());
    };
    for (const clsItem &item : character.Items) {
        take(item);
        forEachModifier(item, take);
    }
    return highest;
}

int KIVCharacter::NewKey()
{
    constexpr int last = std::numeric_limits<int>::max();
    if (LastKey == last) // a damaged file says so; there is room below
        LastKey = highestKey(*this, last / 2);
    return ++LastKey;
}

void KIVCharacter::setLastKey(int key) { LastKey = std::max(key, highestKey(*this, std::numeric_limits<int>::max())); }

void KIVCharacter::setDirty(bool dirty)
{
    m_dirty = dirty;
    if (!dirty)
        m_saved.remember(*this);
}

bool KIVCharacter::Dirty() const { return m_dirty || !m_saved.isStill(*this); }

void KIVCharacter::markChanged(int type) { setRefreshList(type, true); }

void KIVCharacter::setRefreshList(int type, bool refresh)
{
    m_refreshList[type] = refresh;
    m_dirty = true;
    if (refresh)
        Q_EMIT listChanged(type);
}

void KIVCharacter::showAsNew(clsItem &item)
{
    item.Flag |= MarkNew;
    Q_EMIT listChanged(item.ItemType());
}

void KIVCharacter::newItemShown(clsItem &item)
{
    if (m_showingAll > 0)
        m_newItemsShown += item.IDKey();
    else
        item.Flag &= ~MarkNew;
}

KIVCharacter::ShowingAll::ShowingAll(KIVCharacter *character) : m_character(character)
{
    if (m_character)
        ++m_character->m_showingAll;
}

KIVCharacter::ShowingAll::~ShowingAll()
{
    if (!m_character || --m_character->m_showingAll > 0)
        return;
    for (const int key : std::exchange(m_character->m_newItemsShown, {})) {
        if (clsItem *item = m_character->itemByKey(key))
            item->Flag &= ~MarkNew;
    }
}

void KIVCharacter::setInPlay(bool play)
{
    inPlay = play;
    FreezeStats();
}

int KIVCharacter::TL() const
{
    if (const clsItem *attribute = findItem(u"Tech Level", ItemTypes::Attribute))
        m_techLevel = toInt(attribute->Score);
    return m_techLevel;
}

namespace {

/// One number of a list by type.
struct CountOf
{
    int type;
};
struct CostOf
{
    int type;
};
struct RefreshMark
{
    int type;
};

struct CharacterTag
{
    QStringView name;
    std::variant<QString CharacterValues::*, QString CharacterTotals::*, int CharacterTotals::*, Money CharacterTotals::*,
                 CountOf, CostOf, RefreshMark>
        value;
    /// What is written under such a name goes to the free tags, where no reading ever looks. Scripts know it so.
    bool readOnly = false;
};

using enum ItemTypes::Type;

constexpr CharacterTag characterTags[] = {
    {u"name", &CharacterValues::Name},
    {u"player", &CharacterValues::Player},
    {u"race", &CharacterValues::Race},
    {u"bodytype", &CharacterValues::BodyType},
    {u"height", &CharacterValues::Height},
    {u"weight", &CharacterValues::Weight},
    {u"age", &CharacterValues::Age},
    {u"appearance", &CharacterValues::Appearance},
    {u"datecreated", &CharacterValues::DateCreated},
    {u"portrait", &CharacterValues::Portrait},
    {u"description", &CharacterValues::Description},
    {u"notes", &CharacterValues::Notes},
    {u"flexfile", &CharacterValues::FlexFile},
    {u"charactersheet", &CharacterValues::FlexFile},
    {u"refreshstats", RefreshMark{Attribute}},
    {u"refreshads", RefreshMark{Advantage}},
    {u"refreshdisads", RefreshMark{Disadvantage}},
    {u"refreshquirks", RefreshMark{Quirk}},
    {u"refreshperks", RefreshMark{Perk}},
    {u"refreshskills", RefreshMark{Skill}},
    {u"refreshspells", RefreshMark{Spell}},
    {u"refreshequipment", RefreshMark{Equipment}},
    {u"refreshpackages", RefreshMark{Template}},
    {u"statcount", CountOf{Attribute}},
    {u"adcount", CountOf{Advantage}},
    {u"disadcount", CountOf{Disadvantage}},
    {u"quirkcount", CountOf{Quirk}},
    {u"perkcount", CountOf{Perk}},
    {u"skillcount", CountOf{Skill}},
    {u"spellcount", CountOf{Spell}},
    {u"equipmentcount", CountOf{Equipment}},
    {u"packagecount", CountOf{Template}},
    {u"statcost", CostOf{Attribute}},
    {u"adcost", CostOf{Advantage}},
    {u"disadcost", CostOf{Disadvantage}},
    {u"quirkcost", CostOf{Quirk}},
    {u"perkcost", CostOf{Perk}},
    {u"skillcost", CostOf{Skill}},
    {u"spellcost", CostOf{Spell}},
    {u"equipmentcost", CostOf{Equipment}},
    {u"dollarcost", CostOf{Equipment}},
    {u"packagecost", CostOf{Template}},
    {u"totalcost", &CharacterTotals::TotalCost},
    {u"unspentpoints", &CharacterTotals::UnspentPoints},
    {u"againstdisadlimit", &CharacterTotals::AgainstDisadLimit},
    {u"totalweight", &CharacterTotals::TotalWeight, true},
    {u"currentload", &CharacterTotals::CurrentLoad, true},
    {u"currentloadout", &CharacterValues::CurrentLoadout, true},
    {u"loadout", &CharacterValues::CurrentLoadout, true},
    {u"encumbrancelevel", &CharacterTotals::EncumbranceLevel, true},
    {u"enclevel", &CharacterTotals::EncumbranceLevel, true},
    {u"basesw", &CharacterTotals::BaseSW},
    {u"baseth", &CharacterTotals::BaseTH},
    {u"baseswdice", &CharacterTotals::BaseSwDice},
    {u"baseswadds", &CharacterTotals::BaseSwAdds},
    {u"basethdice", &CharacterTotals::BaseTHDice},
    {u"basethadds", &CharacterTotals::BaseTHAdds},
};

const CharacterTag *characterTag(QStringView name)
{
    const auto found = std::ranges::find_if(characterTags, [&](const CharacterTag &tag) { return equalsNoCase(tag.name, name); });
    return found == std::end(characterTags) ? nullptr : found;
}

QString amountText(Money amount) { return numberText(amount.toDouble()); }
QString flagText(bool flag) { return flag ? u"-1"_qs : u"0"_qs; }

} // namespace

QString KIVCharacter::TagItem(QStringView tag) const
{
    // The totals follow from the traits: bringing them up to date changes nothing that a caller relies on.
    const_cast<KIVCharacter *>(this)->CalcPointCosts();

    if (equalsNoCase(tag, u"inplay"))
        return flagText(inPlay);
    if (equalsNoCase(tag, u"lastkey"))
        return QString::number(LastKey);
    const CharacterTag *known = characterTag(tag);
    if (!known)
        return trimBlanks(tagValue(CharTagList, tag)).toString();
    return std::visit(Overloaded{
                          [this]<class Part>(QString Part::*text) { return this->*text; },
                          [this](int CharacterTotals::*number) { return QString::number(this->*number); },
                          [this](Money CharacterTotals::*amount) { return amountText(this->*amount); },
                          [this](CountOf count) { return QString::number(Count[count.type]); },
                          [this](CostOf cost) { return amountText(Cost[cost.type]); },
                          [this](RefreshMark mark) { return flagText(m_refreshList[mark.type]); },
                      },
                      known->value);
}

bool KIVCharacter::setTagItem(QStringView tag, const QString &value)
{
    const bool isStored = storeTagItem(tag, value);
    if (isStored)
        Q_EMIT valuesChanged();
    return isStored;
}

bool KIVCharacter::isFreeTag(QStringView tag)
{
    const CharacterTag *known = characterTag(tag);
    return !equalsNoCase(tag, u"lastkey") && !equalsNoCase(tag, u"inplay") && (!known || known->readOnly);
}

bool KIVCharacter::storeTagItem(QStringView tag, const QString &value)
{
    if (equalsNoCase(tag, u"lastkey")) {
        setLastKey(toInt(leadingNumber(value)));
        return true;
    }
    if (isFreeTag(tag)) {
        if (hasPairedParens(value))
            return setTag(CharTagList, tag.toString().toLower(), trimBlanks(value));
        LogWrite(u"The value of the character's tag '%1' was refused, as its parentheses don't match: %2"_qs.arg(tag, value),
                 LogKind::Warning);
        return false;
    }

    const std::optional<double> number = exactNumber(value);
    if (equalsNoCase(tag, u"inplay")) {
        inPlay = number ? *number != 0 : inPlay; // without touching the costs, unlike setInPlay()
        return number.has_value();
    }
    const auto store = [&](auto change) {
        if (number)
            change(*number);
        return number.has_value();
    };
    return std::visit(Overloaded{
                          [&]<class Part>(QString Part::*text) {
                              this->*text = value;
                              return true;
                          },
                          [&](int CharacterTotals::*whole) { return store([&](double n) { this->*whole = toInt(n); }); },
                          [&](Money CharacterTotals::*amount) {
                              return store([&](double n) { this->*amount = Money::fromDouble(n); });
                          },
                          [&](CountOf count) { return store([&](double n) { Count[count.type] = toInt(n); }); },
                          [&](CostOf cost) { return store([&](double n) { Cost[cost.type] = Money::fromDouble(n); }); },
                          [&](RefreshMark mark) { return store([&](double n) { m_refreshList[mark.type] = n != 0; }); },
                      },
                      characterTag(tag)->value);
}
