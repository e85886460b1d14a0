#include "character.h"
#include "characterfacade.h"
#include "config.h"
#include "files/characterfile.h"
#include "kivsystem.h"
#include "scripthost.h"
#include "traitlines.h"
#include "traitprompts.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct CharacterFacade : testing::Test
{
    CharacterFacade()
    {
        AddItemFromDataFile(library, 1, u"ST, 10/-10, basevalue(10), symbol(ST), step(1), up(10), down(-10)", {}, 3);
        AddItemFromDataFile(library, 2, u"Luck, 15/30", {}, 3);
        character.InitStartupValues();
        character.Name = u"Bob"_qs;
        clsLogEntry entry;
        entry.EntryDate = u"31 March 2024"_qs;
        character.Campaign.Log = {entry};
        luck = character.CreateNewItem(2, u",name(Luck),cost(15/30),gives(+1 to ST:ST)"_qs, {}, {});
        character.CreateNewMod(u",name(Once),cost(-20%)"_qs, {}, *character.itemByKey(luck));
        host.addObject(u"Char"_qs, characterObject(character));
        host.addObject(u"Chars"_qs, charactersObject({&character}));
    }
    std::string evaluate(const char *expression)
    {
        host.clearError();
        const auto value = host.evaluate(QString::fromLatin1(expression));
        return (value ? value->toText() : u"error %1"_qs.arg(host.error().number)).toStdString();
    }
    bool run(const char *code) { return host.addCode(QString::fromLatin1(code)); }

    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    KIVCharacter character{{&library, &config, &prompts}};
    ScriptHost host{prompts};
    int luck = 0;
};

struct Expression
{
    const char *text;
    const char *expected;
};

} // namespace

TEST_F(CharacterFacade, AnswersAsSheetsExpect)
{
    const Expression expressions[] = {
        {"Char.Name & Char.TagItem(\"NAME\") & Char.FullName", "BobBobBob"},
        {"Char.Items.Count", "2"},
        {"Char.Items(1).FullName & Char.ItemsByType(\"k1\").Item(1).Name", "LuckST"},
        {"Char.Items(\"k2\").TagItem(\"cost\")", "15/30"},
        {"Char.Items(\"k2\").Mods(1).Caption(True)", "Once, -20%"},
        {"Char.Items(\"k999\").Name & Char.Items.Error", "Luck5"},
        {"Char.Items(1) Is Char.Items(\"k2\")", "True"},
        {"Char.Items(1).Owner Is Char", "True"},
        {"Chars(1) Is Char And Chars(1).Items(1) Is Char.Items(1)", "True"},
        {"Char.Bonuses(1).Owner.Name & Char.Bonuses.Count", "Luck1"},
        {"Char.ItemPositionByNameAndExt(\"luck\")", "1"},
        {"Char.ListItemPosByNameAndExt(1, \"ST\", 1)", "2"},
        {"UBound(Char.ReturnItemIndexes(2)) & Char.ReturnItemCollectionKeys(2)(1)", "1k2"},
        {"Char.Body(\"nowhere\").Name = Char.Body(1).Name", "True"},
        {"Left(Char.Body(\"nowhere\").Name, 0) & Char.Body.Error", "5"},
        {"Char.PD(6)", "0"},
        {"TypeName(Char.Items(1).Points)", "Currency"},
        {"TypeName(Char.ItemsByType) & TypeName(Char.ItemsByType(1))", "CollectionclsSortedItemCollection"},
        {"Char.Campaign.BasePoints + 1", "151"},
        {"Char.Campaign.Log(1).SortDate", "20240331"},
        {"Char.Bonuses(9).Value", "error 9"},
        {"Char.Items(1).SetBonusAffectsFlag(\"reach\") & Char.Items(1).GetBonusAffectsFlag(\"reach\")", "1"},
        {"Char.Items(1).ClearBonusAffectsFlag(\"reach\") & Char.Items(1).GetBonusAffectsFlag(\"reach\")", "0"},
        {"Char.Nonsense", "error 438"},
        {"Char.Items(2).CalcTagItemScore(1, \"9E+30\", 1, 0, \"\")", "error 6"},
        {"Char.FileName", ""},
    };
    for (const Expression &expression : expressions)
        EXPECT_EQ(evaluate(expression.text), expression.expected) << expression.text;
}

TEST_F(CharacterFacade, TakesChangesAndResultsByReference)
{
    EXPECT_TRUE(run("Set list = Char.Items\nSet missing = list(\"k999\")\nfault = list.Error\n"
                    "found = Char.GetObjectFromIDKey(2, thing)\nChar.Items(1).TagItem(\"mark\") = 7\n"
                    "For Each trait In list\nnames = names & trait.Name & \";\"\nNext\n"
                    "keys = \"k2,k1\"\nChar.KeyListSortByTag keys, \"name\", True"))
        << qPrintable(host.error().description);
    EXPECT_EQ(evaluate("fault & thing.Name & Char.Items(1).TagItem(\"Mark\") & names & keys"), "5Luck7Luck;ST;k1,k2");
}

