#include "restorepoint.h"

#include "calc/traitcalculation.h"
#include "files/characterfile.h"
#include "newlines.h"
#include "protection.h"
#include "shippedworld.h"

#include <gtest/gtest.h>

#include <QDir>

namespace {

using enum ItemTypes::Type;

/// A character with all that ships, who is edited at random.
struct EditedWorld : ShippedWorld
{
    clsItem *anyOf(int type)
    {
        const clsSortedItemCollection &list = character->ItemsByType[type];
        return list.isEmpty() ? nullptr : list.at(below(list.count()));
    }

    void editSomething()
    {
        clsItem &item = anyTrait();
        switch (below(16)) {
        case 0: TraitCalculation(*character, item).Increment(); break;
        case 1: TraitCalculation(*character, item).Decrement(); break;
        case 2: character->RenameItem(item, u"Renamed %1"_qs.arg(below(5)), below(2) ? u"Anew"_qs : QString()); break;
        case 3: editTags(item); break;
        case 4:
            if (!item.Mods.isEmpty())
                character->RemoveMod(item, *item.Mods.at(0));
            break;
        case 5:
            if (!item.Mods.isEmpty())
                item.Mods.at(0)->Increment();
            character->calculate(item);
            character->PushTrickle(item);
            break;
        case 6: group(item); break;
        case 7: character->addCopyOf(item); break;
        case 8: editPerson(); break;
        case 9: character->SetStatToValue(u"ST"_qs, QString::number(8 + below(8))); break;
        default: edit(item, below(edits));
        }
    }

    void editTags(clsItem &item)
    {
        character->RemoveBonusesFromOwner(item, false);
        character->RemoveTaboosFromOwner(item);
        item.setTagItem(u"gives", u"+%1 to ST:DX, =+1 to SK:Stealth, +2 to ST:ST::basevalue"_qs.arg(below(3)));
        item.setTagItem(u"taboo", u"Luck"_qs);
        item.setTagItem(u"cat", u"Category %1"_qs.arg(below(9)));
        item.setTagItem(u"usernotes", u"Edited"_qs);
        character->CheckForNewCats(item.TagItem(u"cat"), item.ItemType());
        character->AddBonusesFromOwner(item);
        character->AddTaboosFromOwner(item);
        character->CreateAffectsLinks(item);
        character->calculate(item);
        character->PushTrickle(item);
    }

    void group(clsItem &item)
    {
        clsItem *parent = anyOf(Equipment);
        if (!parent || parent == &item || !item.ParentKey.isEmpty() || character->DisallowParent(item, *parent))
            return;
        character->addChild(*parent, collectionKey(item.IDKey()));
        item.ParentKey = collectionKey(parent->IDKey());
        character->calculate(*parent);
    }

    void editPerson()
    {
        character->Name += u'+';
        character->CurrentLoadout = below(2) ? u"At home"_qs : QString();
        character->Campaign.setOtherPoints(Money::fromWhole(below(100)));
        character->Rules.ModMultPercents = below(2);
        character->setInPlay(below(2));
        if (clsItem *armor = anyOf(Equipment))
            wearArmor(*character, *character->Body, {armor});
        if (below(2))
            character->updateBody();
        character->InitGroups();
        character->InitBasicDamageList();
        character->RecalculateAll(true);
    }
};

QString savedText(const KIVCharacter &character) { return QString::fromUtf8(characterFileBytes(character)); }

class EditedCharacter : public testing::TestWithParam<const char *>
{
protected:
    void open(EditedWorld &world) const
    {
        const QDir folder(QStringLiteral(PROGRAM_FOLDER "/characters"));
        const QStringList files = folder.entryList({QString::fromLatin1(GetParam()) + u'*'});
        if (!files.isEmpty())
            FileRead(world.start(), folder.filePath(files.first()));
        for (int i = 0; files.isEmpty() && i < 250; ++i)
            world.edit(world.anyTrait(), 6);
        ASSERT_GT(world.character->Items.count(), 30);
    }
};

} // namespace

// Both make the same changes for good. Only one of them begins and takes back others meanwhile.
TEST_P(EditedCharacter, GoesOnAsIfNothingHadHappened)
{
    EditedWorld edited;
    EditedWorld other;
    open(edited);
    open(other);
    for (int step = 0; step < 25; ++step) {
        other.character->CalcPointCosts(); // as whoever shows it does
        const QString before = traces(*edited.character);
        const QString saved = savedText(*edited.character);
        const bool isDirty = edited.character->Dirty();
        ASSERT_EQ(newLines(savedText(*other.character), saved), u"") << "before step " << step;

        const std::mt19937 random = edited.random;
        const RestorePoint point(*edited.character);
        for (int i = edited.below(4); i >= 0; --i) {
            edited.editSomething();
            const RestorePoint inner(*edited.character);
            const QString outside = savedText(*edited.character);
            edited.editSomething();
            inner.restore();
            ASSERT_EQ(newLines(savedText(*edited.character), outside), u"") << "within step " << step;
        }
        point.restore();
        ASSERT_EQ(newLines(savedText(*edited.character), saved), u"") << "after step " << step;
        ASSERT_EQ(newLines(traces(*edited.character), before), u"") << "after step " << step;
        ASSERT_EQ(edited.character->Dirty(), isDirty);

        edited.random = random;
        edited.editSomething();
        other.editSomething();
        edited.random.discard(100);
        other.random = edited.random;
    }
}

TEST_P(EditedCharacter, IsKnownToDifferFromItsFile)
{
    EditedWorld edited;
    open(edited);
    for (int step = 0; step < 100; ++step) {
        edited.character->CalcPointCosts();
        SavedCharacter file;
        file.remember(*edited.character);
        const QString before = savedText(*edited.character);
        edited.editSomething();
        QString news = newLines(savedText(*edited.character), before);
        if (news.trimmed() == u"lastkey(%1)"_qs.arg(edited.character->LastKey))
            news.clear(); // a trait whose question was cancelled used up a key, and nothing else
        ASSERT_TRUE(news.isEmpty() || !file.isStill(*edited.character)) << "step " << step << '\n' << news.toStdString();
    }
}

INSTANTIATE_TEST_SUITE_P(Characters, EditedCharacter, testing::Values("Gorm", "Hedda", "Tobin", "Wren", "large"),
                         [](const auto &info) { return std::string(info.param); });
