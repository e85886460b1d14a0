#include "modifierswindow.h"

#include "calc/bonustext.h"
#include "character.h"
#include "desk.h"
#include "editorservices.h"
#include "kivsystem.h"
#include "listkeys.h"
#include "numbers.h"
#include "richtext.h"
#include "richtextview.h"
#include "selectedrows.h"
#include "stepbuttons.h"
#include "traitediting.h"
#include "traitinformation.h"
#include "traittyping.h"

#include <QApplication>
#include <QCheckBox>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QLabel>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QTreeWidget>

namespace {

/// Typing a name finds it in closed groups as well, after the open ones.
class ModifierList : public QTreeWidget
{
    void keyboardSearch(const QString &typed) override
    {
        if (typed.isEmpty() || !m_sinceLetter.isValid() || m_sinceLetter.hasExpired(QApplication::keyboardInputInterval()))
            m_search.clear();
        m_search += typed;
        m_sinceLetter.start();
        QTreeWidget::keyboardSearch(typed);
        if (currentItem() && currentItem()->text(0).startsWith(m_search, Qt::CaseInsensitive))
            return;
        if (const QList found = findItems(m_search, Qt::MatchStartsWith | Qt::MatchRecursive); !found.isEmpty())
            setCurrentItem(found.first()); // opens its group
    }

    QString m_search;
    QElapsedTimer m_sinceLetter;
};

} // namespace

static QTreeWidget *modifierList(const QString &name, const QString &title, const QStringList &headings)
{
    auto *list = new ModifierList;
    setNames(*list, name, title);
    list->setHeaderLabels(headings);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->setUniformRowHeights(true);
    deselectFolded(*list);
    list->header()->setStretchLastSection(false);
    list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    return list;
}

ModifiersWindow::ModifiersWindow(Desk &desk, ModifierHolder &owner, QWidget *parent)
    : AnswerDialog(u"frmMods"_qs, u"Modifiers of %1"_qs.arg(owner.FullName()), parent), m_desk(desk), m_owner(owner),
      m_item(*rootOwnerItem(&owner)), m_character(characterOf(m_item)),
      m_library(modifierList(u"flxSysItems"_qs, u"Available modifiers"_qs, {u"Available"_qs, u"Value"_qs})),
      m_modifiers(modifierList(u"flxCharItems"_qs, u"Chosen modifiers"_qs, {u"Modifier"_qs, u"Level"_qs, u"Value"_qs})),
      m_showsAll(named(u"chkShowAll"_qs, new QCheckBox(u"&Show those of other traits as well"_qs))),
      m_showsDescription(named(u"chkViewDesc"_qs, new QCheckBox(u"Show the &description"_qs))),
      m_cost(plainLabel({}, u"lblCost"_qs)), m_problem(plainLabel({}, u"lblProblem"_qs)), m_description(new RichTextView)
{
    layOut();
    fillLibrary();
    refresh();
    describe();
    m_library->setFocus();
    resize(sizeForText(*this, 130, 32));
    keepPlace({u"WindowPos"_qs, u"Mods"_qs});
}

