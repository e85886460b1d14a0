#include "answerdialog.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QGuiApplication>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>

ArrowPointer::ArrowPointer() : m_isBusy(QGuiApplication::overrideCursor())
{
    if (m_isBusy)
        QGuiApplication::setOverrideCursor(Qt::ArrowCursor);
}

ArrowPointer::~ArrowPointer()
{
    if (m_isBusy)
        QGuiApplication::restoreOverrideCursor();
}

AnswerDialog::AnswerDialog(const QString &name, const QString &title, QWidget *parent)
    : QDialog(parent), btnOkay(new QPushButton(u"&OK"_qs, this)), btnCancel(new QPushButton(u"&Cancel"_qs, this))
{
    setObjectName(name);
    setWindowTitle(title);
    btnOkay->setObjectName(u"btnOkay"_qs);
    btnCancel->setObjectName(u"btnCancel"_qs);
    btnOkay->setDefault(true);
    btnCancel->setAutoDefault(false);
    btnCancel->setFocusPolicy(Qt::TabFocus); // a click would make the field that is being typed in hand on its text
    connect(btnOkay, &QPushButton::clicked, this, &QDialog::accept);
    connect(btnCancel, &QPushButton::clicked, this, &QDialog::reject);
}

bool AnswerDialog::isAccepted()
{
    const ArrowPointer arrow;
    return exec() == Accepted;
}

QVBoxLayout *AnswerDialog::buttonColumn(const QList<QWidget *> &others) const
{
    auto *column = new QVBoxLayout;
    column->addWidget(btnOkay);
    column->addWidget(btnCancel);
    for (QWidget *other : others)
        column->addWidget(other);
    column->addStretch();
    return column;
}

void AnswerDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (focusWidget())
        return;
    for (QWidget *next = nextInFocusChain(); next != this; next = next->nextInFocusChain()) {
        const bool takesTab = next->focusPolicy() & Qt::TabFocus;
        if (takesTab && next->isEnabled() && next->isVisibleTo(this) && !qobject_cast<QPushButton *>(next)) {
            next->setFocus(Qt::TabFocusReason);
            return;
        }
    }
}

QDialogButtonBox *okayAndCancel(QDialog &dialog)
{
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, &dialog);
    buttons->button(QDialogButtonBox::Ok)->setObjectName(u"btnOkay"_qs);
    buttons->button(QDialogButtonBox::Cancel)->setObjectName(u"btnCancel"_qs);
    for (QAbstractButton *button : buttons->buttons())
        button->setIcon({}); // which some desktops add
    buttons->button(QDialogButtonBox::Cancel)->setFocusPolicy(Qt::TabFocus); // as in AnswerDialog
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    return buttons;
}

QLabel *plainLabel(const QString &text, const QString &name)
{
    auto *label = new QLabel;
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setText(QString(text).remove(u'\r'));
    return label;
}

QPlainTextEdit *scrollingText(const QString &text, const QString &name)
{
    auto *box = new QPlainTextEdit(text);
    box->setObjectName(name);
    box->setReadOnly(true);
    box->setTextInteractionFlags(box->textInteractionFlags() | Qt::TextSelectableByKeyboard);
    box->setTabChangesFocus(true);
    box->setTabStopDistance(4 * box->fontMetrics().averageCharWidth());
    return box;
}

bool isDark(const QPalette &palette)
{
    return palette.color(QPalette::Window).lightness() < 128;
}

QColor wrongColour(const QPalette &palette)
{
    return isDark(palette) ? QColor(0xff, 0x8a, 0x80) : QColor(0xc6, 0x00, 0x00);
}

QColor hintColour(const QPalette &palette)
{
    return isDark(palette) ? QColor(0xa8, 0xa8, 0xa8) : QColor(0x60, 0x60, 0x60);
}

QColor greenRowColour(const QPalette &palette)
{
    return isDark(palette) ? QColor(0x1e, 0x4a, 0x1e) : QColor(0xc0, 0xff, 0xc0);
}

QSize sizeForText(const QWidget &widget, int characters, int lines)
{
    const QFontMetrics metrics = widget.fontMetrics();
    const QSize wanted(metrics.averageCharWidth() * characters, metrics.lineSpacing() * lines);
    const QScreen *screen = widget.screen();
    return screen ? wanted.boundedTo(screen->availableSize() * 9 / 10) : wanted;
}
