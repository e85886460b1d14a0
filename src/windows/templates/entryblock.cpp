#include "entryblock.h"

#include "answerdialog.h"
#include "enterkey.h"
#include "quietfields.h"
#include "taborder.h"
#include "texts.h"
#include "traitlist.h"

#include <QComboBox>
#include <QDropEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSignalBlocker>
#include <QToolButton>

#include <algorithm>
#include <memory>

constexpr int rowSpacing = 2;

static QToolButton *removeButton()
{
    QToolButton *button = pictureButton(u"btnDelete"_qs, u"delete"_qs, u"Delete this item."_qs);
    button->setAutoRaise(true);
    button->setProperty(pressedBySpaceOnly, true); // Tab leads here from the last box of the line
    return button;
}

EntryBlock::EntryBlock(const QString &name, const QList<Column> &columns, const Texts &texts, QWidget *parent)
    : QFrame(parent), m_columns(columns), m_headings(new QWidget)
{
    setObjectName(name);
    m_layout = marginless<QVBoxLayout>(this);
    auto *headings = marginless<QHBoxLayout>(m_headings);
    headings->setSpacing(rowSpacing);
    for (const Column &column : columns) {
        if (!column.before.isEmpty())
            headings->addSpacing(fontMetrics().horizontalAdvance(column.before) + rowSpacing);
        auto *heading = plainLabel(column.heading);
        QSizePolicy policy(QSizePolicy::Ignored, QSizePolicy::Preferred); // as wide as the boxes below
        policy.setHeightForWidth(true);
        heading->setSizePolicy(policy);
        headings->addWidget(heading, column.share, Qt::AlignBottom);
    }
    const std::unique_ptr<QToolButton> removing(removeButton());
    headings->addSpacing(removing->sizeHint().width());
    m_layout->addWidget(plainLabel(texts.caption));
    m_layout->addWidget(m_headings);
    m_rowLayout = new QVBoxLayout;
    m_rowLayout->setSpacing(rowSpacing);
    m_layout->addLayout(m_rowLayout);
    m_buttons = new QHBoxLayout;
    m_layout->addLayout(m_buttons);
    m_buttons->addStretch();
    if (!texts.hint.isEmpty()) {
        auto *label = plainLabel(texts.hint);
        showAsHint(*label);
        m_layout->addWidget(label);
    }
    addButton(u"NEW"_qs, u"New line"_qs, texts.newTip, [this] {
        addRow();
        m_rows.last().boxes.first()->setFocus();
    });
    m_headings->hide();
}

void EntryBlock::addButton(const QString &name, const QString &text, const QString &tip, const std::function<void()> &act)
{
    auto *button = named(name, new QToolButton);
    button->setText(text);
    button->setToolTip(tip);
    connect(button, &QToolButton::clicked, this, act);
    m_buttons->insertWidget(m_buttons->count() - 1, button);
}

/// A text may be longer than its box. As rich text the tip takes several lines.
static void tellWholeText(QWidget *box, const QString &text)
{
    box->setToolTip(text.isEmpty() ? QString() : u"<p>"_qs + text.toHtmlEscaped() + u"</p>"_qs);
}

QWidget *EntryBlock::makeBox(const Column &column, const QString &text)
{
    if (column.choices.isEmpty()) {
        auto *box = new QLineEdit(text);
        box->setCursorPosition(0);
        tellWholeText(box, text);
        selectWithFocus(*box);
        connect(box, &QLineEdit::textChanged, box, [box](const QString &typed) { tellWholeText(box, typed); });
        connect(box, &QLineEdit::textChanged, this, &EntryBlock::edited);
        return box;
    }
    auto *box = new QComboBox;
    box->setEditable(true);
    box->addItems(column.choices);
    box->setEditText(text);
    tellWholeText(box, text);
    connect(box, &QComboBox::editTextChanged, box, [box](const QString &typed) { tellWholeText(box, typed); });
    connect(box, &QComboBox::editTextChanged, this, &EntryBlock::edited);
    return box;
}

QString EntryBlock::textOf(const QWidget *box)
{
    const auto *combo = qobject_cast<const QComboBox *>(box);
    return combo ? combo->currentText() : static_cast<const QLineEdit *>(box)->text();
}

