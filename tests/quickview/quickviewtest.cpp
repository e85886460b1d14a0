#include "quickview.h"
#include "files/characterfile.h"
#include "quickviewworld.h"
#include "textfile.h"

#include <QCoreApplication>
#include <QSignalSpy>
#include <QTest>

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using enum ItemTypes::Type;

struct QuickViewTest : testing::Test, QuickViewWorld
{
    void useSheet(const QString &main, const QString &rest = {})
    {
        writeSheet(u"'VBScript\r\n%1\r\nSub Main\r\n%2\r\nEnd Sub\r\n"_qs.arg(rest, main).toUtf8());
    }
    void writeSheet(const QByteArray &text)
    {
        ASSERT_TRUE(writeFile(user.filePath(u"quick.qcs"_qs), text));
        character().QuickViewPath = user.path() + u'/';
        character().QuickView = u"quick.qcs"_qs;
        view.redraw();
    }
    QString text() const
    {
        QString text;
        const PageDocument page = view.shownPage();
        for (const auto &shown : page.pages) {
            for (const PageItem &item : shown->items) {
                if (const auto *line = std::get_if<PlacedLine>(&item))
                    text += line->line.text() + u'\n';
            }
        }
        return text;
    }

    QuickView view{*program};
};

TEST_F(QuickViewTest, ShowsASheetOfTheUser)
{
    useSheet(u"PrintAtLeft Char.Name & InQuickView, 1 : Printer.NewPage : PrintAtLeft \"two\" & PageNumber, 1\r\n"
             "PageNumber = PageNumber + 1"_qs,
             u"Dim PageNumber"_qs);
    EXPECT_EQ(view.problem(), u"");
    EXPECT_TRUE(view.UsingSheet());
    EXPECT_EQ(view.PreviewPageCount(), 2);
    EXPECT_EQ(text(), character().Name + u"True\n"_qs);
    view.SetPreviewPage(5);
    EXPECT_EQ(character().CurPreviewPage, 2) << "the last there is";
    EXPECT_EQ(text(), u"two\n");

    character().QuickView = u"gone.qcs"_qs;
    view.redraw();
    EXPECT_FALSE(view.UsingSheet());
    EXPECT_EQ(view.problem(), u"");
    EXPECT_EQ(view.PreviewPageCount(), 3);
}

TEST_F(QuickViewTest, TakesOnlyFieldsThatCanBeEdited)
{
    useSheet(uR"(
        Field.Right = 1440 : Field.Bottom = 720 : Field.Page = 1 : Field.FieldType = 1
        Field.Tag = "name" : Set Field.Trait = Char : Field.AddCopyTo Fields
        Field.Tag = "eyes" : Field.AddCopyTo Fields
        Field.Tag = "*skill" : Field.FieldType = 0 : Field.AddCopyTo Fields
        Field.Tag = "score" : Set Field.Trait = Char.Items(1) : Field.AddCopyTo Fields
        Field.Clear : Field.Tag = "ads" : Field.FieldType = 2 : Field.AddCopyTo Fields
        Field.FieldType = 1 : Field.AddCopyTo Fields
        Fields.Add "nonsense"
        Fields.Add Preview)"_qs);
    EXPECT_EQ(view.problem(), u"");
    ASSERT_EQ(view.fields().size(), 3);
    EXPECT_EQ(view.FieldFromXYPage({1440, 720}), 0);
    EXPECT_EQ(view.fields()[1].trait(), character().Items.at(0));
}

TEST_F(QuickViewTest, KeepsThePageWhenTheSheetFails)
{
    useSheet(
        u"PrintAtLeft \"good\", 1 : Printer.NewPage : PrintAtLeft \"second\", 1 : Field.FieldType = 2 : Field.AddCopyTo Fields"_qs);
    EXPECT_EQ(view.fields().size(), 1);
    useSheet(u"PrintAtLeft \"half\", 1 : Nonsense = Missing.Thing"_qs, u"Option Explicit"_qs);
    EXPECT_THAT(view.problem().toStdString(), HasSubstr("quick.qcs: Error"));
    EXPECT_EQ(text(), u"good\n");
    EXPECT_TRUE(view.fields().isEmpty());
    view.SetPreviewPage(2);
    EXPECT_EQ(text(), u"second\n") << "its pages still turn";

    program->loader.CreateNewCharacter();
    useSheet(u"Nonsense = Missing.Thing"_qs);
    EXPECT_TRUE(view.shownPage().pages.empty()) << "nothing of another character";
    EXPECT_NE(view.problem(), u"");
    useSheet(u""_qs);
    EXPECT_EQ(view.problem(), u"");
    EXPECT_EQ(view.shownPage().pages.size(), 1u);
}

