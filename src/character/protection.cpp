#include "protection.h"

#include "character.h"
#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

#include <algorithm>

static QString firstFilled(const clsItem &item, QStringView tag, QStringView otherTag)
{
    const QString value = item.TagItem(tag);
    return value.isEmpty() ? item.TagItem(otherTag) : value;
}

bool isArmor(const clsItem &item)
{
    return !firstFilled(item, u"chardr", u"dr").isEmpty();
}

static QString orZero(const QString &text)
{
    return text.isEmpty() ? u"0"_qs : text;
}

/// "4" and "1" make "4+1"; the sum follows when all armour is on.
static QString joined(const QString &former, const QString &added)
{
    return former == u"0" ? added : former + u'+' + added;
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

static void cover(clsBody &body, const QString &places, const QString &dr, const QString &db)
{
    for (const QString &place : ParseToArray(places, u",", Nesting::None)) {
        for (clsBodyItem &location : body) {
            if (!IsInList(place, location.Group))
                continue;
            location.setDR(joined(location.DR(), dr));
            location.setDB(joined(location.DB(), db));
        }
    }
}

void wearArmor(KIVCharacter &character, clsBody &body, const QList<clsItem *> &worn)
{
    for (clsBodyItem &location : body)
        location.Freeze = true; // or "All" would pass its own on to the skull
    for (clsBodyItem &location : body) {
        location.setDR(location.BaseDR);
        location.setDB(location.BaseDB);
    }

    qint64 everywhere = 0;
    for (clsItem &item : character.Items) {
        if (!isArmor(item))
            continue;
        if (!worn.contains(&item)) {
            item.DeleteTag(u"aa");
            continue;
        }
        item.setTagItem(u"aa", u"1"_qs);
        const QString db = orZero(firstFilled(item, u"chardb", u"db"));
        const QString places = item.TagItem(u"location");
        if (places.isEmpty())
            everywhere = qint64(roundHalfEven(double(everywhere) + leadingNumber(db)));
        else
            cover(body, places, orZero(firstFilled(item, u"chardr", u"dr")), db);
    }
    if (clsItem *bonus = character.findItem(u"DB", ItemTypes::Attribute)) {
        bonus->setTagItem(u"basevalue", QString::number(everywhere));
        character.calculate(*bonus);
    }

    for (clsBodyItem &location : body) {
        location.setDR(summed(location.DR()));
        location.setDB(summed(location.DB()));
    }
    for (clsBodyItem &location : body)
        location.Freeze = !worn.isEmpty();
}

QList<clsItem *> wornArmor(const KIVCharacter &character)
{
    QList<clsItem *> worn;
    for (clsItem &item : character.Items) {
        if (!item.leaving && !item.TagItem(u"aa").isEmpty() && isArmor(item))
            worn += &item;
    }
    return worn;
}

void wearArmorAgain(KIVCharacter &character)
{
    wearArmor(character, *character.Body, wornArmor(character));
    const ShieldSides sides = shieldSides(character);
    character.ShieldFacingDB = sides.defense;
    character.ShieldFacingHexMask = sides.mask;
}

ShieldSides shieldSides(const KIVCharacter &character)
{
    constexpr struct { QStringView name, mask; } arcs[] = {
        {u"Left Arm", u"++++--"}, {u"Right Arm", u"-++++-"}, {u"Back", u"-----+"},
    };
    ShieldSides sides;
    for (const clsItem &item : character.Items) {
        if (item.TagItem(u"db").isEmpty() || item.TagItem(u"aa").isEmpty())
            continue;
        const QString carried = item.TagItem(u"shieldarc");
        const auto arc = std::ranges::find_if(
            arcs, [&](const auto &known) { return carried.compare(known.name, Qt::CaseInsensitive) == 0; });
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
