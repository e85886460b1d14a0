#include "traitpane.h"

#include "answerdialog.h"
#include "categorybox.h"
#include "categoryfilter.h"
#include "characterlist.h"
#include "descriptionpane.h"
#include "desk.h"
#include "editbuttons.h"
#include "librarylist.h"
#include "taborder.h"
#include "traitediting.h"
#include "traitfilterdialog.h"

#include <QHBoxLayout>
#include <QSplitter>

TraitPane::TraitPane(Desk &desk, int list, const std::optional<QString> &filter, QWidget *parent)
    : QWidget(parent), m_desk(desk), m_list(list), m_filter(filter), m_ownFilter(filter.value_or(QString())),
      m_categories(new CategoryBox(this)), m_categoryRow(new QWidget(this)), m_library(new LibraryList(desk, list, this)),
      m_character(new CharacterList(desk, std::max<int>(list, ItemTypes::Advantage), this)), m_splitter(new QSplitter(this)),
      m_buttons(new EditButtons(this)), m_description(new DescriptionPane(this))
{
    layOut();
    setFocusProxy(m_library);
    if (m_filter) {
        m_library->setFilter(*m_filter);
        m_character->setFilter(*m_filter);
    }
    if (list < ItemTypes::Advantage)
        m_character->showNothing();
    Config &config = desk.program.config;
    connect(m_categories, &CategoryBox::filterChosen, this, &TraitPane::chooseCategory);
    connect(m_splitter, &QSplitter::splitterMoved, this, [this, &config] {
        const QList<int> sizes = m_splitter->sizes();
        config.SysWidth[m_list] = sizes[0] * 100 / std::max(sizes[0] + sizes[1], 1);
    });
    connect(m_buttons, &EditButtons::edit, m_character, &CharacterList::edit);
    connect(m_buttons, &EditButtons::editModifiers, m_character, &CharacterList::editModifiers);
    connect(m_buttons, &EditButtons::stepped, m_character, &CharacterList::step);
    connect(m_description, &DescriptionPane::turned, this, [this, &config](bool open) {
        config.ViewDesc[m_list] = open;
        if (open && m_character->selectedKeys().isEmpty())
            m_library->selectFramed();
    });
    connect(m_library, &TraitList::stepped, this, [this, &config](int by) {
        const QStringList added = m_character->keysSelectedAsIn(*m_library);
        if (config.RefuseDupes[m_list] && !added.isEmpty())
            stepTraits(*m_desk.program.characters.current(), added, by); // without what they brought along
        else if (by > 0)
            m_library->add();
    });
    connect(m_library, &TraitList::removed, this, [this] { // what was just added
        m_character->remove(m_character->keysSelectedAsIn(*m_library));
    });
    connect(m_library, &LibraryList::described, m_description, &DescriptionPane::showDescriptions);
    connect(m_character, &CharacterList::described, this, [this](const QStringList &descriptions) {
        if (descriptions.isEmpty()) // the library may still have something selected
            m_library->tell();
        else
            m_description->showDescriptions(descriptions);
    });
    connect(&desk.program.refresh, &Refresh::due, this, &TraitPane::hear);
    showOptions();
}

void TraitPane::layOut()
{
    auto *categories = marginless<QHBoxLayout>(m_categoryRow);
    categories->addWidget(m_categories, 1);
    if (!m_filter)
        categories->addWidget(pushButton(u"btnFilter"_qs, u"Fi&lter..."_qs, this, &TraitPane::editFilter));

    auto *characterSide = new QWidget(m_splitter);
    auto *between = inColumn({pushButton(u"btnAdd"_qs, u"&Add >>>"_qs, m_library, &LibraryList::add),
                              pushButton(u"btnRemove"_qs, u"&Remove <<<"_qs, m_character, &CharacterList::removeSelected),
                              spring});
    characterSide->setLayout(marginless(inRow({between, {inColumn({{m_character, 1}, m_buttons}), 1}})));

    const int share = m_desk.program.config.SysWidth[m_list];
    m_splitter->addWidget(m_library);
    m_splitter->addWidget(characterSide);
    m_splitter->setChildrenCollapsible(false);
    m_splitter->setStretchFactor(0, share);
    m_splitter->setStretchFactor(1, 100 - share);
    m_splitter->setSizes({share * 100, (100 - share) * 100});

    setLayout(inColumn({m_categoryRow, {m_splitter, 1}, m_description}));
    setTabOrderAsLaidOut(*this);
}

void TraitPane::hear(const Refresh::Due &due)
{
    if (due.everything)
        showOptions();
    else if (due.list(m_list))
        fillCategories(); // an edit may bring new ones
}

void TraitPane::showOptions()
{
    const Config &config = m_desk.program.config;
    const bool hasCategories = m_filter || config.Combo[m_list];
    if (!hasCategories && m_categoryRow->isAncestorOf(window()->focusWidget()))
        m_library->setFocus(); // or it would go on to another window, which then comes to the front
    m_categoryRow->setVisible(hasCategories);
    m_buttons->showOptions(config);
    m_description->setOpen(config.ViewDesc[m_list]);
    fillCategories();
}

void TraitPane::fillCategories()
{
    const Config &config = m_desk.program.config;
    const size_t list = size_t(m_list);
    QStringList filters;
    if (!m_ownFilter.isEmpty())
        filters += m_ownFilter;
    else if (!m_filter && config.UseCustomFilter[list])
        filters += config.CustomFilter[list];
    const QString chosen = m_filter ? *m_filter : config.CatFilter[list];
    const QString found = m_categories->fill(m_desk.program.characters.current(), m_list, filters, chosen);
    if (found != chosen && !CategoryFilter(chosen).passesAll()) // another character's
        chooseCategory(found);
}

void TraitPane::chooseCategory(const QString &filter)
{
    if (m_filter) {
        m_filter = filter;
        m_library->setFilter(filter);
        m_character->setFilter(filter);
        return;
    }
    m_desk.program.config.CatFilter[m_list] = filter;
    m_library->refresh();
    m_character->refresh(true);
}

void TraitPane::editFilter()
{
    TraitFilterDialog dialog(m_desk.program, m_list, this);
    if (dialog.isAccepted())
        m_desk.program.refresh.everything();
}
