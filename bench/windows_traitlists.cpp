// How long the user waits in the trait windows, with a library of 50,000 skills and a character of 2,000 traits. Each
// measurement ends when the new state is painted.

#include "desk.h"
#include "dialogprompts.h"
#include "findtraits.h"
#include "folders.h"
#include "mainwindow.h"
#include "quickviewwindow.h"
#include "traitlist.h"
#include "traitwindows.h"
#include "windowbenchmarks.h"

#include <QApplication>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

using enum ItemTypes::Type;

struct World
{
    World()
    {
        fillLibrary();
        installTraitWindows(desk);
        installQuickView(desk);
        frame.resize(1200, 800);
        frame.show();
        program.documents.CharacterNew();
        fillCharacter(*program.characters.current());
        settle();
    }

    void fillLibrary()
    {
        KIVSystem &library = *program.library;
        static constexpr QStringView categories[] = {u"Combat", u"Magic", u"Outdoor", u"Social", u"Crafts"};
        for (int i = 0; i < 50'000; ++i) {
            clsSystemItem &item = library.newItem(Skill);
            item.NewTagList(
                u"name(Craft %1),type(DX/A),cat(%2, Everyday),page(190),default(DX-5),description(How to do it.)"_qs.arg(i).arg(
                    categories[i % 5]));
            library.Items.add(&item);
        }
        for (const QStringView name : categories) {
            clsCategory category;
            category.Name = name.toString();
            category.ItemType = Skill;
            library.Cats.add(category, name.toString());
        }
        clsSkillCosts type;
        type.NewTagList(u"name(DX/A),costs(1/2/4/8),baseadj(-1),defaultstat(DX)");
        library.SkillTypes.add(type, type.Name);
        library.setComplete();
        program.characters.setLibrary(&library);
    }

    static void fillCharacter(KIVCharacter &character)
    {
        for (const QStringView name : {u"ST", u"DX", u"IQ", u"HT"})
            character.CreateNewItem(Attribute, u"name(%1),basevalue(10),step(1),up(10),mainwin(1)"_qs.arg(name), {}, {});
        for (int i = 0; character.Items.count() < 2000; ++i) {
            const int type = i % 10 < 7 ? int(Skill) : i % 10;
            character.CreateNewItem(
                type, u"name(Trait %1),type(DX/A),cat(Everyday),cost(5),basecost(5),baseweight(1),basepoints(2)"_qs.arg(i), {},
                {.noAutoAddNeeds = true});
        }
    }

    static void settle()
    {
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // which otherwise wait for an event loop
        QApplication::processEvents();
        QApplication::processEvents();
    }
    QWidget &skills()
    {
        frame.windows().open(ChildWindows::Skills);
        settle();
        return *frame.windows().widget(ChildWindows::Skills);
    }

    static World &instance()
    {
        static World world;
        return world;
    }

    DialogPrompts prompts;
    Program program{StartArguments::read({}), prompts};
    MainWindow frame{program, prompts};
    Samples samples;
    Desk desk{program, prompts, frame.windows(), frame, samples};
};

void openSkills(benchmark::State &state)
{
    World &world = World::instance();
    for (auto _ : state) {
        state.PauseTiming();
        world.frame.windows().closeByUser(ChildWindows::Skills);
        world.settle();
        state.ResumeTiming();
        world.skills();
    }
}

void changeCategory(benchmark::State &state)
{
    QWidget &skills = World::instance().skills();
    auto *categories = skills.findChild<QComboBox *>(u"cmbCats"_qs);
    const auto choose = [categories](int entry) {
        categories->setCurrentIndex(entry);
        Q_EMIT categories->activated(entry);
        World::settle();
    };
    int entry = 0;
    for (auto _ : state)
        choose(entry = 1 - entry);
    choose(0);
}

void sortByPoints(benchmark::State &state)
{
    auto *traits = World::instance().skills().findChild<TraitList *>(u"flxCharItems"_qs);
    for (auto _ : state) {
        Q_EMIT traits->header()->sectionClicked(2);
        World::settle();
    }
}

void stepASkill(benchmark::State &state)
{
    auto *traits = World::instance().skills().findChild<TraitList *>(u"flxCharItems"_qs);
    traits->setCurrentIndex(traits->model()->index(700, 1));
    bool up = true;
    for (auto _ : state) {
        QKeyEvent key(QEvent::KeyPress, up ? Qt::Key_Plus : Qt::Key_Minus, Qt::NoModifier, up ? u"+"_qs : u"-"_qs);
        QApplication::sendEvent(traits, &key);
        World::settle();
        up = !up;
    }
}

void selectAllOfTheLibrary(benchmark::State &state)
{
    auto *library = World::instance().skills().findChild<TraitList *>(u"flxSysItems"_qs);
    for (auto _ : state) {
        library->clearSelection();
        library->selectAll();
        World::settle();
    }
    library->clearSelection();
}

void findTraits(benchmark::State &state)
{
    World &world = World::instance();
    FindTraits window(world.desk, &world.frame);
    window.show();
    int number = 0;
    for (auto _ : state) {
        window.findChild<QLineEdit *>(u"txtFind"_qs)->setText(state.range(0) ? u"a"_qs : u"t %1$"_qs.arg(number++ % 9));
        window.findChild<QPushButton *>(u"btnFind"_qs)->click();
        World::settle();
    }
}

} // namespace

BENCHMARK(openSkills)->Unit(benchmark::kMillisecond);
BENCHMARK(changeCategory)->Unit(benchmark::kMillisecond);
BENCHMARK(sortByPoints)->Unit(benchmark::kMillisecond);
BENCHMARK(stepASkill)->Unit(benchmark::kMillisecond);
BENCHMARK(selectAllOfTheLibrary)->Unit(benchmark::kMillisecond);
BENCHMARK(findTraits)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond); // some, or all of them

int main(int argc, char **argv) { runWindowBenchmarks(argc, argv); }
