#include "editbarwidget.h"

#include "answerdialog.h"
#include "quietfields.h"
#include "stepbuttons.h"

#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

namespace {

struct CellWidget
{
    FieldEditor bar;
    BarCell cell;
    const char *name;
};

constexpr CellWidget cellWidgets[] = {
    {FieldEditor::SkillBar, BarCell::Name, "Label1(0)"},       {FieldEditor::SkillBar, BarCell::Level, "txtLevel"},
    {FieldEditor::SkillBar, BarCell::UpDown, "UpDown1"},       {FieldEditor::SkillBar, BarCell::RelativeLevel, "Label1(2)"},
    {FieldEditor::SkillBar, BarCell::Points, "Label1(3)"},     {FieldEditor::AdvantageBar, BarCell::Name, "Label1(4)"},
    {FieldEditor::AdvantageBar, BarCell::UpDown, "UpDown2"},   {FieldEditor::AdvantageBar, BarCell::Points, "Label1(5)"},
    {FieldEditor::EquipmentBar, BarCell::Name, "Label1(6)"},   {FieldEditor::EquipmentBar, BarCell::Count, "txtQty"},
    {FieldEditor::EquipmentBar, BarCell::UpDown, "UpDown3"},   {FieldEditor::EquipmentBar, BarCell::Cost, "Label1(9)"},
    {FieldEditor::EquipmentBar, BarCell::Weight, "Label1(8)"},
};

Qt::Alignment qtAlignment(Alignment alignment)
{
    const Qt::Alignment side = alignment == Alignment::Left ? Qt::AlignLeft
        : alignment == Alignment::Right                     ? Qt::AlignRight
                                                            : Qt::AlignHCenter;
    return side | Qt::AlignVCenter;
}

} // namespace

EditBarWidget::EditBarWidget(FieldEditor kind, QWidget *parent) : QFrame(parent)
{
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Button);
    setFrameStyle(Box | Plain);
    for (const CellWidget &cell : cellWidgets) {
        if (cell.bar != kind)
            continue;
        if (cell.cell == BarCell::UpDown) {
            add(cell.cell, makeArrows(), QString::fromLatin1(cell.name));
        } else if (cell.cell == BarCell::Level || cell.cell == BarCell::Count) {
            m_box = new QLineEdit(this);
            selectWithFocus(*m_box);
            add(cell.cell, m_box, QString::fromLatin1(cell.name));
        } else {
            auto *label = new QLabel(this);
            label->setTextFormat(Qt::PlainText);
            label->setIndent(3);
            add(cell.cell, label, QString::fromLatin1(cell.name));
        }
    }
    hide();
}

void EditBarWidget::add(BarCell cell, QWidget *widget, const QString &name)
{
    widget->setObjectName(name);
    m_cells.append({cell, widget});
}

/// They take no focus, so whoever acts on them stores what was typed before.
QWidget *EditBarWidget::makeArrows()
{
    auto *arrows = new StepButtons(this);
    connect(arrows, &StepButtons::stepped, this, &EditBarWidget::stepped);
    for (QToolButton *arrow : arrows->findChildren<QToolButton *>())
        arrow->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    return arrows;
}

void EditBarWidget::layOut(const EditBarFormats &formats, const PageField &field)
{
    m_layout = EditBarLayout::of(editorOf(field), formats);
    for (const Cell &cell : std::as_const(m_cells)) {
        const EditBarLayout::Place *place = m_layout.find(cell.cell);
        cell.widget->setVisible(place && barHas(field, cell.cell));
        if (auto *label = qobject_cast<QLabel *>(cell.widget); label && place)
            label->setAlignment(qtAlignment(place->alignment));
        else if (cell.widget == m_box && place)
            m_box->setAlignment(qtAlignment(place->alignment));
    }
    placeCells();
}

bool EditBarWidget::hasFixedNumberAt(QPoint place) const
{
    const auto cell = std::ranges::find(m_cells, childAt(place), &Cell::widget);
    return cell != m_cells.end() && cell->cell != BarCell::Name && qobject_cast<QLabel *>(cell->widget);
}

void EditBarWidget::placeCells()
{
    const QRect inside = contentsRect();
    const double scale = double(inside.width()) / m_layout.width;
    for (const Cell &cell : std::as_const(m_cells)) {
        if (const EditBarLayout::Place *place = m_layout.find(cell.cell)) {
            const int left = qRound(place->left * scale), right = qRound((place->left + place->width) * scale);
            cell.widget->setGeometry(inside.left() + left, inside.top(), right - left, inside.height());
        }
    }
}

void EditBarWidget::resizeEvent(QResizeEvent *event)
{
    QFrame::resizeEvent(event);
    placeCells();
}

/// With smaller letters where there is little room; what still has to be cut is told by the tooltip.
static void showWhole(QLabel &label, const QString &text)
{
    const int room = label.width() - label.indent() - 1;
    QFont font = label.parentWidget()->font();
    const int smallest = font.pixelSize() * 2 / 3;
    const auto cut = [&] { return QFontMetrics(font).elidedText(text, Qt::ElideRight, room); };
    while (font.pixelSize() > smallest && cut() != text)
        font.setPixelSize(font.pixelSize() - 1);
    const QString shown = cut();
    label.setFont(font);
    label.setText(shown);
    label.setToolTip(shown == text ? QString() : plainTip(text));
}

void EditBarWidget::fill(const PageField &field)
{
    for (const Cell &cell : std::as_const(m_cells)) {
        if (auto *label = qobject_cast<QLabel *>(cell.widget)) {
            showWhole(*label, barText(field, cell.cell));
        } else if (cell.widget == m_box && !m_box->isModified()) {
            if (const QString text = barText(field, cell.cell); m_box->text() != text) {
                m_box->setText(text);
                if (m_box->hasFocus())
                    m_box->selectAll(); // as it was
            }
            m_box->setAccessibleName(barText(field, BarCell::Name) + u": "_qs
                                     + (cell.cell == BarCell::Level ? u"Level"_qs : u"Count"_qs));
            const bool isFixed = cell.cell == BarCell::Level && isLevelFixed(field);
            m_box->setReadOnly(isFixed);
            m_box->setBackgroundRole(isFixed ? QPalette::Button : QPalette::Base);
        }
    }
}