TEST_F(CharacterFacade, KeepsTheOrderOfEachList)
{
    for (const char *direction : {"+", "-"}) {
        ASSERT_TRUE(
            run(QByteArray("Char.Items.OrderBy \"name").append(direction).append("$\" : Char.Items.OrderItems").constData()));
        EXPECT_EQ(evaluate("Char.Items.OrderedItem(1).Name & Char.Items.OrderedItem(2).Name"),
                  *direction == '+' ? "LuckST" : "STLuck");
    }
}

TEST_F(CharacterFacade, OutlivesWhatItShows)
{
    ASSERT_TRUE(run("Set trait = Char.Items(\"k2\")\nSet bonus = Char.Bonuses(1)\nChar.RemoveItem \"k2\""));
    EXPECT_EQ(evaluate("trait.Name"), "error 424");
    EXPECT_EQ(evaluate("bonus.Owner Is Nothing"), "True");
}

TEST_F(CharacterFacade, OutlivesTablesThatAreMadeAnew)
{
    ASSERT_TRUE(run("Set body = Char.Body\nSet head = body(1)\nSet row = Char.BasicDamageList\nbefore = body.Count\n"
                    "Char.InitBodyParts\nChar.InitBasicDamageList\nChar.Body.Remove 1\nhead.DB = 3"));
    EXPECT_EQ(evaluate("body.Count = before And head.Owner Is body And Char.Body.Count = before - 1"), "True");
    ASSERT_TRUE(run("Set gone = Char.Body(1)\nChar.Body.Clear\ngone.DR = 3"));
    EXPECT_EQ(evaluate("gone.DR & (gone.Owner Is Nothing)"), "3True");
}

TEST_F(CharacterFacade, ForgivesWhatEachListForgives)
{
    EXPECT_EQ(evaluate("Char.Items(99).Name & Char.Items.Error"), "Luck5");
    EXPECT_EQ(evaluate("(Char.Body(99) Is Nothing) & Char.Body.Error"), "True0");
    EXPECT_EQ(evaluate("Char.Items(1).Mods(\"k99\").Name & Char.Items(1).Mods.Error"), "Once5");
    EXPECT_EQ(evaluate("Char.Items(1).Mods.Remove(\"k99\")"), "error 5");
    EXPECT_EQ(evaluate("UBound(Char.ReturnItemIndexes(10))"), "error 9");
}

TEST_F(CharacterFacade, KeepsWhatWasTakenAwayReadable)
{
    ASSERT_TRUE(run("Set bonus = Char.Bonuses(1)\nChar.RemoveItem \"k2\""));
    EXPECT_EQ(evaluate("bonus.Owner Is Nothing"), "True");
    EXPECT_EQ(evaluate("bonus.ItemsIAffect.Count"), "0");
    EXPECT_FALSE(run("Char.CreateBonusAffectsLinks bonus"));

    ASSERT_TRUE(run("Set trait = Char.Items(1)\nChar.Clear"));
    EXPECT_EQ(evaluate("trait.Name"), "error 424");
}

TEST_F(CharacterFacade, ClearsATraitInItsPlace)
{
    ASSERT_TRUE(run("Set trait = Char.Items(\"k2\")\ntrait.Clear"));
    EXPECT_EQ(evaluate("trait.Name & trait.Mods.Count & Char.Bonuses.Count & Char.Items.Count"), "002");
    EXPECT_EQ(evaluate("Char.ItemPositionByNameAndExt(\"ST\")"), "2");
    ASSERT_TRUE(run("Char.RemoveItem \"k2\""));
    EXPECT_EQ(evaluate("Char.Items.Count"), "1");
}

TEST_F(CharacterFacade, ClearsAModifierInItsPlace)
{
    clsMod &once = *character.itemByKey(luck)->Mods.at(0);
    character.CreateNewMod(u",name(Sub),gives(+2 to ST:ST),taboo(Bad Luck)"_qs, {}, once);
    character.RecalculateAll();
    EXPECT_EQ(evaluate("Char.Items(2).Score & Char.Bonuses.Count & Char.Taboos.Count"), "1321");

    ASSERT_TRUE(run("Set Once = Char.Items(1).Mods(1)\nOnce.Clear"));
    EXPECT_EQ(evaluate("Once.Name & Once.TagList & Once.Mods.Count & (Once.Owner Is Char.Items(1))"), "0True");
    character.RecalculateAll();
    EXPECT_EQ(evaluate("Char.Items(2).Score & Char.Bonuses.Count & Char.Taboos.Count"), "1110");

    const QTemporaryDir folder;
    KIVCharacter loaded{{&library, &config, &prompts}};
    ASSERT_TRUE(FileWrite(character, folder.filePath(u"bob.kiv4"_qs), true));
    ASSERT_EQ(FileRead(loaded, folder.filePath(u"bob.kiv4"_qs)), ReadResult::Done);
    EXPECT_FALSE(loaded.isIncomplete);
}

