#include "charactercells.h"

#include "item.h"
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

QString CharFieldBits(KIVCharacter &character, clsItem &item, const ListColumn &column, int list)
{
    return column.text([&](QStringView field) {
        if (equalsNoCase(field, u"%num"))
            return u'k' + QString::number(item.IDKey());
        if (equalsNoCase(field, u"%standard"))
            return standardName(character, item, list);
        if (equalsNoCase(field, u"key"))
            return QString::number(item.IDKey());
        if (equalsNoCase(field, u"nameandext"))
            return item.FullName();
        if (list == Skill && equalsNoCase(field, u"level")) {
            if (const QString combined = item.TagItem(u"combolevel"); !combined.isEmpty())
                return combined;
        }
        return item.TagItem(field);
    });
}
