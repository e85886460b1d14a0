#include "character.h"

#include "config.h"

/// The same modifiers with keys of their own.
static void copyModifiers(KIVCharacter &character, const ModifierHolder &from, ModifierHolder &to, const ModifierOrder &order)
{
    for (const clsMod &source : from.Mods) {
        const auto copy = std::make_shared<clsMod>();
        copy->setTagList(source.TagList());
        copy->SingleLevel = source.SingleLevel;
        copy->setIDKey(character.NewKey());
        to.addModifier(copy, order);
        copyModifiers(character, source, *copy, order);
        character.AddBonusesFromOwner(*copy);
        character.AddTaboosFromOwner(*copy);
    }
}

int KIVCharacter::addCopyOf(const clsItem &original)
{
    if (!original.TagItem(u"disabled").isEmpty())
        return 0;
    // The copy is nobody's child or component, and has none: removing it must not take the original's along.
    clsItem copy;
    copy.NewTagList(original.TagListForSaving());
    if (!copy.TagItem(u"keep").isEmpty()) {
        for (const QStringView link : {u"keep", u"owned", u"locked", u"hide"})
            copy.DeleteTag(link);
    }
    copy.DeleteTag(u"pkids");

    const int key = CreateNewItem(original.ItemType(), copy.TagListForSaving(), {},
                                  {.noBuild = true, .noAutoAddNeeds = true, .forceDupes = true});
    clsItem *item = itemByKey(key);
    if (!item)
        return 0;
    copyModifiers(*this, original, *item, {config().ModifierGroupByType});
    // Joining a character starts a trait anew.
    item->BasePoints = original.BasePoints;
    item->BaseLevel = original.BaseLevel;
    item->Level = original.Level;
    if (const QString count = original.TagItem(u"count"); !count.isEmpty())
        item->setTagItem(u"count", count);
    CreateAffectsLinks(*item);
    calculate(*item);
    PushTrickle(*item);
    return key;
}
