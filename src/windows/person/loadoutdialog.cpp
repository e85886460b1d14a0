#include "loadoutdialog.h"

#include "character.h"
#include "checklist.h"
#include "dialogprompts.h"
#include "helpkey.h"
#include "loadouts.h"
#include "numbers.h"
#include "texts.h"

#include <QApplication>
#include <QComboBox>
#include <QDrag>
#include <QDropEvent>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>
#include <QSignalBlocker>

static const QString unassigned = u"<All Unassigned Items>"_qs;
static const QString gearFormat = u"application/x-quarn-gear"_qs;

void LoadList::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->mimeData()->hasFormat(gearFormat))
        event->acceptProposedAction();
}

void LoadList::dragMoveEvent(QDragMoveEvent *event)
{
    const QListWidgetItem *load = itemAt(event->position().toPoint());
    event->setAccepted(load && load->text() != unassigned);
}

void LoadList::dropEvent(QDropEvent *event)
{
    if (const QListWidgetItem *load = itemAt(event->position().toPoint())) {
        event->acceptProposedAction();
        Q_EMIT gearDropped(load->text());
    }
}

LoadoutDialog::LoadoutDialog(KIVCharacter &character, DialogPrompts &prompts, QWidget *parent)
    : AnswerDialog(u"frmLoadOut"_qs, u"Load-Out Manager"_qs, parent), m_character(character), m_prompts(prompts),
      m_gear(loadableGear(character)), m_loads(loadNames(character)), m_selected(character.CurrentLoadout),
      m_loadList(new LoadList), m_list(new CheckList), m_carried(named(u"cmbChosenLoad"_qs, new QComboBox)),
      m_weight(plainLabel({}, u"txtWeight"_qs)), m_level(plainLabel({}, u"txtEncLevel"_qs)),
      m_carriedWeight(plainLabel({}, u"txtChosenWeight"_qs)), m_carriedLevel(plainLabel({}, u"txtChosenEncLevel"_qs))
{
    setHelpPage(*this, u"ref_loadoutmanagerwindow.html"_qs);
    m_loads.prepend({});
    layOut();
    fillLoads();
    m_loadList->setFocus();
    resize(sizeForText(*this, 110, 32));
    keepPlace({u"WindowPos"_qs, u"LoadOut"_qs, false});
}

void LoadoutDialog::layOut()
{
    const auto button = [this](const QString &name, const QString &text, const QString &tip, auto run) {
        QPushButton *made = pushButton(name, text, this, run);
        made->setToolTip(tip);
        return made;
    };
    setNames(*m_loadList, u"cmbLoadOut"_qs, u"Load-outs"_qs);
    m_loadList->setAcceptDrops(true);
    connect(m_loadList, &QListWidget::currentRowChanged, this, &LoadoutDialog::choose);
    connect(m_loadList, &LoadList::gearDropped, this, &LoadoutDialog::dropOn);
    setNames(*m_list, u"flxEquipment"_qs, u"Equipment"_qs);
    m_list->setColumns(u"65%|15%|20%"_qs, u"Equipment|Qty|Wgt"_qs);
    m_list->viewport()->installEventFilter(this);
    connect(m_list, &CheckList::checkChanged, this, &LoadoutDialog::turn);
    connect(m_carried, &QComboBox::activated, this, &LoadoutDialog::chooseCarried);

    auto *loads = new QGroupBox(u"Load-Outs"_qs);
    auto *loadButtons = inRow(
        {button(u"btnNew"_qs, u"&New..."_qs, u"Click to create a new load-out for your character."_qs, [this] { create(); }),
         button(u"btnDelete"_qs, u"&Delete..."_qs, u"Click to remove the selected load-out from your character."_qs,
                [this] { remove(); })});
    loads->setLayout(inColumn({{m_loadList, 1}, loadButtons}));

    auto *gear = new QGroupBox(u"Equipment in Selected Load-Out"_qs);
    m_checkAll = button(u"btnCheckAll"_qs, u"Check &All"_qs, u"Adds the selected pieces to this load, or all."_qs,
                        [this] { turnAll(true); });
    m_clearAll = button(u"btnClearAll"_qs, u"Clea&r All"_qs, u"Takes the selected pieces out of this load, or all."_qs,
                        [this] { turnAll(false); });
    connect(m_list, &CheckList::highlightChanged, this, [this] {
        const bool hasRange = m_list->highlightedRows().size() > 1;
        m_checkAll->setText(hasRange ? u"Check &Selected"_qs : u"Check &All"_qs);
        m_clearAll->setText(hasRange ? u"Clea&r Selected"_qs : u"Clea&r All"_qs);
    });
    auto *weights = new QFormLayout;
    weights->addRow(u"Load Weight"_qs, m_weight);
    weights->addRow(u"Enc. Level"_qs, m_level);
    gear->setLayout(inColumn({{m_list, 1}, inRow({m_checkAll, m_clearAll, spring}), weights}));

    auto *carried = new QGroupBox(u"Encumbrance Load-Out"_qs);
    auto *carriedLayout = new QFormLayout(carried);
    carriedLayout->addRow(plainLabel(u"The load you select here will be used to determine encumbrance for the character."_qs));
    carriedLayout->addRow(u"Carr&ied"_qs, m_carried);
    carriedLayout->addRow(u"Load Weight"_qs, m_carriedWeight);
    carriedLayout->addRow(u"Enc. Level"_qs, m_carriedLevel);

    setContent(inColumn({{inRow({{loads, 2}, {gear, 3}}), 1}, carried}));
}

