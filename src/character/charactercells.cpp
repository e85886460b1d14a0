#include "charactercells.h"

#include "character.h"
#include "itemtypes.h"
#include "texts.h"
#include "calc/traitcalculation.h"

using namespace ItemTypes;

QString levelAfterName(KIVCharacter &character, clsItem &item)
{
    const QString level = TraitCalculation(character, item).LevelName();
    if (level.isEmpty())
        return {};
    return item.TagItem(u"levelnames").isEmpty() ? u' ' + level : u" ("_qs + level + u')';
}

static QString standardName(KIVCharacter &character, clsItem &item, int list)
{
    if (list < 0 || list > Template)
        return {};
    if (list >= Advantage && list <= Perk)
        return item.FullName() + levelAfterName(character, item) + item.ExpandedModCaptions(true);
    if (list != Skill && list != Spell)
        return item.FullName();
    const QString type = item.TagItem(u"type");
    return item.FullNameTL() + (type.isEmpty() ? QString() : u", "_qs + type)
        + (list == Skill ? item.ExpandedModCaptions(true) : QString());
}

static QString level(KIVCharacter &, clsItem &item, int list)
{
    const QString combined = list == Skill ? item.TagItem(u"combolevel") : QString();
    return combined.isEmpty() ? item.TagItem(u"level") : combined;
}

struct CharacterField
{
    QStringView name;
    QString (*text)(KIVCharacter &character, clsItem &item, int list);
};

/// All others are tags.
static constexpr CharacterField characterFields[] = {
    {u"%num", [](KIVCharacter &, clsItem &item, int) { return collectionKey(item.IDKey()); }},
    {u"%standard", standardName},
    {u"key", [](KIVCharacter &, clsItem &item, int) { return QString::number(item.IDKey()); }},
    {u"nameandext", [](KIVCharacter &, clsItem &item, int) { return item.FullName(); }},
    {u"level", level},
};

QString CharFieldBits(KIVCharacter &character, clsItem &item, const ListColumn &column, int list)
{
    return column.text([&](QStringView name) {
        const auto field = std::ranges::find_if(characterFields,
                                                [name](const CharacterField &known) { return equalsNoCase(known.name, name); });
        return field == std::end(characterFields) ? item.TagItem(name) : field->text(character, item, list);
    });
}
