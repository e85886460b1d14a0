#include "fulleditor.h"

#include "alltagseditor.h"
#include "character.h"
#include "charactercells.h"
#include "characterrows.h"
#include "desk.h"
#include "editorservices.h"
#include "helpkey.h"
#include "numbers.h"
#include "pictures.h"
#include "stepbuttons.h"
#include "traitediting.h"
#include "traittyping.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QScopedValueRollback>
#include <QTableWidget>

namespace {

/// Typing into a cell that takes nothing would go on to a row that begins so, and the next letters into its cell.
class TagTable : public QTableWidget
{
public:
    using QTableWidget::QTableWidget;

    void keyboardSearch(const QString &) override { }

protected:
    /// Like letters, these replace the text of the marked cell.
    void keyPressEvent(QKeyEvent *event) override
    {
        const bool replaces = event->matches(QKeySequence::Paste) || event->matches(QKeySequence::Delete);
        if (!replaces || !edit(currentIndex(), AnyKeyPressed, event))
            QTableWidget::keyPressEvent(event);
    }
};

} // namespace

FullEditor::FullEditor(Desk &desk, const QList<clsItem *> &items, QWidget *parent)
    : AnswerDialog(u"frmEditItems"_qs, u"Edit Items"_qs, parent), m_desk(desk), m_character(characterOf(*items.first())),
      m_items(items), m_tags(editedTags(items.first()->ItemType())),
      m_table(new TagTable(int(std::ssize(m_tags)), int(items.size()))), m_problem(plainLabel({}))
{
    setHelpPage(*this, u"ref_edititemswindow.html"_qs);
    setUpTable();
    showAsWrong(*m_problem);

    auto *steps = new StepButtons;
    steps->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    connect(steps, &StepButtons::stepped, this, &FullEditor::step);
    setContent(inColumn({{m_table, 1}, m_problem}),
               {pushButton(u"btnAdvanced"_qs, u"&Advanced..."_qs, this, &FullEditor::editAllTags),
                pushButton(u"btnMods"_qs, u"&Modifiers"_qs, this, &FullEditor::editModifiers), steps,
                pushButton(u"btnSave"_qs, u"&Save to Data File..."_qs, this, &FullEditor::save)});
    connect(&desk.program.refresh, &Refresh::due, this, &FullEditor::refresh);
    refresh();
    setMinimumWidth(sizeForText(*this, 60, 0).width()); // names and values, also where letters were smaller last time
    resize(sizeForText(*this, 50 + 22 * int(items.size()), 36));
    const int usual = width();
    const bool isSeveral = items.size() > 1;
    keepPlace({u"WindowPos"_qs, isSeveral ? u"EditSeveralItems"_qs : u"EditItems"_qs});
    if (isSeveral && width() < usual) // there were fewer of them
        setGeometry(onAScreen({pos(), QSize(usual, height())}));
}

void FullEditor::setUpTable()
{
    setNames(*m_table, u"flxCharItems2"_qs, u"Tags of the traits"_qs);
    m_table->horizontalHeader()->setDefaultSectionSize(fontMetrics().averageCharWidth() * 30);
    m_table->horizontalHeader()->setStretchLastSection(true);
    m_table->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter); // pictures cover long centred names
    m_table->setTabKeyNavigation(false);
    m_table->setSelectionMode(QAbstractItemView::SingleSelection); // what is typed goes into the marked cell
    for (int row = 0; row < std::ssize(m_tags); ++row) {
        m_table->setVerticalHeaderItem(row, new QTableWidgetItem(m_tags[row].heading.toString()));
        for (int column = 0; column < m_items.size(); ++column) {
            auto *cell = new QTableWidgetItem;
            if (!m_tags[row].isEditable) {
                cell->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
                cell->setForeground(hintColour(palette()));
            }
            m_table->setItem(row, column, cell);
        }
    }
    m_table->setCurrentCell(0, 0);
    connect(m_table, &QTableWidget::cellChanged, this, &FullEditor::typed);
    connect(m_table->itemDelegate(), &QAbstractItemDelegate::closeEditor, this,
            [this](const QWidget *, QAbstractItemDelegate::EndEditHint hint) {
                if (hint == QAbstractItemDelegate::RevertModelCache && m_refused.contains(m_table->currentItem()))
                    showTyped(*m_table->currentItem(), {}); // Escape brings the old text back
            });
}