void ModifiersWindow::layOut()
{
    showAsWrong(*m_problem);
    m_problem->setMinimumHeight(fontMetrics().lineSpacing()); // without text it would give up its line, and all else move
    m_description->setAccessibleName(u"Description"_qs);
    m_description->setMaximumHeight(fontMetrics().lineSpacing() * 6);

    auto *steps = new StepButtons;
    steps->setToolTip(u"A level more or less"_qs);
    connect(steps, &StepButtons::stepped, this, &ModifiersWindow::step);
    m_steps = steps;
    m_own = pushButton(u"btnMods"_qs, u"Its own &Modifiers..."_qs, this, &ModifiersWindow::editOwn);
    auto *lists = inRow({{inColumn({{m_library, 1}, m_showsAll, m_showsDescription}), 1},
                         inColumn({spring, pushButton(u"btnAdd"_qs, u"&Add >>>"_qs, this, &ModifiersWindow::add),
                                   pushButton(u"btnRemove"_qs, u"<<< &Remove"_qs, this, &ModifiersWindow::remove), spring}),
                         {inColumn({{m_modifiers, 1}, inRow({m_steps, m_own, spring}), m_cost}), 1}});
    setContent(inColumn({{lists, 1}, m_problem, m_description}));

    m_showsAll->setChecked(m_desk.program.config.ShowAllSystemModifiers);
    connect(m_showsAll, &QCheckBox::clicked, this, [this](bool all) {
        m_desk.program.config.ShowAllSystemModifiers = all;
        fillLibrary();
    });
    bool &showsDescription = m_desk.program.config.ModViewDesc;
    m_showsDescription->setChecked(showsDescription);
    m_description->setVisible(showsDescription);
    connect(m_showsDescription, &QCheckBox::clicked, this, [this, &showsDescription](bool shows) {
        showsDescription = shows;
        m_description->setVisible(shows);
    });
    addListKeys(*m_library, {.step = [this](int by) { step(by); }}); // of what was just added
    addListKeys(*m_modifiers, {[this] { remove(); }, [this](int by) { step(by); }});
    connect(m_library, &QTreeWidget::itemActivated, this, &ModifiersWindow::add);
    connect(m_modifiers, &QTreeWidget::itemActivated, this, &ModifiersWindow::editOwn);
    connect(m_library, &QTreeWidget::itemSelectionChanged, this, &ModifiersWindow::describe);
    connect(m_modifiers, &QTreeWidget::itemSelectionChanged, this, &ModifiersWindow::describe);
}

void ModifiersWindow::fillLibrary()
{
    m_library->clear();
    const QStringList suiting = suitingModifierGroups(m_owner);
    QTreeWidgetItem *group = nullptr;
    for (const clsMod &modifier : m_desk.program.library->Mods) {
        const bool isSuiting = suiting.contains(modifier.Group(), Qt::CaseInsensitive);
        if (!isSuiting && !m_showsAll->isChecked())
            continue;
        if (!group || group->text(0) != modifier.Group()) {
            const QList<QTreeWidgetItem *> known = m_library->findItems(modifier.Group(), Qt::MatchFixedString);
            group = known.isEmpty() ? new QTreeWidgetItem(m_library, {modifier.Group()}) : known.first();
            group->setFlags(Qt::ItemIsEnabled);
            group->setExpanded(isSuiting);
        }
        auto *row = new QTreeWidgetItem(group, {modifier.FullName(), modifier.TagItem(u"cost")});
        row->setData(0, Qt::UserRole, modifier.SysCollectionKey());
    }
    m_library->invisibleRootItem()->sortChildren(0, Qt::AscendingOrder);
    const QAbstractItemView &list = *m_library; // whose hints are public
    const int namesAndValues = list.sizeHintForColumn(0) + list.sizeHintForColumn(1)
        + m_library->verticalScrollBar()->sizeHint().width() + 2 * m_library->frameWidth();
    m_library->setMinimumWidth(std::min(namesAndValues, sizeForText(*this, 70, 1).width()));
    const bool isEmpty = m_library->topLevelItemCount() == 0;
    m_problem->setText(isEmpty ? u"The library names no modifiers for this trait. Those of other traits can be shown."_qs
                               : QString());
}

