#include "character.h"

#include "log.h"
#include "tagtext.h"

// A component of a template can be disabled: it stays, without effect, and a trait with the opposite cost is put
// beside it. Gear needs none, as it then costs and weighs nothing. Any trait can be deactivated: then only its bonuses are
// missing.

static constexpr QStringView disabledMark = u"*DISABLED*";

/// Puts a tag away under another name, or fetches it back.
static void moveTag(clsItem &item, QStringView from, QStringView to)
{
    if (const QString value = item.rawTagItem(from); !value.isEmpty()) {
        item.setTagItem(to, value);
        item.setTagItem(from, u""_qs);
    }
}

static QString substituteTags(const clsItem &component, const QString &name)
{
    QString tags = u",name(NO "_qs + name + u')';
    if (!component.NameExt().isEmpty())
        tags += u",nameext("_qs + component.NameExt() + u')';
    return tags
        + u",cost(%1),locked(yes),disabled(yes),disabledfrom(%2),keep(%3)"_qs.arg((-component.Points).toText())
              .arg(component.IDKey())
              .arg(component.TagItem(u"keep"));
}

/// Returns the key of what makes up for the cost of a disabled component.
static QString addSubstitute(KIVCharacter &character, const clsItem &component, const QString &name)
{
    const int type = component.Points > Money() ? ItemTypes::Disadvantage : ItemTypes::Advantage;
    const QString substitute = QString::number(
        character.CreateNewItem(type, substituteTags(component, name), {},
                                {.noBuild = true, .noAutoAddNeeds = true, .forceDupes = true}));
    if (clsItem *owner = character.Items.item(u'k' + component.TagItem(u"keep"))) {
        QString components = owner->TagItem(u"pkids");
        InsertItemIntoList(substitute, components);
        owner->setTagItem(u"pkids", components);
    }
    return substitute;
}

void KIVCharacter::DisableItem(clsItem &item)
{
    if (!item.TagItem(u"disabled").isEmpty()) {
        LogWrite(u"'%1' can't be disabled, because it's a disabled component, or represents one."_qs.arg(item.FullName()));
        return;
    }
    if (item.TagItem(u"keep").isEmpty()) {
        LogWrite(u"'%1' can't be disabled, because it's not a component."_qs.arg(item.FullName()));
        return;
    }
    markChanged(item.ItemType());
    DisableItemBonuses(item);
    DisableItemTaboos(item);
    moveTag(item, u"needs", u"needs*disabled*");
    moveTag(item, u"taboo", u"taboo*disabled*");
    ItemNeedsCheck(item, nullptr, true); // marks that say otherwise end here
    ItemTabooCheck(item);
    CachedTokens.ClearTokensForItem(item);
    PushRecalcItems(item);

    const QString name = item.Name();
    item.setName(name + disabledMark.toString());
    item.setTagItem(u"disabled", u"yes"_qs);

    item.setTagItem(u"disabledwith", item.ItemType() == ItemTypes::Equipment ? u"0"_qs : addSubstitute(*this, item, name));
    CreateAffectsLinks(item); // bonuses to its name don't reach it any more
    calculate(item);
    TrickleRecalcItems();
}

void KIVCharacter::EnableItem(clsItem &item)
{
    if (item.TagItem(u"disabled").isEmpty()) {
        LogWrite(u"'%1' can't be enabled, because it's not disabled."_qs.arg(item.FullName()));
        return;
    }
    clsItem *component = &item;
    if (item.TagItem(u"disabledwith").isEmpty()) {
        component = Items.item(u'k' + item.TagItem(u"disabledfrom"));
        if (!component)
            return;
        LogWrite(u"Re-enabling "_qs + component->FullName());
    }
    markChanged(component->ItemType());
    if (const qsizetype mark = component->Name().indexOf(disabledMark, 0, Qt::CaseInsensitive); mark >= 0)
        component->setName(component->Name().first(mark));
    component->DeleteTag(u"disabled");
    for (const QStringView list : {u"needs", u"taboo"}) {
        const QString parked = list.toString() + u"*disabled*"_qs;
        moveTag(*component, parked, list);
        component->DeleteTag(parked);
    }
    ItemNeedsCheck(*component, nullptr, true);
    ItemTabooCheck(*component);
    EnableItemBonuses(*component);
    EnableItemTaboos(*component);
    if (clsItem *substitute = Items.item(u'k' + component->TagItem(u"disabledwith")))
        RemoveItem(*substitute);
    CachedTokens.ClearTokensForItem(*component);
    CreateAffectsLinks(*component);
    calculate(*component);
    PushTrickle(*component);
}

void KIVCharacter::DeActivateItem(clsItem &item)
{
    markChanged(item.ItemType());
    item.setTagItem(u"inactive", u"yes"_qs);
    RemoveBonusesFromOwner(item, true);
    DeActivateItemModsBonuses(item);
    CachedTokens.ClearTokensForItem(item);
    PushRecalcItems(item);
    TrickleRecalcItems();
}

void KIVCharacter::ReActivateItem(clsItem &item)
{
    markChanged(item.ItemType());
    if (item.TagItem(u"inactive").isEmpty())
        return;
    item.DeleteTag(u"inactive");
    AddBonusesFromOwner(item);
    ReActivateItemModsBonuses(item);
    CachedTokens.ClearTokensForItem(item);
    CreateAffectsLinks(item);
    PushRecalcItems(item);
    TrickleRecalcItems();
}
