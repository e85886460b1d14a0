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

void KIVCharacter::InitCats()
{
    Cats = {};
    for (const clsCategory &category : library().Cats)
        Cats.add(category, category.collectionKey());
}

void KIVCharacter::InitGroups()
{
    Groups = {};
    for (const clsRefItem &member : library().Groups)
        Groups.add(member, member.collectionKey());
}

void KIVCharacter::takeSkillType(const QString &name, const KeyedList<clsSkillCosts> &from)
{
    if (SkillTypes.contains(name) || !from.contains(name))
        return;
    int place = 0;
    for (const clsSkillCosts &type : from) { // each beside its neighbour, which optional specialties take
        if (!SkillTypes.insert(place, std::make_shared<clsSkillCosts>(type), type.Name))
            place = SkillTypes.positionOf(type.Name);
        ++place;
    }
}

void KIVCharacter::takeGroups(const clsItem &item, const clsSortedRefCollection &from)
{
    if (from.isEmpty())
        return;
    QString text = item.lowerFreeTags();
    forEachModifier(item, [&text](const clsMod &modifier) { text += modifier.TagList().toLower(); });
    const bool namesGroups = text.contains(u"gr:");
    for (const clsRefItem &member : from) {
        const bool isMember = member.ItemType == item.ItemType() && Caseless::equal(member.Name, item.Name())
            && (member.NameExt.isEmpty() || Caseless::equal(member.NameExt, item.NameExt()));
        if (isMember || (namesGroups && text.contains(u"gr:"_qs + member.Group.toLower())))
            Groups.add(member, member.collectionKey());
    }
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
    CheckForNewCats(categories, itemType, library().Cats);
}

void KIVCharacter::CheckForNewCats(const QString &categories, int itemType, const clsSortedCatCollection &known)
{
    for (const QString &name : ParseToArray(categories, u",", Nesting::None)) {
        const clsCategory category{name, {}, itemType};
        const QString key = category.collectionKey();
        const clsCategory *withCode = known.item(key);
        Cats.add(withCode ? *withCode : category, key);
    }
}
