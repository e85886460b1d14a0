#include "directives/chooseitems.h"
#include "directives/selectitems.h"
#include "files/characterfile.h"
#include "folders.h"
#include "program.h"
#include "restorepoint.h"
#include "traitediting.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

/// Answers as somebody would who wants to get on, and cancels one of the questions.
struct ImpatientUser : TraitPrompts
{
    int cancelAt = 0;
    int asked = 0;
    QString cancelled;

    bool goesOn(const QString &question)
    {
        if (asked++ != cancelAt)
            return true;
        cancelled = question;
        return false;
    }
    std::optional<QString> askText(const QString &text, const QString &, const QString &) override
    {
        return goesOn(text) ? std::optional(u"Something"_qs) : std::nullopt;
    }
    std::optional<QList<int>> choose(const ChoiceList &question) override
    {
        return goesOn(question.text) ? std::optional(QList<int>{0}) : std::nullopt;
    }
    Answer confirm(const QString &text, const QString &) override { return goesOn(text) ? Answer::Yes : Answer::Cancel; }
    bool chooseItems(ChooseItems &question) override
    {
        if (!goesOn(question.text))
            return false;
        for (int row = 0; row < question.rows().size() && !question.canAccept(); ++row)
            question.setTicked(row, true);
        return true;
    }
    bool selectItems(SelectItems &question) override
    {
        const bool stays = goesOn(question.description);
        for (int i = 0; i < question.candidates.count() && !(question.count() > 0 && question.canAccept()); ++i) {
            question.add({question.candidates.keyAt(i)});
            if (question.count() > 0)
                question.step({question.picks().constLast().key}, 1);
        }
        return stays; // even after some picks
    }
    bool editModifiers(clsItem &item) override { return goesOn(u"modifiers of "_qs + item.FullName()); }
    bool editItems(const QList<clsItem *> &items) override
    {
        items.first()->setTagItem(u"usernotes"_qs, u"typed"_qs);
        return goesOn(u"editor"_qs);
    }
    bool buildCombination(Combination &) override { return goesOn(u"combination"_qs); }
};

} // namespace

// With the data and a character that ship: whatever question is cancelled, the trait joins the character or nothing of it
// does.
TEST(AddingATrait, LeavesNothingHalfDoneWhenAQuestionIsCancelled)
{
    const QTemporaryDir home;
    folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), home.filePath(u"settings"_qs), home.filePath(u"documents"_qs));
    ImpatientUser user;
    user.cancelAt = -1;
    Program program(StartArguments::read({}), user);
    ASSERT_TRUE(program.loadDataSet(program.chosenDataSet()));
    ASSERT_TRUE(program.loader.load(folders().app + u"characters/Gorm Slatehand, sellsword.kiv4"_qs));
    KIVCharacter &character = *program.characters.current();
    const QByteArray before = characterFileBytes(character);
    const RestorePoint start(character);
    QString raised;
    character.AddItemFromSystem(u"2Spellgift"_qs);
    addTraits(program, character, {u"7Call Back"_qs}, &raised);
    EXPECT_EQ(raised, u"Also raised: Spellgift 3 (+16 points)") << "in a tab where nobody looks now";
    start.restore();
    int takenBack = 0;
    for (const clsSystemItem *item : program.library->Items) {
        user.asked = 1;
        for (user.cancelAt = 0; user.asked > user.cancelAt; ++user.cancelAt) {
            user.asked = 0;
            const int lastKey = character.LastKey;
            addTraits(program, character, {item->collectionKey()});
            if (character.LastKey == lastKey && user.asked > user.cancelAt) {
                ++takenBack;
                EXPECT_EQ(characterFileBytes(character), before)
                    << item->FullName().toStdString() << " after " << user.cancelled.toStdString();
            }
            start.restore();
        }
    }
    EXPECT_GT(takenBack, 10);
    folders() = Folders::under();
}
