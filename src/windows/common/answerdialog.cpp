#include "answerdialog.h"

#include "pictures.h"
#include "richtexteditor.h"
#include "typedvalues.h"

#include <QGuiApplication>
#include <QLabel>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScreen>
#include <QShowEvent>
#include <QTextDocument>
#include <QToolButton>

#include <algorithm>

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
    : QDialog(parent), m_okay(named(u"btnOkay"_qs, new QPushButton(u"&OK"_qs, this))),
      m_cancel(named(u"btnCancel"_qs, new QPushButton(u"&Cancel"_qs, this)))
{
    setObjectName(name);
    setWindowTitle(title);
    m_okay->setDefault(true);
    m_cancel->setFocusPolicy(Qt::TabFocus); // a click would make the field that is being typed in hand on its text
    connect(m_okay, &QPushButton::clicked, this, &AnswerDialog::accept);
    connect(m_cancel, &QPushButton::clicked, this, &AnswerDialog::reject);
}

bool AnswerDialog::isAccepted()
{
    const ArrowPointer arrow;
    return exec() == Accepted;
}

void AnswerDialog::accept()
{
    TypedValues::store();
    if (takeOver())
        QDialog::accept();
}

bool AnswerDialog::hasLongText() const
{
    return m_hasEditorsWork || std::ranges::any_of(findChildren<RichTextEditor *>(), &RichTextEditor::wasEdited);
}

bool AnswerDialog::mayDropTexts()
{
    return !hasLongText()
        || QMessageBox::question(this, windowTitle(), u"Close the window without storing what you typed?"_qs,
                                 QMessageBox::Yes | QMessageBox::No, QMessageBox::No)
        == QMessageBox::Yes;
}

void AnswerDialog::reject()
{
    if (mayDropTexts())
        QDialog::reject();
}

void AnswerDialog::goOnToOkay()
{
    if (qobject_cast<QPushButton *>(focusWidget()))
        focusOkay();
}

void AnswerDialog::goOnAfterEditor(bool hasChanged)
{
    m_hasEditorsWork |= hasChanged;
    goOnToOkay();
}

void AnswerDialog::focusOkay() { m_okay->setFocus(); }

void AnswerDialog::done(int result)
{
    if (m_place)
        m_place->save(*this);
    QDialog::done(result);
    // Right after a question the window system may still see the focus in here: then no key would reach the window below.
    if (parentWidget())
        parentWidget()->activateWindow();
}

void AnswerDialog::keepPlace(const WindowPlace &place)
{
    m_place = place;
    place.restore(*this);
}

QVBoxLayout *AnswerDialog::buttonColumn(const QList<QWidget *> &others) const
{
    auto *column = inColumn({m_okay, m_cancel});
    for (QWidget *other : others)
        column->addWidget(other);
    column->addStretch();
    return column;
}

QHBoxLayout *AnswerDialog::buttonRow(const QList<QWidget *> &others) const
{
    auto *row = new QHBoxLayout;
    for (QWidget *other : others)
        row->addWidget(other);
    row->addStretch();
    row->addWidget(m_okay);
    row->addWidget(m_cancel);
    return row;
}

void AnswerDialog::setContent(QWidget *content, const QList<QWidget *> &others) { setContent(inColumn({content}), others); }

void AnswerDialog::setContent(QLayout *content, const QList<QWidget *> &others)
{
    setLayout(inRow({{content, 1}, buttonColumn(others)}));
}

void AnswerDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (event->spontaneous() || focusWidget())
        return; // one that was minimized may have a dialog of its own by now
    for (QWidget *next = nextInFocusChain(); next != this; next = next->nextInFocusChain()) {
        const bool takesTab = next->focusPolicy() & Qt::TabFocus;
        if (takesTab && next->isEnabled() && next->isVisibleTo(this) && !qobject_cast<QPushButton *>(next)) {
            next->setFocus(Qt::TabFocusReason);
            return;
        }
    }
}

bool AnswerDialog::event(QEvent *event)
{
    const bool isDone = QDialog::event(event);
    const bool mayNeedMore = event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest;
    // Qt itself keeps to the height that texts have in their best width.
    if (mayNeedMore && layout() && layout()->hasHeightForWidth())
        setMinimumHeight(std::min(layout()->totalHeightForWidth(width()), screen()->availableSize().height() * 9 / 10));
    return isDone;
}

void setNames(QWidget &widget, const QString &name, const QString &spoken)
{
    widget.setObjectName(name);
    widget.setAccessibleName(spoken);
}

QLabel *labelFor(QWidget *field, const QString &text)
{
    auto *label = new QLabel(text);
    label->setBuddy(field);
    return label;
}

QToolButton *pictureButton(const QString &name, const QString &pictureName, const QString &tip, QWidget *parent)
{
    auto *button = new QToolButton(parent);
    setNames(*button, name, tip);
    button->setIcon(picture(pictureName));
    button->setToolTip(tip);
    return button;
}

void makeBold(QWidget &widget)
{
    QFont bold = widget.font();
    bold.setBold(true);
    widget.setFont(bold);
}

QString plainTip(const QString &text) { return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text) : text; }

QLabel *plainLabel(const QString &text, const QString &name)
{
    auto *label = named(name, new QLabel);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setText(QString(text).remove(u'\r'));
    return label;
}

QPlainTextEdit *scrollingText(const QString &text, const QString &name)
{
    auto *box = named(name, new QPlainTextEdit(text));
    box->setReadOnly(true);
    box->setTextInteractionFlags(box->textInteractionFlags() | Qt::TextSelectableByKeyboard);
    box->setTabChangesFocus(true);
    box->setTabStopDistance(4 * box->fontMetrics().averageCharWidth());
    return box;
}

QString withoutAccessKey(QString text) { return text.replace(u'&', u"&&"_qs); }

bool isDark(const QPalette &palette) { return palette.color(QPalette::Window).lightness() < 128; }

QColor wrongColour(const QPalette &palette) { return isDark(palette) ? QColor(0xff, 0x8a, 0x80) : QColor(0xc6, 0x00, 0x00); }

static QPalette withText(const QColor &colour)
{
    QPalette palette;
    palette.setColor(QPalette::WindowText, colour);
    return palette;
}

void showAsWrong(QWidget &label, bool isWrong)
{
    label.setPalette(isWrong ? withText(wrongColour(label.palette())) : QPalette());
}

QColor hintColour(const QPalette &palette) { return isDark(palette) ? QColor(0xa8, 0xa8, 0xa8) : QColor(0x60, 0x60, 0x60); }

void showAsHint(QWidget &label) { label.setPalette(withText(hintColour(label.palette()))); }

QColor greenRowColour(const QPalette &palette) { return isDark(palette) ? QColor(0x1e, 0x4a, 0x1e) : QColor(0xc0, 0xff, 0xc0); }

QSize sizeForText(const QWidget &widget, int characters, int lines)
{
    const QFontMetrics metrics = widget.fontMetrics();
    const QSize wanted(metrics.averageCharWidth() * characters, metrics.lineSpacing() * lines);
    const QScreen *screen = widget.screen();
    return screen ? wanted.boundedTo(screen->availableSize() * 9 / 10) : wanted;
}
