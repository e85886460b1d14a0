// Characters of 3,000 traits, with names in Latin letters, the same in Cyrillic ones, and with 1,200 skills that share
// their first word. Whatever the names are, one kind may take 1.5 times as long as another at most.

#include "character.h"
#include "datafilereader.h"
#include "desk.h"
#include "dialogprompts.h"
#include "files/characterfile.h"
#include "folders.h"
#include "fulleditor.h"
#include "mainwindow.h"
#include "quickviewwindow.h"
#include "resync.h"
#include "textfile.h"
#include "traitediting.h"
#include "traitwindows.h"
#include "windowbenchmarks.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

using enum ItemTypes::Type;
using Adding = KIVCharacter::Adding;

enum Names { Latin, Cyrillic, SharedWord };
constexpr int traitCount = 3000;
constexpr int sharingSkills = 1200;

/// "dorami", another one for each number.
QString syllables(int number)
{
    static constexpr QStringView parts[] = {u"do", u"ra", u"mi", u"fe", u"so", u"la", u"ti", u"ku", u"ne", u"ba", u"pu", u"ge"};
    QString word;
    for (int digits = number + 145; digits > 0; digits /= 12)
        word += parts[digits % 12];
    return word;
}

class Namer
{
public:
    explicit Namer(Names names) : m_names(names) { }

    QString name(int number) const
    {
        if (m_names == SharedWord && number < sharingSkills)
            return u"Craft %1-%2"_qs.arg(number / 40).arg(number % 40);
        return inLetters(syllables(number % 200) + u' ' + syllables(number));
    }
    QString description(int number) const
    {
        QStringList words;
        for (int i = 0; i < 60; ++i)
            words += syllables((number * 31 + i * i * 7) % 3000);
        return inLetters(words.join(u' '));
    }

private:
    QString inLetters(QString text) const
    {
        if (m_names == Cyrillic) {
            for (QChar &c : text)
                c = c == u' ' ? c : QChar(c.unicode() - u'a' + u'\u0430');
        }
        return text;
    }

    Names m_names;
};

/// The program, with a character of so many traits in it and a library that knows more.
class World
{
public:
    explicit World(Names names, int traits = traitCount) : m_namer(names)
    {
        installTraitWindows(desk);
        installQuickView(desk);
        frame.resize(1200, 800);
        frame.show();
        fillLibrary(traits + 1000);
        program.documents.CharacterNew();
        KIVCharacter &character = hero();
        for (int i = 0; character.Items.count() < traits; ++i)
            character.AddItemFromSystem(keyOf(i), {.noAutoAddNeeds = true});
        FileWrite(character, path(), true);
        settle();
    }

    KIVCharacter &hero() { return *program.characters.current(); }
    QString path() const { return m_folder.filePath(u"hero.kiv4"_qs); }
    QString keyOf(int number) const { return QString::number(typeOf(number)) + m_namer.name(number); }
    QString nameOf(int number) const { return m_namer.name(number); }
    static void settle()
    {
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // which otherwise wait for an event loop
        QApplication::processEvents();
        QApplication::processEvents();
    }
    /// Removes what was added since.
    void removeNewerThan(int key)
    {
        QStringList keys;
        for (const clsItem &item : hero().Items) {
            if (item.IDKey() > key)
                keys += collectionKey(item.IDKey());
        }
        removeTraits(program, hero(), keys);
        settle();
    }

    static World &of(Names names)
    {
        static std::map<Names, std::unique_ptr<World>> worlds;
        std::unique_ptr<World> &world = worlds[names];
        if (!world)
            world = std::make_unique<World>(names);
        return *world;
    }

    DialogPrompts prompts;
    Program program{StartArguments::read({}), prompts};
    MainWindow frame{program, prompts};
    Samples samples;
    Desk desk{program, prompts, frame.windows(), frame, samples};

private:
    static int typeOf(int number)
    {
        if (number < sharingSkills)
            return Skill;
        constexpr int types[] = {Skill, Spell, Equipment, Advantage, Skill, Perk, Equipment, Skill, Disadvantage, Equipment};
        return types[number % 10];
    }
    void define(int number)
    {
        const QString name = m_namer.name(number);
        const QString other = m_namer.name(number - number % 8);
        const int type = typeOf(number);
        QString tags;
        switch (type) {
        case Skill: tags = u"type(DX/A),default(DX-5, \"SK:%1\"-3),cat(Everyday)"_qs; break;
        case Spell: tags = u"type(IQ/H),needs(\"SK:%1\"),cat(Fire)"_qs; break;
        case Equipment:
            tags =
                u"basecost(100),baseweight(3),count(1),damage(sw+1),mode(Swing),reach(1),minst(10),skillused(\"SK:%1\", DX-5)"_qs;
            break;
        default:
            tags = u"cost(5/10),cat(Mental)"_qs;
            if (number % 5 == 3)
                tags += u",gives(+1 to \"SK:%1\")"_qs;
        }
        if (tags.contains(u"%1"))
            tags = tags.arg(other);
        if (number % 4 == 0)
            tags += u",initmods({Well made, +10%})"_qs;
        clsSystemItem &item = program.library->newItem(type);
        item.NewTagList(u"name(%1),%2,page(190),description(%3)"_qs.arg(name, tags, m_namer.description(number)));
        program.library->Items.add(&item);
    }
    void fillLibrary(int traits)
    {
        const QString file = u"Quarn Core Rules--Characters.qdf"_qs;
        DataFileReader(*program.library).read(ReadTextFile(QStringLiteral(PROGRAM_FOLDER "/data files/") + file), file);
        for (int i = 0; i < traits; ++i)
            define(i);
        QStringList parts;
        for (int i = traits; i < traits + 100; ++i)
            parts += u"{SK:%1, DX/A, default(DX-5, SK:%2-2)}"_qs.arg(m_namer.name(i), m_namer.name(i % 50));
        clsSystemItem &item = program.library->newItem(Template);
        item.NewTagList(u"name(Many),owns(yes),creates(%1)"_qs.arg(parts.join(u", ")));
        program.library->Items.add(&item);
        program.library->setComplete();
        program.characters.setLibrary(program.library.get());
    }

