#include "protection.h"

#include "calc/calculationstate.h"
#include "character.h"
#include "kivsystem.h"
#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

#include <algorithm>

static QString firstFilled(const clsItem &item, QStringView tag, QStringView otherTag)
{
    const QString value = item.TagItem(tag);
    return value.isEmpty() ? item.TagItem(otherTag) : value;
}

bool isArmor(const clsItem &item) { return !firstFilled(item, u"chardr", u"dr").isEmpty(); }

static QString orZero(const QString &text) { return text.isEmpty() ? u"0"_qs : text; }

/// "4" and "1" make "4+1"; the sum follows when all armour is on.
static QString joined(const QString &former, const QString &added)
{
    return former == u"0" ? added : added == u"0" ? former : former + u'+' + added;
}

/// "1+4+2/1" becomes "5+2/1". Each step is rounded.
static QString summed(const QString &text)
{
    int sum = 0;
    QStringList rest;
    for (const QString &part : ParseToArray(text, u"+", Nesting::None)) {
        bool isNumber = false;
        const double value = part.toDouble(&isNumber);
        if (isNumber)
            sum = toInt(sum + value);
        else if (!part.isEmpty())
            rest += part;
    }
    if (sum == 0)
        return text;
    rest.prepend(QString::number(sum));
    return rest.join(u'+');
}

/// A lost hat may stay in the list with a quantity of 0. What its data file doesn't count has that always.
static bool hasAny(const clsItem &item)
{
    return item.TagItem(u"disabled").isEmpty() && (item.TagItem(u"count") != u"0" || item.TagItem(u"baseqty").isEmpty());
}

ArmorValues::ArmorValues(const clsItem &armor)
    : dr(orZero(firstFilled(armor, u"chardr", u"dr"))), db(orZero(firstFilled(armor, u"chardb", u"db"))),
      places(armor.TagItem(u"location"))
{
    if (!hasAny(armor))
        dr = db = u"0"_qs;
}

/// What covers one of these places covers the location, once for each that its group names.
static int coverings(const clsBodyItem &location, const QString &places)
{
    int count = 0;
    for (const QString &place : ParseToArray(places, u",", Nesting::None))
        count += !place.isEmpty() && IsInList(place, location.Group);
    return count;
}

namespace {

struct Protection
{
    QString dr;
    QString db;
};

struct WornArmor
{
    const clsItem *item;
    ArmorValues gives;
};

} // namespace

/// The location's own, and that of the armour on it.
static Protection protectionOf(const clsBodyItem &location, const QList<WornArmor> &worn)
{
    Protection sum{location.BaseDR, location.BaseDB};
    for (const WornArmor &armor : worn) {
        for (int count = coverings(location, armor.gives.places); count > 0; --count) {
            sum.dr = joined(sum.dr, armor.gives.dr);
            sum.db = joined(sum.db, armor.gives.db);
        }
    }
    return {summed(sum.dr), summed(sum.db)};
}

/// Armour that covers no place in particular defends everywhere.
static void defendEverywhere(KIVCharacter &character, const QList<WornArmor> &worn)
{
    clsItem *bonus = character.findItem(u"DB", ItemTypes::Attribute);
    if (!bonus)
        return;
    double sum = 0;
    for (const WornArmor &armor : worn) {
        if (armor.gives.places.isEmpty())
            sum = roundHalfEven(sum + leadingNumber(armor.gives.db));
    }
    bonus->setTagItem(u"basevalue", QString::number(qint64(sum)));
    character.calculate(*bonus);
}

static void protect(clsBodyItem &location, const Protection &protection)
{
    location.Freeze = true; // or "All" would pass its own on to the skull
    location.setDR(protection.dr);
    location.setDB(protection.db);
    location.Freeze = false;
}

static QList<WornArmor> wornArmor(const KIVCharacter &character)
{
    QList<WornArmor> all;
    for (const clsItem &item : character.Items) {
        if (!item.leaving && !item.TagItem(u"aa").isEmpty() && isArmor(item))
            all.append({&item, ArmorValues(item)});
    }
    return all;
}

void wearArmor(KIVCharacter &character, clsBody &body, const QList<clsItem *> &chosen)
{
    for (clsItem &item : character.Items) {
        if (isArmor(item))
            item.setOrDeleteTag(u"aa", chosen.contains(&item) ? u"1"_qs : QString());
    }
    const QList<WornArmor> worn = wornArmor(character);
    character.calculation->worn.clear();
    for (const WornArmor &armor : worn)
        character.calculation->worn.emplace(armor.item, armor.gives);
    for (clsBodyItem &location : body)
        protect(location, protectionOf(location, worn));
    defendEverywhere(character, worn);
}

void putOn(KIVCharacter &character, clsItem &armor)
{
    armor.setTagItem(u"aa", u"1"_qs);
    ArmorValues nothing(armor);
    nothing.dr = nothing.db = u"0"_qs;
    character.calculation->worn.insert_or_assign(&armor, nothing);
}