void FullEditor::refresh()
{
    const QScopedValueRollback filling(m_isFilling, true);
    for (int column = 0; column < m_items.size(); ++column) {
        clsItem &item = *m_items[column];
        auto *heading = new QTableWidgetItem(picture(rowPicture(item)), item.FullName());
        heading->setToolTip(pictureText(rowPicture(item)));
        m_table->setHorizontalHeaderItem(column, heading);
        for (int row = 0; row < std::ssize(m_tags); ++row) {
            QTableWidgetItem *cell = m_table->item(row, column);
            if (!m_table->isPersistentEditorOpen(cell) && !m_refused.contains(cell))
                showCell(row, column);
        }
    }
}

void FullEditor::showCell(int row, int column)
{
    clsItem &item = *m_items[column];
    QTableWidgetItem *cell = m_table->item(row, column);
    const QString text = CharFieldBits(m_character, item, {m_tags[row].tag}, item.ItemType());
    const bool isNumber = !(cell->flags() & Qt::ItemIsEditable) || takesNumber(item, m_tags[row].tag);
    cell->setText(isNumber ? regionalText(text) : text);
}

void FullEditor::typed(int row, int column)
{
    if (m_isFilling)
        return;
    m_reopened = nullptr;
    QTableWidgetItem *cell = m_table->item(row, column);
    m_wasEdited = true;
    showTyped(*cell, typeTag(m_character, *m_items[column], m_tags[row].tag.toString(), cell->text()));
}

bool FullEditor::hasLongText() const { return m_wasEdited || AnswerDialog::hasLongText(); }

void FullEditor::showTyped(QTableWidgetItem &cell, const QString &problem)
{
    m_problem->setText(problem);
    m_refused.removeOne(&cell);
    if (!problem.isEmpty())
        m_refused += &cell;
    refresh();
    const QScopedValueRollback filling(m_isFilling, true);
    cell.setToolTip(problem);
    cell.setData(Qt::ForegroundRole, problem.isEmpty() ? QVariant() : wrongColour(palette()));
    if (problem.isEmpty())
        showCell(cell.row(), cell.column()); // its editor is still open
}

bool FullEditor::commit()
{
    while (!m_refused.isEmpty()) {
        QTableWidgetItem *cell = m_refused.last();
        if (m_reopened == cell) // a bonus that counts for nothing is taken the second time
            typed(cell->row(), cell->column());
        if (m_refused.contains(cell)) {
            m_reopened = cell;
            m_problem->setText(cell->toolTip());
            m_table->setCurrentItem(cell);
            m_table->editItem(cell);
            return false;
        }
    }
    return true;
}

clsItem &FullEditor::current() const { return *m_items[std::max(0, m_table->currentColumn())]; }

void FullEditor::step(int by)
{
    if (!commit())
        return;
    stepTraits(m_character, {collectionKey(current().IDKey())}, by);
    refresh();
}

void FullEditor::editAllTags()
{
    if (!commit())
        return;
    clsItem &item = current();
    AllTagsEditor editor(item, this);
    connect(&m_desk.program.commands, &Commands::storesTyped, &editor, &AllTagsEditor::takeOver);
    if (const auto hasChanged = editWithin(m_desk, {&item}, [&] { return editor.isAccepted(); }))
        goOnAfterEditor(*hasChanged);
    refresh();
}

void FullEditor::editModifiers()
{
    if (!commit())
        return;
    clsItem &item = current();
    if (const auto hasChanged = editWithin(m_desk, {&item}, [&] { return runModifierEditor(m_desk, item); }))
        goOnAfterEditor(*hasChanged);
    refresh();
}

void FullEditor::save()
{
    if (!commit())
        return;
    QStringList keys;
    for (const clsItem *item : m_items)
        keys += collectionKey(item->IDKey());
    m_desk.program.commands.DoCommand(u"SAVETRAITS"_qs, keys.join(u','));
}

bool FullEditor::takeOver()
{
    if (!commit())
        return false;
    for (clsItem *item : m_items) {
        settleEdited(m_character, *item);
        m_character.ItemNeedsCheck(*item, nullptr, true);
    }
    return true;
}
