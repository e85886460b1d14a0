#include "combinations.h"

#include "character.h"
#include "numbers.h"
#include "textsplitter.h"
#include "traitprompts.h"

/// Bits of the tag "comboflags".
enum ComboFlag { TwoHanded = 1, TrainedByMaster = 2, WeaponMaster = 4 };

Combination combinationOf(clsItem &item)
{
    const int flags = toInt(leadingNumber(item.TagItem(u"comboflags")));
    Combination combination{item, toInt(leadingNumber(item.TagItem(u"comboattacks"))), item.Name()};
    combination.attackKeys = ParseToArray(item.TagItem(u"combokeys"), u",", Nesting::None);
    combination.isTwoHanded = flags & TwoHanded;
    combination.isTrainedByMaster = flags & TrainedByMaster;
    combination.isWeaponMaster = flags & WeaponMaster;
    return combination;
}

QList<const clsItem *> attacksOf(const KIVCharacter &character, clsItem &item)
{
    const QStringList names = ParseToArray(item.TagItem(u"combodeffrom"), u",", Nesting::Parens);
    QList<const clsItem *> known;
    for (const QString &key : ParseToArray(item.TagItem(u"combokeys"), u",", Nesting::None))
        known += character.Items.item(key);
    known.removeAll(nullptr);
    if (known.size() >= names.size())
        return known;
    QList<const clsItem *> found;
    QStringList keys;
    for (const QString &name : names) {
        found += character.findItem(name, ItemTypes::Skill);
        if (found.last())
            keys += collectionKey(found.last()->IDKey());
    }
    if (keys.size() < known.size()) // a name with a comma in it isn't found
        return known;
    item.setTagItem(u"combokeys", keys.join(u','));
    return found;
}

QString extensionOf(const KIVCharacter &character, const QStringList &attackKeys)
{
    QStringList extensions;
    for (const QString &key : attackKeys) {
        if (const clsItem *attack = character.Items.item(key); attack && !attack->NameExt().isEmpty())
            extensions += attack->NameExt();
    }
    return extensions.join(u" + ");
}

QString storeCombination(const KIVCharacter &character, const Combination &combination)
{
    QStringList names;
    QStringList keys;
    for (const QString &key : combination.attackKeys) {
        const clsItem *attack = character.Items.item(key);
        if (!attack)
            continue;
        keys += key;
        names += attack->FullName();
    }
    const int flags = (combination.isTwoHanded ? TwoHanded : 0) | (combination.isTrainedByMaster ? TrainedByMaster : 0)
        | (combination.isWeaponMaster ? WeaponMaster : 0);
    clsItem &item = combination.item;
    item.setTagItem(u"comboflags", QString::number(flags));
    item.setTagItem(u"comboattacks", QString::number(keys.size()));
    item.setTagItem(u"combokeys", keys.join(u','));
    item.setTagItem(u"combodeffrom", names.join(u','));
    return extensionOf(character, keys);
}