void LoadoutDialog::fillLoads()
{
    const QSignalBlocker silentList(m_loadList);
    const QSignalBlocker silentBox(m_carried);
    m_loadList->clear();
    m_carried->clear();
    for (const QString &load : std::as_const(m_loads)) {
        const QString shown = load.isEmpty() ? unassigned : load;
        m_loadList->addItem(shown);
        m_carried->addItem(shown);
    }
    const auto position = [this](const QString &load) {
        const auto found = std::ranges::find_if(m_loads, [&](const QString &known) { return equalsNoCase(known, load); });
        return found == m_loads.end() ? 0 : int(found - m_loads.begin());
    };
    m_selected = m_loads[position(m_selected)];
    m_loadList->setCurrentRow(position(m_selected));
    m_carried->setCurrentIndex(position(m_character.CurrentLoadout));
    m_character.CurrentLoadout = m_loads[m_carried->currentIndex()];
    showGear();
}

void LoadoutDialog::showGear()
{
    QList<CheckRow> rows;
    for (const clsItem *item : std::as_const(m_gear)) {
        QString name = item->FullName();
        QString weight = regionalText(item->TagItem(u"weight"));
        if (weighsWithOwner(*item)) {
            const clsItem *owner = m_character.Items.item(u'k' + item->TagItem(u"keep"));
            name += owner ? u", in "_qs + owner->FullName() : QString();
            weight.clear();
        }
        rows.append({{name, regionalText(item->TagItem(u"count")), weight}, isInLoad(*item, m_selected)});
    }
    m_list->setRows(rows);
    m_checkAll->setEnabled(!m_selected.isEmpty());
    m_clearAll->setEnabled(!m_selected.isEmpty());
    showWeights();
}

void LoadoutDialog::showWeights()
{
    const auto show = [this](const QString &load, QLabel *weightLabel, QLabel *levelLabel) {
        const Money weight = weightOfLoad(m_character, load);
        weightLabel->setText(regionalText(weight.toDouble()));
        levelLabel->setText(QString::number(m_character.GetEncLevel(weight)));
    };
    show(m_selected, m_weight, m_level);
    show(m_character.CurrentLoadout, m_carriedWeight, m_carriedLevel);
}

void LoadoutDialog::choose(int row)
{
    m_selected = m_loads.value(row);
    showGear();
}

void LoadoutDialog::chooseCarried(int row)
{
    m_character.CurrentLoadout = m_loads.value(row);
    showWeights();
}

void LoadoutDialog::turn(int row)
{
    if (m_selected.isEmpty()) { // what belongs to no load can only be put into one
        showGear();
        return;
    }
    putIntoLoad(m_character, *m_gear[row], m_selected, m_list->checkRows()[row].isChecked);
    showWeights();
}

