#include "character.h"

#include "calc/calculationstate.h"
#include "combinations.h"
#include "log.h"
#include "tagtext.h"
#include "traitprompts.h"
#include "texts.h"

#include <QRegularExpression>

/// Combinations know their attacks by key, but depend on them by name.
static void renameInCombinations(KIVCharacter &character, const clsItem &attack, const QString &formerName)
{
    const QRegularExpression former(u"(?<![^,])%1(?![^,])"_qs.arg(QRegularExpression::escape(formerName)));
    for (clsItem &item : character.ItemsByType[ItemTypes::Skill]) {
        if (combinationOf(item).attackKeys.contains(collectionKey(attack.IDKey())))
            item.setTagItem(u"combodeffrom", item.TagItem(u"combodeffrom").replace(former, attack.FullName()));
    }
}

/// "Two Cuts (Eye + Neck)", unless the user has called it otherwise.
static QList<clsItem *> combinationsCalledAfter(const KIVCharacter &character, const clsItem &attack)
{
    QList<clsItem *> found;
    for (clsItem &item : character.ItemsByType[ItemTypes::Skill]) {
        const QStringList keys = combinationOf(item).attackKeys;
        if (keys.contains(collectionKey(attack.IDKey())) && item.NameExt() == extensionOf(character, keys))
            found += &item;
    }
    return found;
}

void KIVCharacter::RenameItem(clsItem &item, const QString &newName, const QString &newExt, bool suppressWarning)
{
    if (!hasPairedParens(newName) || !hasPairedParens(newExt)) {
        LogWrite(u"'%1' keeps its name, as the parentheses of the new one do not match: %2 %3"_qs.arg(item.FullName(), newName,
                                                                                                      newExt),
                 LogKind::Warning);
        return;
    }
    const bool isNew = trimBlanks(newName) != item.Name() || trimBlanks(newExt) != item.NameExt();
    if (isNew && item.TagItem(u"basedon").isEmpty())
        item.setTagItem(u"basedon", item.FullName());

    const QString fullName = withExtension(newName, newExt);
    QList<clsItem *> namesakes = itemsNamed(fullName, item.ItemType());
    namesakes.removeOne(&item);
    if (!namesakes.isEmpty() && !suppressWarning)
        LogWrite(u"Name '%1' was already in use. A duplicate might now exist."_qs.arg(fullName));

    // What mentions the old name, and what mentions the new one.
    CachedTokens.ClearTokensForItem(item);
    const QString formerName = item.FullName();
    const QList<clsItem *> combinations = combinationsCalledAfter(*this, item);
    item.setNames(newName, newExt);
    CachedTokens.ClearTokensForItem(item);
    PushRecalcItems(item);
    renameInCombinations(*this, item, formerName);
    CreateAffectsLinks(item);
    calculation->queue(item); // other bonuses may apply now
    for (const bool conditionals : {false, true}) {
        for (clsBonus *bonus : calculation->givenBy(item, conditionals))
            PushRecalcBonus(*bonus); // their targets say where it comes from
    }
    PushTrickle(item);
    markChanged(item.ItemType());

    for (clsItem *combination : combinations) {
        const QString extension = extensionOf(*this, combinationOf(*combination).attackKeys);
        if (extension != combination->NameExt())
            RenameItem(*combination, combination->Name(), extension, suppressWarning);
    }
}

void KIVCharacter::traitRenamed(clsItem &item)
{
    const QString key = collectionKey(item.IDKey());
    for (clsSortedItemCollection *list : {&Items, &ItemsByType[item.ItemType()]}) {
        if (list->item(key) != &item)
            continue; // not filed yet, or a copy that an editor works on
        const std::shared_ptr<clsItem> kept = list->share(key);
        list->remove(key);
        list->add(kept, key);
    }
}