QStringList placesWithTypedProtection(const KIVCharacter &character)
{
    const auto &worn = character.calculation->worn;
    QList<WornArmor> followed; // in the order of wornArmor(), on which the text depends
    for (const clsItem &item : character.Items) {
        const auto found = worn.find(&item);
        if (found != worn.end() && found->second && isArmor(item) && !item.TagItem(u"aa").isEmpty())
            followed.append({&item, *found->second});
    }
    QStringList places;
    for (const clsBodyItem &location : *character.Body) {
        const Protection usual = protectionOf(location, followed);
        if (location.DR() != usual.dr || location.DB() != usual.db)
            places += location.Name;
    }
    return places;
}

void armorHasGone(KIVCharacter &character, const clsItem &armor, const QStringList &typedPlaces)
{
    const bool wasPutOn = armor.ItemType() == ItemTypes::Equipment;
    if (isArmor(armor)) { // else it is only a shield
        const QList<WornArmor> worn = wornArmor(character);
        for (clsBodyItem &location : *character.Body) {
            if (coverings(location, armor.TagItem(u"location")) > 0 && (wasPutOn || !typedPlaces.contains(location.Name)))
                protect(location, protectionOf(location, worn));
        }
        if (armor.TagItem(u"location").isEmpty())
            defendEverywhere(character, worn);
    }
    holdShields(character);
}

void armorHasChanged(KIVCharacter &character, const std::unordered_map<const clsItem *, ArmorValues> &former)
{
    const QList<WornArmor> now = wornArmor(character);
    QList<WornArmor> before = now;
    bool isOtherDefence = false;
    for (WornArmor &armor : before) {
        const auto found = former.find(armor.item);
        if (found == former.end())
            continue;
        isOtherDefence |= armor.gives.places.isEmpty() || found->second.places.isEmpty();
        armor.gives = found->second;
    }
    for (clsBodyItem &location : *character.Body) {
        const Protection earlier = protectionOf(location, before);
        const Protection usual = protectionOf(location, now);
        protect(location,
                {location.DR() == earlier.dr ? usual.dr : location.DR(), location.DB() == earlier.db ? usual.db : location.DB()});
    }
    if (isOtherDefence)
        defendEverywhere(character, now);
    holdShields(character);
}

void protectByArmor(KIVCharacter &character)
{
    const QList<WornArmor> worn = wornArmor(character);
    for (clsBodyItem &location : *character.Body) {
        if (std::ranges::any_of(worn, [&](const WornArmor &armor) { return coverings(location, armor.gives.places) > 0; }))
            protect(location, protectionOf(location, worn));
    }
}

void bodyTypeHasChanged(KIVCharacter &character, const QString &formerType)
{
    const std::shared_ptr<clsBody> former = character.Body;
    const QList<WornArmor> worn = wornArmor(character);
    for (clsBodyItem &location : *former) { // without armour, only what was typed differs from the base
        const Protection usual = protectionOf(location, worn);
        protect(location,
                {location.DR() == usual.dr ? location.BaseDR : location.DR(),
                 location.DB() == usual.db ? location.BaseDB : location.DB()});
    }
    character.formerBodies[formerType] = former;
    character.InitBodyParts();
    const std::shared_ptr<clsBody> earlier = character.formerBodies.value(character.BodyType);
    if (earlier && !character.library().BodyTypes.contains(character.BodyType)) {
        earlier->CopyTo(*character.Body);
    } else if (earlier) {
        for (const clsBodyItem &location : *earlier) { // a damaged or older file may lack some
            if (clsBodyItem *usual = character.Body->item(location.Name))
                location.CopyTo(*usual);
        }
    }

    for (clsBodyItem &location : *character.Body) {
        const clsBodyItem *before = former->item(location.Name);
        if (!before)
            before = &location;
        Protection protection = protectionOf(location, worn);
        if (before->DR() != before->BaseDR)
            protection.dr = before->DR();
        if (before->DB() != before->BaseDB)
            protection.db = before->DB();
        location.HP = before->HP != before->BaseHP ? before->HP : location.BaseHP;
        protect(location, protection);
    }
}

ShieldSides shieldSides(const KIVCharacter &character)
{
    constexpr struct
    {
        QStringView name, mask;
    } arcs[] = {
        {u"Left Arm", u"++++--"},
        {u"Right Arm", u"-++++-"},
        {u"Back", u"-----+"},
    };
    ShieldSides sides;
    for (const clsItem &item : character.Items) {
        if (item.TagItem(u"db").isEmpty() || item.TagItem(u"aa").isEmpty() || !hasAny(item))
            continue;
        const QString carried = item.TagItem(u"shieldarc");
        const auto arc = std::ranges::find_if(arcs, [&](const auto &known) {
            return carried.compare(known.name, Qt::CaseInsensitive) == 0;
        });
        if (arc == std::end(arcs))
            continue;
        const int defense = toInt(leadingNumber(firstFilled(item, u"chardb", u"db")));
        for (int side = 0; side < 6; ++side) {
            if (arc->mask[side] != u'+')
                continue;
            sides.defense[size_t(side)] += defense;
            sides.mask[side] = u'+';
        }
    }
    return sides;
}

void holdShields(KIVCharacter &character)
{
    const ShieldSides sides = shieldSides(character);
    character.ShieldFacingDB = sides.defense;
    character.ShieldFacingHexMask = sides.mask;
}
