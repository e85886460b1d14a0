#include "characterlist.h"

#include "characterrows.h"
#include "describing.h"
#include "numbers.h"
#include "tellbeside.h"
#include "traitediting.h"
#include "traitcontextmenu.h"
#include "traittyping.h"

#include <QMenu>

CharacterList::CharacterList(Desk &desk, int list, QWidget *parent) : TraitList(parent), m_desk(desk), m_list(list)
{
    setObjectName(list == 0 ? u"flxStats"_qs : u"flxCharItems"_qs);
    setAccessibleName(list == 0 ? u"Main attributes"_qs : u"Traits of the character"_qs);
    setTakesValues(true);
    connect(this, &TraitList::chosen, this, &CharacterList::edit);
    connect(this, &TraitList::removed, this, &CharacterList::removeSelected);
    connect(this, &TraitList::stepped, this, &CharacterList::step);
    connect(this, &TraitList::typed, this, [this](const QString &key, const QString &field, const QString &text) {
        KIVCharacter *current = character();
        if (current && typeValue(*current, key, field, text))
            tellBeside(*viewport(), visualRect(currentIndex()), playProblem(*current->Items.item(key), *typedNumber(text)));
    });
    connect(this, &TraitList::orderChosen, this, [this](const QString &order) {
        m_desk.program.config.OrderBy[m_list] = order;
        refresh(true);
    });
    connect(this, &TraitList::widthsChosen, this,
            [this](const QString &widths) { m_desk.program.config.CharColumns[m_list] = widths; });
    connect(this, &TraitList::selectedKeysChanged, this, &CharacterList::tell);
    connect(this, &QWidget::customContextMenuRequested, this, &CharacterList::openMenu);
    connect(&desk.program.refresh, &Refresh::due, this, &CharacterList::hear);
    refresh(true);
}

KIVCharacter *CharacterList::character() const { return m_desk.program.characters.current(); }

int CharacterList::type() const { return std::max<int>(m_list, ItemTypes::Attribute); }

void CharacterList::setFilter(const QString &filter)
{
    m_filter = filter;
    refresh(true);
}

void CharacterList::showNothing()
{
    m_showsNothing = true;
    refresh(true);
}

/// Components may be of any type.
void CharacterList::hear(const Refresh::Due &due)
{
    const bool anyChanged = std::ranges::any_of(due.lists, std::identity());
    if (due.list(type()) || (rows()->isTree && anyChanged))
        refresh(due.everything);
    const QWidget *focus = window()->focusWidget();
    if (due.list(type()) && (focus == this || isAncestorOf(focus)))
        tell(); // what is selected may have another name now
}

void CharacterList::refresh(bool sortsAnew)
{
    setWidths(m_desk.program.config.CharColumns[m_list]);
    if (m_list != 0)
        setOrder(m_desk.program.config.OrderBy[m_list]);
    KIVCharacter *current = m_showsNothing ? nullptr : character();
    showRows(current ? characterRows(*current, m_list, sortsAnew ? nullptr : rows().get(), m_filter) : nullptr);
}

void CharacterList::edit()
{
    if (character())
        editSelected(m_desk.program, *character(), selectedKeys());
}

void CharacterList::editModifiers()
{
    if (character())
        ::editModifiers(m_desk.program, *character(), selectedKeys());
}

/// Half the character builds on its attributes, and no list offers them again. Others of those that go may not even show.
static bool isSureToRemove(KIVCharacter &character, const QStringList &keys)
{
    const auto isSure = [&](const QString &question, const QString &title) {
        return character.prompts().ask({.text = question, .title = title, .destroys = true}) == Prompts::Answer::Yes;
    };
    QStringList attributes;
    for (const clsItem *item : traitsOf(character, keys)) {
        if (item->ItemType() == ItemTypes::Attribute)
            attributes += item->FullName();
    }
    const QString question = u"An attribute comes back only with Tools > Resynchronize... and a tick at Attributes. "
                             "Do you really want to remove %1?"_qs;
    if (!attributes.isEmpty() && !isSure(question.arg(attributes.join(u", "_qs)), u"Remove Attributes"_qs))
        return false;
    const QString title = u"Remove Traits"_qs;
    if (const qsizetype others = removedWith(character, keys))
        return isSure(u"Everything that belongs to it is removed, too (%1 more). Do you want that?"_qs.arg(others), title);
    // After a template, all that it brought is selected.
    return keys.size() == 1 || keys.size() == attributes.size()
        || isSure(u"Do you want to remove all %1 selected traits?"_qs.arg(keys.size()), title);
}

void CharacterList::removeSelected() { remove(selectedKeys()); }

void CharacterList::remove(const QStringList &keys)
{
    if (character() && isSureToRemove(*character(), keys))
        removeTraits(m_desk.program, *character(), keys);
}

void CharacterList::step(int by)
{
    if (character())
        stepTraits(*character(), selectedKeys(), by);
}

void CharacterList::openMenu(const QPoint &place)
{
    if (!character())
        return;
    const std::unique_ptr<QMenu> menu = traitContextMenu({m_desk.program, *character(), type(), selectedKeys()});
    menu->exec(viewport()->mapToGlobal(place));
}

void CharacterList::tell()
{
    const auto find = [this](const QString &key) { return character() ? character()->Items.item(key) : nullptr; };
    Q_EMIT described(tellAbout(m_desk, selectedKeys(), find));
}
