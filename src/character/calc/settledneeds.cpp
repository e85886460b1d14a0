#include "settledneeds.h"

#include "character.h"

#include <vector>

void settleNeeds(KIVCharacter &character)
{
    std::vector<clsItem *> needy;
    for (clsItem &item : character.Items) {
        if (!item.TagItem(u"needs").isEmpty() || !item.NeedsCheck()) // a trait may have lost its needs
            needy.push_back(&item);
    }
    constexpr int mostRounds = 50; // traits that need each other's absence never settle
    bool isSettled = false;
    for (int round = 0; round < mostRounds && !isSettled; ++round) {
        isSettled = true;
        for (clsItem *item : needy) {
            const bool before = item->NeedsCheck();
            if (character.ItemNeedsCheck(*item, nullptr, true) == before)
                continue;
            character.markChanged(item->ItemType());
            isSettled = false;
        }
    }

    // They may count traits, or ask for some whose needs are met.
    for (clsItem &item : character.Items) {
        if (item.TagItem(u"taboo").isEmpty())
            continue;
        const QString before = item.TagItem(u"tabootext");
        const bool hadFailed = item.TabooFailed();
        if (character.ItemTabooCheck(item) != hadFailed || item.TagItem(u"tabootext") != before)
            character.markChanged(item.ItemType());
    }
}
