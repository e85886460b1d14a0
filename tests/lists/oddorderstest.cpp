#include "charactervalues.h"
#include "directives/chooseitems.h"
#include "directives/selectitems.h"
#include "files/characterfile.h"
#include "loadouts.h"
#include "newlines.h"
#include "ownfolders.h"
#include "program.h"
#include "protection.h"
#include "restorepoint.h"
#include "textfile.h"
#include "traitediting.h"
#include "traitmenu.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include <random>

namespace {

using enum ItemTypes::Type;

struct CapriciousUser : TraitPrompts
{
    std::mt19937 random;

    int below(qsizetype count) { return int(random() % unsigned(count)); }
    bool agrees() { return below(4) != 0; }

    std::optional<QString> askText(const QString &, const QString &, const QString &) override
    {
        return agrees() ? std::optional(u"Thing %1"_qs.arg(below(4))) : std::nullopt;
    }
    std::optional<QList<int>> choose(const ChoiceList &question) override
    {
        return agrees() && !question.entries.isEmpty() ? std::optional(QList<int>{below(question.entries.size())}) : std::nullopt;
    }
    Answer confirm(const QString &, const QString &) override { return agrees() ? Answer::Yes : Answer::No; }
    bool remind(Reminder &) override { return true; }
    bool chooseItems(ChooseItems &question) override
    {
        for (int row = 0; row < question.rows().size() && !question.canAccept(); ++row)
            question.setTicked(row, true);
        return question.canAccept();
    }
    bool selectItems(SelectItems &question) override
    {
        for (int tries = question.candidates.count(); tries > 0 && !question.canAccept(); --tries) {
            question.add({question.candidates.keyAt(below(question.candidates.count()))});
            if (question.count() > 0)
                question.step({question.picks().constLast().key}, 1);
        }
        return question.canAccept();
    }
    bool editModifiers(clsItem &) override { return agrees(); }
};

/// A character with whom somebody does whatever comes to mind, by what stands behind lists, menus and windows.
struct OddOrders : testing::Test
{
    OddOrders()
    {
        program.loadDataSet(program.chosenDataSet());
        program.config.AutoAddNeeds = false;
    }

    int below(qsizetype count) { return user.below(count); }
    KIVCharacter &character() { return *program.characters.current(); }
    clsItem &anyTrait()
    {
        for (;;) {
            clsItem &item = *character().Items.at(below(character().Items.count()));
            if (item.ItemType() != Attribute || below(8) == 0)
                return item;
        }
    }
    QStringList someKeys(const clsItem &first)
    {
        QStringList keys{collectionKey(first.IDKey())};
        const clsSortedItemCollection &list = character().ItemsByType[first.ItemType()];
        for (int more = below(3); more > 0; --more)
            keys += list.keyAt(below(list.count()));
        return keys;
    }
    QString addOrRemove(const QString &libraryKey)
    {
        clsItem *known = character().findItem(libraryKey.sliced(1));
        if (known && known->ItemType() != Attribute) {
            removeTraits(program, character(), {collectionKey(known->IDKey())});
            return u"remove "_qs + libraryKey;
        }
        addTraits(program, character(), {libraryKey});
        return u"add "_qs + libraryKey;
    }

    void expectNoChange(const std::function<void()> &act)
    {
        const CalculatedValues before = valuesOf(character());
        act();
        EXPECT_EQ(differences(before, valuesOf(character())), u"");
    }