TEST_F(CharacterFacade, RefusesWhatWouldSwallowOtherTags)
{
    for (const char *statement :
         {"trait.SkillType = \"x(\"", "trait.ParentKey = \"x(\"", "trait.ChildKeyList = \"(x\"",
          "trait.AppendToTagList \"a(b(c)\"", "trait.NewTagList \"a(b(c)\"", "trait.TagList = \"a(b(c)\"",
          "trait.TagItem(\"a,b(c\") = \"x\"", "trait.TagItem(\"a\") = \"x)\"", "modifier.TagList = \",a(b(c)\"",
          "modifier.NewTagList \"a(b(c)\"", "modifier.TagItem(\"a)\") = \"x\""}) {
        const char *tags = "Char.Items(1).TagList & Char.Items(1).Mods(1).TagList";
        const std::string before = evaluate(tags);
        EXPECT_TRUE(run("Set trait = Char.Items(1)\nSet modifier = trait.Mods(1)") && run(statement)) << statement;
        EXPECT_EQ(evaluate(tags), before) << statement;
    }
}

TEST_F(CharacterFacade, KeepsSheetsAwayFromFiles)
{
    EXPECT_EQ(evaluate("Char.FileWrite(\"/etc/passwd\")"), "error 70");
    EXPECT_FALSE(run("Char.FileName = \"/tmp/x\""));
    EXPECT_EQ(host.error().number, 438);
}

TEST_F(CharacterFacade, HasEveryMemberThatSheetsUse)
{
    const std::pair<const char *, const char *> members[] = {
        {"Char",
         "Items ItemsByType Bonuses Conditionals Taboos Cats Groups BasicDamageList DamageBreaks SkillTypes Campaign "
         "Body CachedTokens Flags Name Player Race BodyType Portrait Description Notes Height Weight Age Appearance "
         "DateCreated FileName FlexFile AltFlexFilesCount QuickView QuickViewPath CurrentLoadout CurrentLoad "
         "EncumbranceLevel TotalCost TotalPoints UnspentPoints TotalWeight AgainstDisadLimit DollarCost BaseSW BaseTH "
         "BaseSwDice BaseSwAdds BaseTHDice BaseTHAdds ParryIDKey ParryUsing ParryScore BlockIDKey BlockUsing "
         "BlockScore OtherPD OtherDB OtherDR ShieldFacingHexMask TL InPlay Dirty LastKey RuleOf GlobalRuleOf "
         "AllowHalfPointSpells ModMultPercents UseDiceAddsConversion AllowNonIQOptSpecs CharTagList DataSet "
         "DataFilesCount CurPreviewPage"},
        {"Char.Items(1)",
         "Mods Affects AffectsBonuses AffectsConditionals AffectedByBonuses AffectedByConditionals "
         "AffectedByChar IDKey Name NameExt FullName FullNameExpanded FullNameTL FullNameTLExpanded "
         "ExpandedModCaptions LCaseName LCaseNameExt TagList TagListNoFill TagListForSaving Flag ParentKey "
         "ChildKeyList ItemType BasePoints Points BaseLevel Level RType SkillType Score MultPoints DefPoints "
         "DefaultPoints BonusPoints SysPoints SystemBonusPoints ExtraPoints AppPoints ApplicablePoints "
         "PreModsPoints LevelName LevelCaption DamageModesCount Owner NeedsCheck TabooFailed "
         "BonusListItemsCount ConditionalListItemsCount Maneuver"},
        {"Char.Items(1).Mods(1)",
         "Mods Flag IDKey LevelName LevelCaption Name NameExt Group TagList FullName "
         "FullNameExpanded SysCollectionKey Owner Caption CaptionExpanded ValueType"},
        {"Char.Bonuses(1)",
         "ItemsIAffect ItemsAffectingMe IDKey Owner FullBonusText Bonus BonusType Value StringValueText "
         "StringValue TargetPrefix TargetType TargetName TargetExt TargetTag Affects Upto Notes ListAs"},
        {"Char.Body(1)", "Owner Name DB DR HP Group BaseDB BaseDR BaseHP Display PosX PosY Freeze Expanded Cat"},
        {"Char.Campaign", "Log BasePoints DisadLimit QuirkLimit LoggedPoints OtherPoints TotalPoints Name BaseTL"},
    };
    for (const auto &[object, names] : members) {
        for (const QString &name : QString::fromLatin1(names).split(u' ')) {
            const QByteArray expression = "TypeName(" + QByteArray(object) + '.' + name.toLatin1() + ')';
            EXPECT_FALSE(QByteArray(evaluate(expression.constData()).c_str()).startsWith("error")) << expression.constData();
        }
    }
}
