#include "traitwindows.h"

#include "attributespane.h"
#include "characterlist.h"
#include "childwindows.h"
#include "desk.h"
#include "dialogprompts.h"
#include "findtraits.h"
#include "selectitemsdialog.h"
#include "traitdialog.h"
#include "traitediting.h"
#include "traitfilterdialog.h"
#include "traitpane.h"
#include "viewinfo.h"

/// Of the traits selected in the window of the type.
static void checkSelectedNeeds(Desk &desk, int type)
{
    const QWidget *window = desk.windows.widget(ChildWindows::numberOfList(type));
    const auto *list = window ? window->findChild<CharacterList *>() : nullptr;
    if (!list)
        return;
    KIVCharacter &character = *desk.program.characters.current();
    QList<int> keys;
    for (const clsItem *item : traitsOf(character, list->selectedKeys()))
        keys += item->IDKey();
    character.NeedsCheckSelected(keys, type);
}

void installTraitWindows(Desk &desk)
{
    desk.windows.setMaker(ChildWindows::Attributes, [&desk] { return new AttributesPane(desk); });
    for (int number = ChildWindows::Advantages; number <= ChildWindows::Templates; ++number)
        desk.windows.setMaker(number, [&desk, number] { return new TraitPane(desk, ChildWindows::listOf(number)); });

    Commands &commands = desk.program.commands;
    commands.on(u"TRAITDIALOG", [&desk](const QString &what) { openTraitDialog(desk, what); });
    commands.on(u"FIND", [&desk, window = QPointer<FindTraits>()](const QString &) mutable {
        if (!window)
            window = new FindTraits(desk, &desk.frame);
        window->begin();
    });
    for (const int type :
         {ItemTypes::Advantage, ItemTypes::Disadvantage, ItemTypes::Skill, ItemTypes::Spell, ItemTypes::Template}) {
        commands.on(u"NEEDSCHECKMARKED(%1)"_qs.arg(type), [&desk, type](const QString &) { checkSelectedNeeds(desk, type); });
    }
    installViewInfo(desk);

    desk.prompts.traits.selectItems = [&desk](SelectItems &selection) {
        return SelectItemsDialog(desk, selection, desk.prompts.parent()).isAccepted();
    };

    desk.samples[u"Attributes"_qs] = [&desk] { return std::make_unique<AttributesPane>(desk); };
    desk.samples[u"Skills"_qs] = [&desk] { return std::make_unique<TraitPane>(desk, ItemTypes::Skill); };
    desk.samples[u"Trait Dialog"_qs] = [&desk] {
        return std::make_unique<TraitDialog>(desk, ItemTypes::Advantage, std::nullopt, nullptr);
    };
    desk.samples[u"Trait Display Filter"_qs] = [&desk] {
        return std::make_unique<TraitFilterDialog>(desk.program, ItemTypes::Skill);
    };
    desk.samples[u"Find Traits"_qs] = [&desk] { return std::make_unique<FindTraits>(desk, nullptr); };
    desk.samples[u"View Info"_qs] = [&desk] { return std::make_unique<ViewInfoWindow>(desk, nullptr); };
}
