#include "character.h"

#include "config.h"
#include "kivsystem.h"
#include "numbers.h"
#include "textsplitter.h"

#include <QScopedValueRollback>

// A character keeps its own copies of the library's tables, so that it stays as it was when the data files change.

void KIVCharacter::InitStartupValues()
{
    InitSkillTypes();
    InitBasicDamageList();
    InitDamageBreaks();
    InitCats();
    InitGroups();
    InitStats();
}

void KIVCharacter::InitSkillTypes()
{
    SkillTypes.clear();
    for (const clsSkillCosts &type : library().SkillTypes)
        SkillTypes.add(type, type.Name);
}

void KIVCharacter::InitBasicDamageList()
{
    BasicDamageList.assign(library().BasicDamageList.begin(), library().BasicDamageList.end());
}

void KIVCharacter::InitDamageBreaks() { DamageBreaks.assign(library().DamageBreaks.begin(), library().DamageBreaks.end()); }

static QString categoryKey(const clsCategory &category) { return QString::number(category.ItemType) + category.Name; }

void KIVCharacter::InitCats()
{
    Cats = {};
    for (const clsCategory &category : library().Cats)
        Cats.add(category, categoryKey(category));
}

void KIVCharacter::InitGroups()
{
    Groups = {};
    for (const clsRefItem &member : library().Groups)
        Groups.add(member, member.Group + QString::number(member.ItemType) + member.Name + member.NameExt);
}

void KIVCharacter::InitStats()
{
    const int lastKey = LastKey;
    {
        const QScopedValueRollback noAutoRecalc(config().NoAutoRecalc, true);
        if (library().Items.count() == 0) {
            const auto placeholder = std::make_shared<clsItem>();
            placeholder->NewTagList(u"name(NO DATA),cat(),basevalue(0),mainwin(1),display(no),syslevels(0),basescore(0),"
                                    "needscheck(-1),taboofailed(0)");
            placeholder->setItemType(ItemTypes::Attribute);
            placeholder->setIDKey(1);
            LastKey = 1;
            fileItem(placeholder);
        }
        for (const clsSystemItem *item : library().Items) {
            if (item->ItemType() == ItemTypes::Attribute)
                AddItemFromSystem(item->collectionKey());
        }
        // Where an attribute rests on one that came later, its least score was reached by levels.
        for (clsItem &item : ItemsByType[ItemTypes::Attribute]) {
            if (item.IDKey() <= lastKey)
                continue; // the character had it already
            const clsSystemItem *source = library().Items.item(u'1' + item.FullName());
            item.Level = source ? toInt(leadingNumber(source->TagItem(u"level"))) : 0;
        }
    }
    if (clsItem *techLevel = findItem(u"Tech Level", ItemTypes::Attribute)) {
        techLevel->setTagItem(u"basevalue", QString::number(config().DefaultTL));
        calculate(*techLevel);
        TL();
    }
    RecalculateAll();
}

void KIVCharacter::CheckForNewCats(const QString &categories, int itemType)
{
    for (const QString &name : ParseToArray(categories, u",", Nesting::None)) {
        const clsCategory category{name, {}, itemType};
        Cats.add(category, categoryKey(category));
    }
}