qsizetype EntryBlock::separatorOf(const QString &text) const
{
    const auto found = std::ranges::find_if(m_separators,
                                            [&](const QString &known) { return equalsNoCase(known, trimBlanks(text)); });
    return found == m_separators.end() ? -1 : found - m_separators.begin();
}

/// The stronger a separator divides, the stronger is its colour.
static QLabel *separatorLabel(const QString &text, qsizetype strength)
{
    auto *label = new QLabel(text);
    label->setAutoFillBackground(true);
    label->setMargin(2);
    QPalette colours = label->palette();
    colours.setColor(QPalette::Window, strength == 0 ? QColor(255, 192, 192) : QColor(255, 128, 128));
    colours.setColor(QPalette::WindowText, Qt::black);
    label->setPalette(colours);
    return label;
}

void EntryBlock::addRow(const QStringList &texts)
{
    Row row{new QWidget, {}};
    auto *layout = marginless<QHBoxLayout>(row.widget);
    layout->setSpacing(rowSpacing);
    for (qsizetype i = 0; i < m_columns.size(); ++i) {
        QWidget *box = makeBox(m_columns[i], texts.value(i));
        box->setAccessibleName(m_columns[i].heading);
        if (!m_columns[i].before.isEmpty())
            layout->addWidget(new QLabel(m_columns[i].before));
        layout->addWidget(box, m_columns[i].share);
        row.boxes += box;
    }
    QWidget *const widget = row.widget;
    if (const qsizetype separator = separatorOf(texts.value(0)); separator >= 0) {
        for (QWidget *box : row.boxes)
            box->hide();
        layout->addWidget(separatorLabel(m_separators[separator], separator), 1);
    }
    QToolButton *removing = removeButton();
    connect(removing, &QToolButton::clicked, this, [this, widget] { remove(widget); });
    layout->addWidget(removing);
    m_rowLayout->addWidget(row.widget);
    m_rows += row;
    colourRows();
    m_headings->show();
    if (isVisible())
        setTabOrderAsLaidOut(*window());
    Q_EMIT edited();
}

void EntryBlock::remove(QWidget *widget)
{
    widget->hide();
    widget->deleteLater(); // one of its buttons was clicked
    m_rows.removeIf([widget](const Row &row) { return row.widget == widget; });
    colourRows();
    m_headings->setVisible(!m_rows.isEmpty());
    Q_EMIT edited();
}

/// Every second row is green, so that the eye stays in its line.
void EntryBlock::colourRows()
{
    for (qsizetype i = 0; i < m_rows.size(); ++i) {
        QPalette colours;
        if (i % 2 == 1)
            colours.setColor(QPalette::Base, greenRowColour(palette())); // of the boxes
        m_rows[i].widget->setPalette(colours);
    }
}

void EntryBlock::setRows(const QList<QStringList> &rows)
{
    {
        const QSignalBlocker silent(this);
        while (!m_rows.isEmpty())
            remove(m_rows.last().widget);
        for (const QStringList &row : rows)
            addRow(row);
    }
    Q_EMIT edited();
}

QList<QStringList> EntryBlock::rows() const
{
    QList<QStringList> rows;
    for (const Row &row : m_rows) {
        QStringList texts;
        for (const QWidget *box : row.boxes)
            texts += textOf(box);
        rows += texts;
    }
    return rows;
}

void EntryBlock::setChoices(int column, const QStringList &choices)
{
    m_columns[column].choices = choices;
    for (const Row &row : std::as_const(m_rows)) {
        auto *box = qobject_cast<QComboBox *>(row.boxes[column]);
        if (!box)
            continue;
        const QSignalBlocker silent(box);
        const QString text = box->currentText();
        box->clear();
        box->addItems(choices);
        box->setEditText(text);
    }
}

void EntryBlock::takeDropsOn(QWidget &frame)
{
    frame.setAcceptDrops(true);
    frame.installEventFilter(this);
}

bool EntryBlock::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::DragEnter && event->type() != QEvent::Drop)
        return QFrame::eventFilter(watched, event);
    auto *drag = static_cast<QDropEvent *>(event);
    const QStringList keys = TraitList::draggedKeys(drag->mimeData());
    if (!keys.isEmpty())
        drag->acceptProposedAction();
    if (event->type() == QEvent::Drop)
        Q_EMIT traitsDropped(keys);
    return true;
}