TEST_F(QuickViewTest, TurnsBuiltInPagesUnderTheProblemOfASheet)
{
    view.redraw();
    const QString first = text();
    useSheet(u"x = 1/0"_qs);
    EXPECT_EQ(text(), first);
    const QString problem = view.problem();
    EXPECT_NE(problem, u"");
    view.SetPreviewPage(2);
    EXPECT_EQ(view.currentPage(), 2);
    EXPECT_NE(text(), first);
    EXPECT_EQ(view.problem(), problem);
    EXPECT_TRUE(view.fields().isEmpty());
}

TEST_F(QuickViewTest, NamesWhatASheetLacks)
{
    writeSheet("Encoding=UTF-8\n'VBScript\nSub Man\nEnd Sub\n");
    EXPECT_EQ(view.problem(), u"quick.qcs: The sheet has no procedure Main.");
    writeSheet("Encoding=UTF-8\n'VBScript\nSub Main\nPrintAtLeft Char.Nam, 1\nEnd Sub\n");
    EXPECT_THAT(view.problem().toStdString(), HasSubstr("in line 4"));
}

TEST_F(QuickViewTest, TakesTheOptionsOfAChangedSheet)
{
    const auto write = [this](const QString &options) {
        useSheet(u"PrintAtLeft Options.Value(\"title\") & Options.OptionCount, 1"_qs,
                 u"Sub CharacterSheetOptions\r\n"_qs + options + u"\r\nEnd Sub"_qs);
    };
    write(u"Options.AddOption \"Title\", 7, \"\", \"Old\""_qs);
    EXPECT_EQ(text(), u"Old1\n");
    QTest::qWait(20); // the file's time has to differ, and some systems count it in steps of 10 ms
    write(u"Options.AddOption \"Title\", 7, \"\", \"New\" : Options.AddOption \"Size\", 7"_qs);
    EXPECT_EQ(text(), u"New2\n");
}

TEST_F(QuickViewTest, LeavesOtherCharactersAsTheyAre)
{
    KIVCharacter &other = character();
    add(Skill, u"name(Juggling),type(DX/A),basepoints(1)"_qs);
    other.Notes = u"mine"_qs;
    const QByteArray before = characterFileBytes(other);
    program->loader.CreateNewCharacter();
    ASSERT_NE(&character(), &other);
    useSheet(uR"(
        For Each c In Chars
            If Not c Is Char Then
                PrintAtLeft c.Notes, 1
                c.Notes = "yours"
                Do While c.Items.Count > 0 : c.RemoveItem "k" & c.Items(1).IDKey : Loop
            End If
        Next)"_qs,
             uR"(
        Class Late : Private Sub Class_Terminate : Chars(1).Name = "Late" : End Sub : End Class
        Set l = New Late)"_qs);
    EXPECT_EQ(view.problem(), u"");
    EXPECT_EQ(text(), u"mine\n");
    EXPECT_EQ(characterFileBytes(other), before);
}

/// Its own changes are no reason to draw again; those of others are.
TEST_F(QuickViewTest, DrawsOnceThoughTheSheetChangesTheCharacter)
{
    QObject::connect(&program->refresh, &Refresh::due, &view, [this](const Refresh::Due &due) {
        if (due.page)
            view.redraw();
    });
    useSheet(u"Char.Notes = Char.Notes & \"x\" : Char.Items(1).TagItem(\"notes\") = Char.Notes : Char.Items(1).Increment"_qs);
    const QSignalSpy drawn(&view, &QuickView::redrawn);
    for (int i = 0; i < 5; ++i)
        QCoreApplication::processEvents();
    EXPECT_LE(drawn.count(), 1);
    const qsizetype before = character().Notes.size();
    character().setTagItem(u"player"_qs, u"Anna"_qs);
    for (int i = 0; i < 5; ++i)
        QCoreApplication::processEvents();
    EXPECT_EQ(character().Notes.size(), before + 1);
}

TEST_F(QuickViewTest, FindsTheFieldAgainThatIsBeingEdited)
{
    clsItem &skill = add(Skill, u"name(Juggling),type(DX/A),basepoints(1)"_qs);
    view.redraw();
    view.setActiveField(int(view.fields().size()) - 1);
    ASSERT_EQ(view.activeField()->trait(), &skill);
    add(Skill, u"name(Acting),type(DX/A),basepoints(1)"_qs);
    view.redraw();
    EXPECT_EQ(view.activeField()->trait(), &skill);
    character().RemoveItem(skill);
    view.redraw();
    EXPECT_EQ(view.activeField(), nullptr);
}

} // namespace
