#include "librarylist.h"

#include "categoryfilter.h"
#include "describing.h"
#include "libraryrows.h"
#include "tellbeside.h"
#include "traitediting.h"

/// Whether the current character could learn a spell. Without a character nothing is out of reach.
static IsReachable reachableFor(Program &program)
{
    return [&program, library = program.library](const clsSystemItem &spell) {
        const KIVCharacter *character = program.characters.current();
        library->setNeedsCharacter(character);
        const bool isReachable = !character || library->ItemNeedsCheck(spell, program.config);
        library->setNeedsCharacter(nullptr); // it may close
        return isReachable;
    };
}

LibraryList::LibraryList(Desk &desk, int list, QWidget *parent) : TraitList(parent), m_desk(desk), m_list(list)
{
    setObjectName(u"flxSysItems"_qs);
    setAccessibleName(u"Library"_qs);
    connect(this, &TraitList::chosen, this, &LibraryList::add);
    connect(this, &TraitList::widthsChosen, this,
            [this](const QString &widths) { m_desk.program.config.SysColumns[m_list] = widths; });
    connect(this, &TraitList::selectedKeysChanged, this, &LibraryList::tell);
    connect(&desk.program.refresh, &Refresh::due, this, &LibraryList::hear);
    refresh();
}

void LibraryList::setFilter(const QString &filter)
{
    m_filter = filter;
    refresh();
}

void LibraryList::add()
{
    QString raised;
    if (KIVCharacter *character = m_desk.program.characters.current())
        addTraits(m_desk.program, *character, selectedKeys(), &raised);
    tellBeside(*viewport(), visualRect(currentIndex()), raised);
}

/// While spells are shown by what the character can learn, each change may open some.
void LibraryList::hear(const Refresh::Due &due)
{
    if (due.everything || (m_list == ItemTypes::Spell && m_desk.program.config.SysSpellsNeedsFilter))
        refresh();
}

void LibraryList::refresh()
{
    Program &program = m_desk.program;
    const bool filtersSpells = program.config.SysSpellsNeedsFilter;
    setWrapping(program.config.MultiLineSysItems);
    setWidths(program.config.SysColumns[m_list]);
    showRows(libraryRows(program.library, m_list, m_filter.value_or(currentFilter(program.config, m_list)),
                         filtersSpells ? reachableFor(program) : IsReachable()));
}

void LibraryList::tell()
{
    const auto find = [this](const QString &key) { return m_desk.program.library->Items.item(key); };
    Q_EMIT described(tellAbout(m_desk, selectedKeys(), find));
}