    Namer m_namer;
    QTemporaryDir m_folder;
};

World &worldOf(const benchmark::State &state) { return World::of(Names(state.range(0))); }

void open(benchmark::State &state)
{
    World &world = worldOf(state);
    for (auto _ : state) {
        KIVCharacter loaded({world.program.library.get(), &world.program.config, &world.prompts});
        FileRead(loaded, world.path());
    }
}

/// From OK until the program rests.
void acceptFullEditor(benchmark::State &state)
{
    World &world = worldOf(state);
    QList<clsItem *> skills;
    for (clsItem &skill : world.hero().ItemsByType[Skill]) {
        if (skills.size() < 1000)
            skills += &skill;
    }
    for (auto _ : state) {
        QElapsedTimer timer;
        editTraits(world.program, world.hero(), skills, [&] {
            FullEditor editor(world.desk, skills, &world.frame);
            editor.show();
            World::settle();
            timer.start();
            editor.accept();
            return true;
        });
        World::settle();
        state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
    }
}

void addTogether(benchmark::State &state)
{
    World &world = worldOf(state);
    QStringList keys;
    for (int i = traitCount; i < traitCount + state.range(1); ++i)
        keys += world.keyOf(i);
    for (auto _ : state) {
        const int keyBefore = world.hero().LastKey;
        QElapsedTimer timer;
        timer.start();
        if (addTraits(world.program, world.hero(), keys) != keys.size())
            state.SkipWithError("some were not added");
        World::settle();
        state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
        world.removeNewerThan(keyBefore);
    }
}

void addTemplate(benchmark::State &state)
{
    World &world = worldOf(state);
    for (auto _ : state) {
        const int keyBefore = world.hero().LastKey;
        QElapsedTimer timer;
        timer.start();
        addTraits(world.program, world.hero(), {u"9Many"_qs});
        World::settle();
        state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
        if (world.hero().LastKey < keyBefore + 100)
            state.SkipWithError("the template brought too little");
        world.removeNewerThan(keyBefore);
    }
}

void resynchronize(benchmark::State &state)
{
    World &world = worldOf(state);
    for (auto _ : state)
        Resync(world.hero(), ResyncChoice().set());
}

/// Each in the last one.
void nestBags(benchmark::State &state)
{
    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    for (auto _ : state) {
        KIVCharacter character({&library, &config, &prompts});
        QString parent;
        for (int i = 0; i < state.range(0); ++i) {
            const int key = character.CreateNewItem(Equipment, u"name(Bag %1),basecost(5),baseweight(1),count(1)"_qs.arg(i), {},
                                                    {.parentKey = parent});
            parent = collectionKey(key);
        }
    }
}

/// A character as most players have it.
void addToSmallCharacter(benchmark::State &state)
{
    static World world(Latin, 200);
    for (auto _ : state) {
        const int key = world.hero().AddItemFromSystem(world.keyOf(250));
        world.hero().RemoveItem(*world.hero().itemByKey(key));
    }
}

void openSmallCharacter(benchmark::State &state)
{
    static World world(Latin, 200);
    for (auto _ : state) {
        KIVCharacter loaded({world.program.library.get(), &world.program.config, &world.prompts});
        FileRead(loaded, world.path());
    }
}

} // namespace

#define FOR_ALL_NAMES ->ArgName("names")->Arg(Latin)->Arg(Cyrillic)->Arg(SharedWord)->Unit(benchmark::kMillisecond)
BENCHMARK(open) FOR_ALL_NAMES;
BENCHMARK(acceptFullEditor) FOR_ALL_NAMES->UseManualTime();
BENCHMARK(addTemplate) FOR_ALL_NAMES->UseManualTime();
BENCHMARK(resynchronize) FOR_ALL_NAMES;
BENCHMARK(addTogether)
    ->ArgNames({"names", "traits"})
    ->ArgsProduct({{Latin, Cyrillic, SharedWord}, {300}})
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
BENCHMARK(nestBags)->Arg(100)->Arg(300)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(addToSmallCharacter)->Unit(benchmark::kMicrosecond);
BENCHMARK(openSmallCharacter)->Unit(benchmark::kMillisecond);

int main(int argc, char **argv) { runWindowBenchmarks(argc, argv); }
