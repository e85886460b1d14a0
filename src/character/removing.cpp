#include "calc/calculationstate.h"
#include "character.h"
#include "directives/traitdirectives.h"
#include "loadouts.h"
#include "protection.h"
#include "tagtext.h"
#include "textsplitter.h"

// Removing one trait can take others along: its children, and what a template brought with it. Each leaves on its
// own, and gives back all it did to the rest of the character before the next one goes.

void KIVCharacter::RemoveItem(clsItem &item) { removeTraits(item, true); }

void KIVCharacter::releaseChildren(clsItem &item)
{
    for (const QString &key : ParseToArray(item.ChildKeyList, u",", Nesting::None)) {
        if (clsItem *child = Items.item(key)) {
            child->ParentKey.clear();
            markChanged(child->ItemType());
        }
    }
    item.ChildKeyList.clear();
}

void KIVCharacter::discard(clsItem &item)
{
    releaseChildren(item); // it may have become the parent of traits that were there before
    std::erase_if(ChangeLog, [&item](const clsChangeItem &change) { return change.Source == item.IDKey(); });
    removeTraits(item, false);
}

void KIVCharacter::removeTraits(clsItem &first, bool undoChanges)
{
    if (first.leaving || Items.item(collectionKey(first.IDKey())) != &first)
        return;
    PushDeleteItem(collectionKey(first.IDKey()));
    QStringList owners;
    std::vector<std::shared_ptr<clsItem>> worn;
    QStringList typedPlaces;
    while (!m_deleteStack.isEmpty()) {
        const std::shared_ptr<clsItem> item = Items.share(PopDeleteItem());
        if (!item || item->leaving)
            continue;
        if (!item->TagItem(u"aa").isEmpty()) {
            if (worn.empty())
                typedPlaces = placesWithTypedProtection(*this);
            worn.push_back(item);
        }
        removeOne(*item, undoChanges || item.get() != &first, owners);
    }
    forgetEmptyLoad(*this);
    for (const std::shared_ptr<clsItem> &armor : worn)
        armorHasGone(*this, *armor, typedPlaces);
    for (const QString &key : owners) {
        if (clsItem *owner = Items.item(key))
            calculate(*owner);
    }
}

void KIVCharacter::PushDeleteItem(const QString &key)
{
    if (!m_deleteStack.contains(key))
        m_deleteStack += key;
}

void KIVCharacter::removeOne(clsItem &item, bool undoChanges, QStringList &owners)
{
    const QString key = collectionKey(item.IDKey());
    item.leaving = true;
    calculation->forget(item);
    markChanged(item.ItemType());

    RemoveBonusesFromOwner(item, true);
    RemoveTaboosFromOwner(item);
    RemoveModsFromOwner(item);

    if (clsItem *parent = Items.item(item.ParentKey)) {
        parent->RemoveChild(key);
        calculate(*parent);
    }
    for (const QString &childKey : ParseToArray(item.ChildKeyList, u",", Nesting::None)) {
        clsItem *child = Items.item(childKey);
        if (!child)
            continue;
        child->ParentKey.clear();
        if (child->ItemType() == ItemTypes::Attribute)
            markChanged(ItemTypes::Attribute); // no character can do without them: they only leave the parent
        else
            PushDeleteItem(childKey);
    }
    removeFromTemplate(item, owners);
    removeComponents(item);

    if (undoChanges)
        TraitDirectives(*this).HandleReversion(item.IDKey());
    CachedTokens.ClearTokensForItem(item);
    PushRecalcItems(item);
    ClearAffectsLinks(item);
    Items.remove(key);
    ItemsByType[item.ItemType()].remove(key);
    TrickleRecalcItems();
    item.setOwner(nullptr);
}

void KIVCharacter::removeFromTemplate(const clsItem &item, QStringList &owners)
{
    if (item.TagItem(u"owned").isEmpty() && item.TagItem(u"disabled").isEmpty())
        return;
    const QString ownerKey = u'k' + item.TagItem(u"keep");
    if (clsItem *owner = Items.item(ownerKey)) {
        QString components = owner->TagItem(u"pkids");
        RemoveItemFromList(QString::number(item.IDKey()), components);
        owner->setTagItem(u"pkids", components);
        owners += ownerKey;
    }
    // What stands for a disabled component makes up for its cost, and has no sense without it.
    clsItem *substitute = Items.item(u'k' + item.TagItem(u"disabledwith"));
    if (substitute && substitute->TagItem(u"disabledfrom") == QString::number(item.IDKey()))
        PushDeleteItem(collectionKey(substitute->IDKey()));
}

void KIVCharacter::removeComponents(const clsItem &item)
{
    if (item.TagItem(u"pkids").isEmpty())
        return;
    const QString key = QString::number(item.IDKey());
    // Each removal may take several; going down, none is passed over.
    for (int i = Items.count() - 1; i >= 0; --i) {
        if (clsItem *component = Items.at(i); component && component->TagItem(u"keep") == key)
            RemoveItem(*component);
    }
}

static void takeModifier(ModifierHolder &owner, int position)
{
    if (clsMod *modifier = owner.Mods.at(position)) {
        modifier->setOwner(nullptr); // somebody may still hold it
        owner.Mods.removeAt(position);
    }
}

void KIVCharacter::RemoveModsFromOwner(ModifierHolder &owner)
{
    for (clsMod &modifier : owner.Mods) {
        RemoveBonusesFromOwner(modifier, true);
        RemoveTaboosFromOwner(modifier);
        RemoveModsFromOwner(modifier);
    }
    while (!owner.Mods.isEmpty())
        takeModifier(owner, owner.Mods.count() - 1);
}

void KIVCharacter::RemoveMod(ModifierHolder &owner, clsMod &modifier)
{
    RemoveBonusesFromOwner(modifier, true);
    RemoveTaboosFromOwner(modifier);
    RemoveModsFromOwner(modifier);
    takeModifier(owner, owner.Mods.positionOf(&modifier));
}