void ModifiersWindow::refresh()
{
    const QSignalBlocker silent(m_modifiers);
    const clsMod *former = current();
    const bool hasNewOne = std::ranges::any_of(m_owner.Mods, [](const clsMod &modifier) { return modifier.Flag & MarkNew; });
    const int formerPlace = m_modifiers->indexOfTopLevelItem(m_modifiers->currentItem());
    m_modifiers->clear();
    for (clsMod &modifier : m_owner.Mods) {
        auto *row = new QTreeWidgetItem(m_modifiers,
                                        {modifier.CaptionExpanded(false), modifier.TagItem(u"level"),
                                         modifier.TagItem(u"value")});
        row->setData(0, Qt::UserRole, collectionKey(modifier.IDKey()));
        if (hasNewOne ? modifier.Flag & MarkNew : &modifier == former)
            m_modifiers->setCurrentItem(row);
        modifier.Flag &= ~MarkNew;
    }
    if (!m_modifiers->currentItem() && formerPlace >= 0) // it was removed
        m_modifiers->setCurrentItem(m_modifiers->topLevelItem(std::min(formerPlace, m_modifiers->topLevelItemCount() - 1)));
    const QString name = fontMetrics().elidedText(m_item.FullName(), Qt::ElideMiddle, 30 * fontMetrics().averageCharWidth());
    m_cost->setText(u"%1 costs %2"_qs.arg(name, costText(m_item)));
}

clsMod *ModifiersWindow::current() const
{
    const QTreeWidgetItem *row = m_modifiers->currentItem();
    return row ? m_owner.Mods.item(row->data(0, Qt::UserRole).toString()) : nullptr;
}

void ModifiersWindow::describe()
{
    m_steps->setEnabled(current());
    m_own->setEnabled(current());
    const SolverItem *shown = current();
    if (!m_modifiers->hasFocus() && m_library->currentItem())
        shown = m_desk.program.library->Mods.item(m_library->currentItem()->data(0, Qt::UserRole).toString());
    m_description->showRichText(shown ? viewDescriptions({traitDescription(*shown)}) : QString());
}

/// The trait may have got attack modes, and others may build on it.
void ModifiersWindow::settle()
{
    settleEdited(m_character, m_item);
    refresh();
    describe();
}

void ModifiersWindow::add()
{
    QStringList keys;
    for (const QTreeWidgetItem *row : m_library->selectedItems())
        keys += row->data(0, Qt::UserRole).toString();
    m_problem->clear();
    for (const QString &key : std::as_const(keys)) {
        const clsMod *modifier = m_desk.program.library->Mods.item(key);
        if (!modifier)
            continue;
        const int lastKey = m_character.LastKey;
        const int added = m_character.AddModFromSystem(key, m_owner);
        if (added <= 0 || added > lastKey)
            continue;
        QString problem = u"'%1' is there already."_qs.arg(modifier->FullName());
        if (clsMod *existing = m_owner.Mods.item(collectionKey(added))) {
            existing->Flag |= MarkNew; // so that the steps act on it
            if (!existing->SingleLevel)
                problem += u" Its level can be raised."_qs;
        }
        m_problem->setText(problem);
    }
    settle();
}

void ModifiersWindow::remove()
{
    QStringList keys;
    for (const QTreeWidgetItem *row : m_modifiers->selectedItems())
        keys += row->data(0, Qt::UserRole).toString();
    m_problem->clear();
    for (const QString &key : std::as_const(keys)) {
        if (clsMod *modifier = m_owner.Mods.item(key))
            m_character.RemoveMod(m_owner, *modifier);
    }
    settle();
}

void ModifiersWindow::step(int by)
{
    clsMod *modifier = current();
    if (!modifier)
        return;
    const QString before = modifier->TagItem(u"level");
    by > 0 ? modifier->Increment() : modifier->Decrement();
    m_problem->setText(modifier->TagItem(u"level") == before ? u"'%1' has no such level."_qs.arg(modifier->FullName())
                                                             : QString());
    settle();
}

void ModifiersWindow::editOwn()
{
    clsMod *modifier = current();
    if (!modifier)
        return;
    if (const auto hasChanged = editWithin(m_desk, {&m_item}, [&] { return runModifierEditor(m_desk, *modifier); }))
        goOnAfterEditor(*hasChanged);
    settle();
}