    /// Returns what was done.
    QString act()
    {
        clsItem &item = anyTrait();
        const QString name = item.FullName();
        const QStringList keys = someKeys(item);
        const auto does = [&](const QString &what) { return what + u' ' + name; };
        switch (below(20)) {
        case 0:
        case 1:
        case 2:
        case 3: return addOrRemove(program.library->Items.at(below(program.library->Items.count()))->collectionKey());
        case 4:
        case 5:
        case 6: {
            const auto templates = program.library->ItemsByType(Template);
            return addOrRemove(templates[below(qsizetype(templates.size()))]->collectionKey());
        }
        case 7:
            if (item.ItemType() != Attribute)
                removeTraits(program, character(), keys);
            return does(u"remove"_qs);
        case 8: stepTraits(character(), keys, below(2) ? 1 : -1); return does(u"step"_qs);
        case 9: {
            const QList<clsItem *> gear = loadableGear(character());
            if (!gear.isEmpty())
                putIntoLoad(character(), *gear[below(gear.size())], below(2) ? u"Trip"_qs : u"Camp"_qs, below(3) != 0);
            const QStringList loads = loadNames(character());
            character().CurrentLoadout = loads.isEmpty() ? QString() : loads[below(loads.size())];
            return u"carry "_qs + character().CurrentLoadout;
        }
        case 10: {
            QList<clsItem *> worn;
            for (clsItem &piece : character().Items) {
                if (isArmor(piece) && below(2))
                    worn += &piece;
            }
            wearArmor(character(), *character().Body, worn);
            return u"wear"_qs;
        }
        case 11: character().setInPlay(!character().InPlay()); return u"play"_qs;
        case 12: {
            const RestorePoint before(character());
            const QString saved = savedText(character());
            const QString acts = act() + u" and "_qs + act();
            before.restore();
            EXPECT_EQ(newLines(savedText(character()), saved), u"");
            return u"cancel "_qs + acts;
        }
        case 13: // others may take their defaults from either namesake
            if (item.ItemType() != Attribute && character().itemsNamed(name).size() == 1) {
                expectNoChange([&, basedOn = item.TagItem(u"basedon"), first = item.Name(), second = item.NameExt()] {
                    character().RenameItem(item, u"Zork"_qs, {});
                    character().RenameItem(item, first, second);
                    item.setOrDeleteTag(u"basedon", basedOn);
                });
            }
            return does(u"rename"_qs);
        case 14:
            if (item.TagItem(u"inactive").isEmpty()) {
                expectNoChange([&] {
                    character().DeActivateItem(item);
                    character().ReActivateItem(item);
                });
            }
            return does(u"deactivate"_qs);
        case 15:
            item.setTagItem(u"isparent", u"yes"_qs);
            character().MakeChild(traitsOf(character(), someKeys(anyTrait())));
            return does(u"group below"_qs);
        default: {
            const auto entries = traitMenuEntries();
            const TraitMenuEntry &entry = entries[size_t(below(qsizetype(entries.size())))];
            const TraitSelection selection{program, character(), item.ItemType(), keys};
            if (!entry.run || entry.isOn || (entry.isPossible && !entry.isPossible(selection)))
                return act();
            entry.run(selection);
            return does(entry.name.toString());
        }
        }
    }

    /// Without what counts traits, such as the need for "3 spells": the user asks for that.
    static QString savedText(const KIVCharacter &character)
    {
        static const QRegularExpression checks(u",(needscheck|taboofailed|tabootext)\\([^)]*\\)"_qs);
        return QString::fromUtf8(characterFileBytes(character)).remove(checks);
    }

    void expectSoundCharacter()
    {
        KIVCharacter &hero = character();
        const QString path = folder.filePath(u"halfway.kiv4"_qs);
        writeFile(path, characterFileBytes(hero));
        KIVCharacter loaded(hero.services());
        EXPECT_EQ(FileRead(loaded, path), ReadResult::Done);
        EXPECT_EQ(differences(valuesOf(hero), valuesOf(loaded)), u"");
        EXPECT_EQ(newLines(savedText(loaded), savedText(hero)), u"");

        KIVCharacter example(hero.services());
        example.BodyType = hero.BodyType;
        example.InitBodyParts();
        EXPECT_EQ(hero.Body->count(), example.Body->count()) << qPrintable(hero.BodyType);
        for (const clsItem &item : hero.Items) {
            const clsItem *parent = hero.Items.item(item.ParentKey);
            EXPECT_EQ(!parent, item.ParentKey.isEmpty());
            EXPECT_TRUE(!parent || parent->ChildKeyList.split(u',').contains(collectionKey(item.IDKey())));
        }
    }

    const OwnFolders folder;
    CapriciousUser user;
    Program program{StartArguments::read({}), user};
};

} // namespace

// Whatever was done before, the character is the same after saving and loading, and nothing stays of what has gone.
// Longer walks for those who change how traits come and go: WALKS=100 WALK_STEPS=80 WALK_SEED=5 test_lists
TEST_F(OddOrders, LeaveASoundCharacter)
{
    const auto number = [](const char *name, int usual) {
        return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
    };
    const int first = number("WALK_SEED", 0);
    for (int walk = first; walk < first + number("WALKS", 4) && !HasFailure(); ++walk) {
        user.random.seed(unsigned(walk));
        program.loader.CreateNewCharacter();
        KIVCharacter &hero = character();
        const int attributes = hero.Items.count();
        const int bonuses = hero.Bonuses.count();
        QStringList acts;
        for (int step = number("WALK_STEPS", 40); step > 0 && !HasFailure(); --step) {
            acts += act();
            SCOPED_TRACE(u"walk %1: %2"_qs.arg(walk).arg(acts.join(u"; ")).toStdString());
            expectSoundCharacter();
        }
        SCOPED_TRACE(u"walk %1: %2; remove all"_qs.arg(walk).arg(acts.join(u"; ")).toStdString());
        while (hero.Items.count() > hero.ItemsByType[Attribute].count()) {
            if (clsItem &item = anyTrait(); item.ItemType() != Attribute)
                hero.RemoveItem(item);
        }
        EXPECT_EQ(hero.Items.count(), attributes);
        EXPECT_EQ(hero.Bonuses.count(), bonuses);
        EXPECT_TRUE(hero.ChangeLog.empty());
        EXPECT_EQ(hero.Race + hero.BodyType + hero.Height + hero.Weight + hero.CurrentLoadout, u"HumanHumanoid");
        EXPECT_EQ(hero.TagItem(u"currentload"), u"0");
        program.characters.closeCurrent();
    }
}
