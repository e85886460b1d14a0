// Makes the example characters that ship, with the data that ships. Run it again when the data changes:
//
//   KIV_PROGRAM_FOLDER=program shell_examplecharacters program/characters
//
// Its questions are answered from the list of each character. Whatever doesn't work out is said on standard error.

#include "calc/traitcalculation.h"
#include "directives/chooseitems.h"
#include "directives/selectitems.h"
#include "examplecharacters.h"
#include "files/characterfile.h"
#include "folders.h"
#include "itemtypes.h"
#include "program.h"
#include "protection.h"
#include "richtext.h"
#include "tagtext.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <cstdio>

namespace {

bool isWhole = true;

void complain(const QString &text)
{
    std::fputs(qPrintable(text + u'\n'), stderr);
    isWhole = false;
}

/// Gives the prepared answers, and says so when one doesn't fit.
struct PreparedAnswers : TraitPrompts
{
    QStringList answers;

    QString next(const QString &question)
    {
        if (answers.isEmpty())
            complain(u"no answer to: "_qs + question);
        return answers.isEmpty() ? QString() : answers.takeFirst();
    }
    void report(Severity severity, const QString &text, const QString &) override
    {
        if (severity != Severity::Information)
            complain(text);
    }
    Answer confirm(const QString &text, const QString &) override { return next(text) == u"yes" ? Answer::Yes : Answer::No; }
    std::optional<QString> askText(const QString &text, const QString &, const QString &) override { return next(text); }
    std::optional<QList<int>> choose(const ChoiceList &question) override
    {
        const qsizetype entry = question.entries.indexOf(next(question.text));
        if (entry < 0)
            complain(u"choose from: "_qs + question.entries.join(u" | "_qs));
        return QList<int>{int(entry)};
    }
    bool chooseItems(ChooseItems &question) override
    {
        const QStringList chosen = next(question.text).split(u", "_qs);
        for (int row = 0; row < question.rows().size(); ++row)
            question.setTicked(row, chosen.contains(question.rows()[row].text.section(u", "_qs, 0, 0)));
        if (!question.canAccept()) {
            complain(u"doesn't fit: "_qs + question.text + u" Choose from:"_qs);
            for (const ChooseItems::Row &row : question.rows())
                complain(u"  "_qs + row.text);
        }
        return question.canAccept();
    }
    /// "6Axe 2, 6Gambling" picks these candidates and steps the first one up twice.
    bool selectItems(SelectItems &question) override
    {
        for (const QString &pick : next(question.description).split(u", "_qs)) {
            const qsizetype blank = pick.lastIndexOf(u' ');
            const int steps = QStringView(pick).sliced(blank + 1).toInt();
            question.add({steps ? pick.first(blank) : pick});
            if (steps && !question.picks().isEmpty())
                question.step({question.picks().constLast().key}, steps);
        }
        if (!question.canAccept()) {
            complain(u"doesn't fit (%1 for %2): %3; choose from:"_qs.arg(question.count())
                         .arg(question.totalCost().toText(), question.description));
            for (const clsItem &candidate : question.candidates)
                complain(u"  "_qs + QString::number(candidate.ItemType()) + candidate.FullName());
        }
        return question.canAccept();
    }
};

QString richText(const QStringList &paragraphs)
{
    if (paragraphs.isEmpty())
        return {};
    QString text = u"{\\rtf1\\ansi\\deff0{\\fonttbl{\\f0 Arial;}}{\\colortbl ;\\red0\\green0\\blue0;}\\f0\\fs20 "_qs;
    for (const QString &paragraph : paragraphs)
        text += rtfEscaped(paragraph) + u"\\par "_qs;
    return text + u'}';
}

clsItem *findTrait(const KIVCharacter &character, const Trait &trait)
{
    const QString text = QString::fromUtf8(trait.name);
    const auto [prefix, name] = ParseItemReference(SplitAtEquals(text).key);
    return character.findItem(name, TypeIndexFromPrefix(prefix));
}

void addTrait(KIVCharacter &character, const Trait &trait)
{
    const QString text = QString::fromUtf8(trait.name);
    const auto [wanted, value] = SplitAtEquals(text);
    const auto [prefix, name] = ParseItemReference(wanted);
    const int type = TypeIndexFromPrefix(prefix);
    clsItem *item = findTrait(character, trait);
    if (!item) {
        const clsItem *holder = character.findItem(QString::fromUtf8(trait.inside), ItemTypes::Equipment);
        const int key = character.AddItemFromSystem(QString::number(type) + name.toString(),
                                                    {.parentKey = holder ? collectionKey(holder->IDKey()) : QString(),
                                                     .noAutoAddNeeds = true});
        item = character.itemByKey(key);
    }
    if (!item)
        return complain(u"%1: %2 can't be added"_qs.arg(character.Name, wanted));
    for (const QString &modifier : QString::fromUtf8(trait.modifiers).split(u", "_qs, Qt::SkipEmptyParts)) {
        if (!character.AddModFromSystem(QString(modifier).remove(u':'), *item))
            complain(u"%1: no modifier %2"_qs.arg(character.Name, modifier));
    }
    character.calculate(*item);
    if (!value.isEmpty() && TraitCalculation(character, *item).SetScoreTo(value.toDouble()) != 0)
        complain(u"%1: %2 can't be %3"_qs.arg(character.Name, wanted, value));
    character.TrickleRecalcItems();
}

/// Puts on the armour of the current load, and takes the shield.
void wearWhatIsCarried(KIVCharacter &character)
{
    QList<clsItem *> worn;
    for (clsItem &item : character.Items) {
        const bool isGear = item.ItemType() == ItemTypes::Equipment; // thick skin is always worn
        if (isGear && !IsInList(character.CurrentLoadout, item.TagItem(u"load")))
            continue;
        if (isArmor(item))
            worn += &item;
    }
    wearArmor(character, *character.Body, worn);
    for (clsItem *item : std::as_const(worn)) {
        if (item->TagItem(u"cat") == u"Shields")
            item->setTagItem(u"shieldarc", u"Left Arm"_qs);
    }
    const ShieldSides sides = shieldSides(character);
    std::ranges::copy(sides.defense, character.ShieldFacingDB.begin());
    character.ShieldFacingHexMask = sides.mask;
}

void fill(KIVCharacter &character, const Example &example)
{
    character.Name = QString::fromUtf8(example.name);
    character.Player = QString::fromUtf8(example.player);
    character.DateCreated = u"March 1, 2024"_qs; // the same file every time
    for (const Trait &trait : example.traits)
        addTrait(character, trait);
    for (const Trait &trait : example.traits) {
        if (clsItem *item = *trait.loads ? findTrait(character, trait) : nullptr)
            item->setTagItem(u"load", QString::fromUtf8(trait.loads));
    }
    character.Height = QString::fromUtf8(example.height);
    character.Weight = QString::fromUtf8(example.weight);
    character.Age = QString::fromUtf8(example.age);
    character.Appearance = QString::fromUtf8(example.appearance);
    character.Description = richText(example.description);
    character.Notes = richText(example.notes);
    character.CurrentLoadout = QString::fromUtf8(example.load);
    wearWhatIsCarried(character);
    if (const clsItem *skill = character.findItem(QString::fromUtf8(example.parriesWith), ItemTypes::Skill))
        character.ParryIDKey = skill->IDKey();

    character.Campaign.Log.clear();
    for (const LogEntry &entry : example.log) {
        clsLogEntry logged;
        logged.EntryDate = QString::fromUtf8(entry.date);
        logged.CampaignDate = QString::fromUtf8(entry.campaignDate);
        logged.CharPoints = Money::fromDouble(entry.points);
        logged.Caption = QString::fromUtf8(entry.caption);
        logged.Notes = richText({QString::fromUtf8(entry.notes)});
        character.Campaign.Log += logged;
    }
    character.Campaign.Calculate();
    character.RecalculateAll();
    character.CalcPointCosts();
}

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QTemporaryDir user;
    folders() = Folders::under({}, user.filePath(u"settings"_qs), user.filePath(u"documents"_qs));

