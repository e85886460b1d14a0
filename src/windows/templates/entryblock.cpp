#include "entryblock.h"

#include "answerdialog.h"
#include "pictures.h"
#include "quietfields.h"
#include "traitlist.h"

#include <QComboBox>
#include <QDragEnterEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSignalBlocker>
#include <QToolButton>

static QToolButton *toolButton(const QString &pictureName, const QString &tip)
{
    auto *button = new QToolButton;
    button->setIcon(picture(pictureName));
    button->setToolTip(tip);
    button->setAccessibleName(tip);
    button->setAutoRaise(true);
    return button;
}

EntryBlock::EntryBlock(const QString &name, const QList<Column> &columns, const Texts &texts, QWidget *parent)
    : QFrame(parent), m_columns(columns), m_headings(new QWidget)
{
    setObjectName(name);
    setAcceptDrops(!texts.hint.isEmpty());
    m_layout = new QVBoxLayout(this);
    m_layout->setContentsMargins({});
    auto *headings = new QHBoxLayout(m_headings);
    headings->setContentsMargins({});
    for (const Column &column : columns)
        headings->addWidget(new QLabel(column.heading), column.share);
    m_layout->addWidget(plainLabel(texts.caption));
    m_layout->addWidget(m_headings);
    m_rowLayout = new QVBoxLayout;
    m_rowLayout->setSpacing(2);
    m_layout->addLayout(m_rowLayout);
    m_buttons = new QHBoxLayout;
    m_layout->addLayout(m_buttons);
    m_buttons->addStretch();
    if (!texts.hint.isEmpty()) {
        auto *label = plainLabel(texts.hint);
        label->setForegroundRole(QPalette::PlaceholderText);
        m_layout->addWidget(label);
    }
    addButton(u"NEW"_qs, tr("New line"), texts.newTip, [this] {
        addRow();
        m_rows.last().boxes.first()->setFocus();
    });
    m_headings->hide();
}

void EntryBlock::addButton(const QString &name, const QString &text, const QString &tip, const std::function<void()> &act)
{
    auto *button = new QToolButton;
    button->setObjectName(name);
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
    keepFromWheel(*box);
    connect(box, &QComboBox::editTextChanged, box, [box](const QString &typed) { tellWholeText(box, typed); });
    connect(box, &QComboBox::editTextChanged, this, &EntryBlock::edited);
    return box;
}

QString EntryBlock::textOf(const QWidget *box)
{
    const auto *combo = qobject_cast<const QComboBox *>(box);
    return combo ? combo->currentText() : static_cast<const QLineEdit *>(box)->text();
}

void EntryBlock::addRow(const QStringList &texts)
{
    Row row{new QWidget, {}};
    auto *layout = new QHBoxLayout(row.widget);
    layout->setContentsMargins({});
    layout->setSpacing(2);
    for (qsizetype i = 0; i < m_columns.size(); ++i) {
        QWidget *box = makeBox(m_columns[i], texts.value(i));
        box->setAccessibleName(m_columns[i].heading);
        layout->addWidget(box, m_columns[i].share);
        row.boxes += box;
    }
    QWidget *const widget = row.widget;
    if (m_separators.contains(texts.value(0).trimmed(), Qt::CaseInsensitive)) {
        row.boxes.first()->setEnabled(false);
        for (QWidget *box : row.boxes.sliced(1))
            box->hide();
    }
    QToolButton *removing = toolButton(u"delete"_qs, tr("Delete this item."));
    removing->setObjectName(u"btnDelete"_qs);
    connect(removing, &QToolButton::clicked, this, [this, widget] { remove(widget); });
    layout->addWidget(removing);
    m_rowLayout->addWidget(row.widget);
    m_rows += row;
    m_headings->show();
    Q_EMIT edited();
}

void EntryBlock::remove(QWidget *widget)
{
    widget->hide();
    widget->deleteLater(); // one of its buttons was clicked
    m_rows.removeIf([widget](const Row &row) { return row.widget == widget; });
    m_headings->setVisible(!m_rows.isEmpty());
    Q_EMIT edited();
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

void EntryBlock::dragEnterEvent(QDragEnterEvent *event)
{
    if (!TraitList::draggedKeys(event->mimeData()).isEmpty())
        event->acceptProposedAction();
}

void EntryBlock::dropEvent(QDropEvent *event)
{
    event->acceptProposedAction();
    Q_EMIT traitsDropped(TraitList::draggedKeys(event->mimeData()));
}
