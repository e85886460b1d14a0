#include "traitcontextmenu.h"

#include "answerdialog.h"
#include "program.h"
#include "traitediting.h"

#include <QApplication>
#include <QMenu>

/// An entry for each open character; the current one can't be chosen.
static void fillDuplicateMenu(QMenu &menu, const TraitSelection &selection)
{
    const OpenCharacters &characters = selection.program.characters;
    const QStringList names = characters.names();
    for (int i = 0; i < characters.count(); ++i) {
        KIVCharacter &target = *characters.at(i);
        QAction *action = menu.addAction(u"%1 "_qs.arg(i + 1) + withoutAccessKey(names[i]));
        action->setObjectName(u"mnuDupeToOther(%1)"_qs.arg(i));
        action->setEnabled(&target != &selection.character);
        QObject::connect(action, &QAction::triggered, &target,
                         [selection, &target] { duplicateTraits(selection.character, selection.keys, target); });
    }
}

std::unique_ptr<QMenu> traitContextMenu(const TraitSelection &selection)
{
    auto menu = std::make_unique<QMenu>();
    menu->setObjectName(u"mnuRightClick"_qs);
    QMenu *below = nullptr; // the submenu that was opened last
    const std::span<const TraitMenuEntry> entries = traitMenuEntries();
    for (size_t i = 0; i < entries.size(); ++i) {
        const TraitMenuEntry &entry = entries[i];
        QMenu &parent = entry.depth > 0 ? *below : *menu;
        const QString text = entry.text.contains(u"%1") ? entry.text.toString().arg(traitMenuWord(selection.list))
                                                        : entry.text.toString();
        const bool isSubmenu = entry.name == duplicateAcross || (i + 1 < entries.size() && entries[i + 1].depth > entry.depth);
        QAction *action = nullptr;
        if (entry.text == u"-") {
            action = parent.addSeparator();
        } else if (isSubmenu) {
            below = parent.addMenu(text);
            action = below->menuAction();
            if (entry.name == duplicateAcross)
                fillDuplicateMenu(*below, selection);
        } else {
            action = parent.addAction(text);
            QObject::connect(action, &QAction::triggered, menu.get(), [selection, run = entry.run] { run(selection); });
        }
        action->setObjectName(entry.name.toString());
        action->setEnabled(!entry.isPossible || entry.isPossible(selection));
        if (entry.name == duplicateAcross && QApplication::activeModalWidget())
            action->setEnabled(false); // Cancel there can't take it back from others
        if (entry.isOn) {
            action->setCheckable(true);
            action->setChecked(entry.isOn(selection));
        }
    }
    return menu;
}