    PreparedAnswers prompts;
    Program program(StartArguments::read({u"/export="_qs}), prompts);
    if (argc != 2 || !program.loadDataSet(program.chosenDataSet())) {
        std::fputs("usage: KIV_PROGRAM_FOLDER=program shell_examplecharacters FOLDER\n", stderr);
        return 2;
    }
    for (const Example &example : exampleCharacters) {
        program.loader.CreateNewCharacter();
        KIVCharacter &character = *program.characters.current();
        prompts.answers = example.answers;
        fill(character, example);
        if (!prompts.answers.isEmpty())
            complain(character.Name + u": nobody asked for "_qs + prompts.answers.join(u" | "_qs));
        std::printf("%-18s %4s points, %s unspent, %s against the limit, load %s (%d), %s marks left\n",
                    qPrintable(character.Name), qPrintable(character.TotalCost.toText()),
                    qPrintable(character.UnspentPoints.toText()), qPrintable(character.AgainstDisadLimit.toText()),
                    qPrintable(character.CurrentLoad.toText()), character.EncumbranceLevel,
                    qPrintable(character.findItem(u"Remaining Funds")->TagItem(u"score")));
        const QString path = QString::fromLocal8Bit(argv[1]) + u'/' + QString::fromUtf8(example.file) + u".kiv4"_qs;
        if (!FileWrite(character, path))
            complain(path + u" can't be written"_qs);
    }
    return isWhole ? 0 : 1;
}
