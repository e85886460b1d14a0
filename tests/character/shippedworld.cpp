#include "shippedworld.h"

ShippedWorld::ShippedWorld(void (*defineMore)(TestWorld &))
{
    if (defineMore)
        defineMore(*this);
    readShippedData();
    config.AutoAddNeeds = false;
    start().InitStartupValues();
}

void ShippedWorld::edit(clsItem &item, int which)
{
    const bool isAttribute = item.ItemType() == ItemTypes::Attribute;
    switch (which) {
    case 0:
        if (!isAttribute)
            character->RemoveItem(item);
        break;
    case 1: character->DisableItem(item); break;
    case 2: character->EnableItem(item); break;
    case 3:
        if (!isAttribute)
            character->DeActivateItem(item);
        break;
    case 4: character->ReActivateItem(item); break;
    case 5:
        if (!isAttribute) {
            character->AddModFromSystem(library.Mods.keyAt(below(library.Mods.count())), item);
            character->CreateAffectsLinks(item);
            character->calculate(item);
            character->PushTrickle(item);
        }
        break;
    default: character->AddItemFromSystem(library.Items.at(below(library.Items.count()))->collectionKey());
    }
}