void LoadoutDialog::turnAll(bool isIn)
{
    QList<int> rows = m_list->highlightedRows();
    if (rows.size() < 2) {
        rows.clear();
        for (int row = 0; row < m_gear.size(); ++row)
            rows += row;
    }
    for (const int row : std::as_const(rows))
        putIntoLoad(m_character, *m_gear[row], m_selected, isIn);
    showGear();
}

void LoadoutDialog::dropOn(const QString &load)
{
    for (const int row : m_list->highlightedRows())
        putIntoLoad(m_character, *m_gear[row], load, true);
    showGear();
}

/// Only a move to the left begins a drag: up and down select.
bool LoadoutDialog::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        m_pressed = static_cast<QMouseEvent *>(event)->position().toPoint();
    } else if (event->type() == QEvent::MouseMove) {
        const auto *move = static_cast<QMouseEvent *>(event);
        const QPoint way = move->position().toPoint() - m_pressed;
        const bool isDrag = move->buttons() == Qt::LeftButton && way.x() < -QApplication::startDragDistance()
            && std::abs(way.y()) < std::abs(way.x()) && m_pressed.x() > 32 && !m_list->highlightedRows().isEmpty();
        if (isDrag) {
            startDrag();
            return true;
        }
    }
    return AnswerDialog::eventFilter(watched, event);
}

void LoadoutDialog::startDrag()
{
    m_list->highlightPressed();
    auto *drag = new QDrag(m_list);
    auto *data = new QMimeData;
    data->setData(gearFormat, {});
    drag->setMimeData(data);
    drag->exec(Qt::CopyAction);
}

void LoadoutDialog::create()
{
    QString text = u"Enter the name for the new load:"_qs;
    QString proposed;
    for (;;) {
        const std::optional<QString> answer = m_prompts.askText(text, u"New Load"_qs, proposed);
        proposed = trimBlanks(answer.value_or(QString())).toString();
        if (proposed.isEmpty())
            return;
        if (isLoadName(proposed))
            break;
        QApplication::beep();
        text = u"Enter the name for the new load: (Please don't use commas, parenthesis, or quotes)"_qs;
    }
    const auto known = std::ranges::find_if(m_loads, [&](const QString &load) { return equalsNoCase(load, proposed); });
    m_selected = known != m_loads.end() ? *known : proposed;
    if (known == m_loads.end())
        m_loads.insert(std::upper_bound(m_loads.begin(), m_loads.end(), proposed,
                                        [](const QString &a, const QString &b) { return a.compare(b, Qt::CaseInsensitive) < 0; }),
                       proposed);
    fillLoads();
    m_list->setFocus();
}

void LoadoutDialog::remove()
{
    if (m_selected.isEmpty()) {
        m_prompts.report(Prompts::Severity::Information,
                         u"You can't delete this load, because it represents items that have no load specified."_qs);
        return;
    }
    if (m_prompts.confirm(u"Are you sure you want to delete load: %1"_qs.arg(m_selected)) != Prompts::Answer::Yes)
        return;
    for (clsItem *item : std::as_const(m_gear))
        putIntoLoad(m_character, *item, m_selected, false);
    m_loads.removeAll(m_selected);
    m_selected.clear();
    fillLoads();
}

bool LoadoutDialog::takeOver()
{
    QStringList unused = m_loads;
    unused.removeIf([this](const QString &load) {
        return load.isEmpty() || std::ranges::any_of(m_gear, [&](const clsItem *item) { return isInLoad(*item, load); });
    });
    const QString text =
        u"Are you sure you want to close the Load-Out Manager?\r\n\r\nThe following load-outs will be lost, as they "
        "currently have no items assigned to them:\r\n\r\n"_qs;
    if (!unused.isEmpty()
        && m_prompts.confirm(text + u'\t' + unused.join(u"\r\n\t"_qs) + u"\r\n"_qs, u"Unused Load-Outs Will Be Lost"_qs)
            != Prompts::Answer::Yes)
        return false;
    forgetEmptyLoad(m_character);
    return true;
}
