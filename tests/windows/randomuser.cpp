#include "randomuser.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QHeaderView>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QMessageBox>
#include <QTabBar>
#include <QTest>
#include <QTextEdit>
#include <QWheelEvent>
#include <QWindow>

namespace {

// clang-format off
const QStringList texts{
    u"7"_qs, u"12"_qs, u"-3"_qs, u"+5"_qs, u"0"_qs, u"1.5"_qs, u"1,5"_qs, u"99999999999"_qs, u"+10%"_qs, u"x2"_qs, u"$1,200"_qs, u"3 kg"_qs,
    u"a"_qs, u"Sword"_qs, u"Ælfgar “the Odd” Ñuñez €"_qs, u"Magic, Melee (fast)"_qs, u"DX+2"_qs, u"DX/A"_qs, u"sw+1 cut"_qs,
    u"SK:Broadsword-2"_qs, u"10/25/1024"_qs, u"=+1 to ST:DX"_qs, u"ST:DX"_qs, u"+2 to CL:Talent, -1 to SK:Stealth"_qs, u"%level*2"_qs,
    u"@if(%level>2 then 3 else 1)"_qs, u")("_qs, u"((("_qs, u"{a, b"_qs, u"}"_qs, u"\""_qs, u"'"_qs, u"a|b"_qs, u"<b>&amp;"_qs, u"%"_qs, u"*?[a"_qs,
    u"\\"_qs, u" "_qs, QString(300, u'w'),
};
// clang-format on

constexpr int keys[] = {
    Qt::Key_Tab,   Qt::Key_Tab,    Qt::Key_Tab,    Qt::Key_Backtab, Qt::Key_Return,    Qt::Key_Return,
    Qt::Key_Space, Qt::Key_Escape, Qt::Key_Up,     Qt::Key_Down,    Qt::Key_Down,      Qt::Key_Left,
    Qt::Key_Right, Qt::Key_Home,   Qt::Key_End,    Qt::Key_PageUp,  Qt::Key_PageDown,  Qt::Key_Delete,
    Qt::Key_Plus,  Qt::Key_Minus,  Qt::Key_Insert, Qt::Key_Enter,   Qt::Key_Backspace, Qt::Key_Menu,
    Qt::Key_F1,    Qt::Key_F2,     Qt::Key_F3,     Qt::Key_F4,      Qt::Key_F5,        Qt::Key_F6,
    Qt::Key_F7,    Qt::Key_F8,     Qt::Key_F9,     Qt::Key_F10,     Qt::Key_F11,       Qt::Key_F12,
};

template<class... Kinds>
bool isOneOf(const QWidget &widget)
{
    return (qobject_cast<const Kinds *>(&widget) || ...);
}

bool isControl(const QWidget &widget)
{
    const QWidget *owner = widget.parentWidget();
    return isOneOf<QAbstractButton, QAbstractSpinBox, QAbstractSlider, QComboBox, QLineEdit, QMenuBar, QTabBar>(widget)
        || (owner && isOneOf<QAbstractItemView, QTextEdit, QHeaderView>(*owner) && !widget.objectName().isEmpty());
}

QString nameOf(const QWidget &widget)
{
    const QWidget *named = &widget;
    while (named->parentWidget() && (named->objectName().isEmpty() || named->objectName().startsWith(u"qt_")))
        named = named->parentWidget();
    const auto *button = qobject_cast<const QAbstractButton *>(&widget);
    return QString::fromLatin1(widget.metaObject()->className()) + u' ' + named->objectName() + u" in "_qs
        + QString::fromLatin1(widget.window()->metaObject()->className()) + u' ' + widget.window()->objectName()
        + (button ? u" \""_qs + button->text() + u'"' : QString());
}

} // namespace

QWidget *RandomUser::window()
{
    if (QWidget *popup = QApplication::activePopupWidget())
        return popup;
    if (QWidget *dialog = QApplication::activeModalWidget())
        return dialog;
    QWidgetList windows;
    for (QWidget *each : QApplication::topLevelWidgets()) {
        if (each->isVisible() && each->windowHandle() && each->windowType() != Qt::ToolTip)
            windows += each;
    }
    if (windows.isEmpty())
        return nullptr;
    // In an order that doesn't depend on addresses, the largest first: most of the work is done there.
    std::ranges::sort(windows, std::greater(),
                      [](const QWidget *each) { return std::pair(each->width() * each->height(), nameOf(*each)); });
    return windows[below(3) ? 0 : below(int(windows.size()))];
}

QWidget *RandomUser::target(QWidget &window)
{
    QWidgetList controls;
    QWidgetList all{&window};
    for (QWidget *each : window.findChildren<QWidget *>()) {
        if (each->window() != &window || !each->isVisible() || !each->isEnabled() || each->visibleRegion().isEmpty())
            continue;
        all += each;
        if (isControl(*each))
            controls += each;
    }
    const QWidgetList &from = controls.isEmpty() || below(8) == 0 ? all : controls;
    return from[below(int(from.size()))];
}

QPoint RandomUser::placeIn(QWidget &widget)
{
    const auto anywhereIn = [&](const QRect &box) {
        return box.topLeft() + QPoint(below(std::max(1, box.width())), below(std::max(1, box.height())));
    };
    if (const auto *menu = qobject_cast<QMenu *>(&widget); menu && !menu->actions().isEmpty())
        return menu->actionGeometry(menu->actions().at(below(int(menu->actions().size())))).center();
    if (const auto *bar = qobject_cast<QMenuBar *>(&widget); bar && !bar->actions().isEmpty())
        return bar->actionGeometry(bar->actions().at(below(int(bar->actions().size())))).center();
    const QRect seen = widget.visibleRegion().boundingRect();
    const auto *view = qobject_cast<const QAbstractItemView *>(widget.parentWidget());
    QPoint place = anywhereIn(seen);
    for (int attempt = 0; view && attempt < 10 && !view->indexAt(place).isValid(); ++attempt)
        place = anywhereIn(seen);
    return place;
}

void RandomUser::click(QWidget &widget, QPoint place, Qt::MouseButton button, Qt::KeyboardModifiers modifiers, int times)
{
    QWindow *handle = widget.window()->windowHandle();
    const QPointF local = widget.mapTo(widget.window(), place);
    const QPointF global = widget.mapToGlobal(place);
    m_time += 2000;
    qt_handleMouseEvent(handle, local, global, Qt::NoButton, Qt::NoButton, QEvent::MouseMove, modifiers, m_time);
    for (int i = 0; i < times; ++i) {
        qt_handleMouseEvent(handle, local, global, button, button, QEvent::MouseButtonPress, modifiers, m_time += 10);
        qt_handleMouseEvent(handle, local, global, Qt::NoButton, button, QEvent::MouseButtonRelease, modifiers, m_time += 10);
    }
}

void RandomUser::drag(QWidget &widget, QPoint from, QPoint to)
{
    QWindow *handle = widget.window()->windowHandle();
    const auto send = [&](QPoint place, Qt::MouseButtons held, Qt::MouseButton button, QEvent::Type type) {
        qt_handleMouseEvent(handle, widget.mapTo(widget.window(), place), widget.mapToGlobal(place), held, button, type, {},
                            m_time += 20);
    };
    m_time += 2000;
    send(from, Qt::LeftButton, Qt::LeftButton, QEvent::MouseButtonPress);
    for (int step = 1; step <= 4; ++step)
        send(from + (to - from) * step / 4, Qt::LeftButton, Qt::NoButton, QEvent::MouseMove);
    send(to, Qt::NoButton, Qt::LeftButton, QEvent::MouseButtonRelease);
}

void RandomUser::press(QWidget &widget, int key, Qt::KeyboardModifiers modifiers, const QString &text)
{
    QWindow *handle = widget.window()->windowHandle();
    qt_handleKeyEvent(handle, QEvent::KeyPress, key, modifiers, text);
    qt_handleKeyEvent(handle, QEvent::KeyRelease, key, modifiers, text);
}

void RandomUser::type(QWidget &widget, const QString &text)
{
    for (const QChar letter : text)
        press(widget, letter.unicode() < 128 ? letter.toUpper().unicode() : 0,
              letter.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, letter);
}

QString RandomUser::act()
{
    QWidget *top = window();
    if (!top || !top->windowHandle())
        return u"nothing to act on"_qs;
    if (!top->isActiveWindow() && top->windowType() != Qt::Popup) {
        top->activateWindow(); // keys would still reach another one
        return u"activate "_qs + nameOf(*top);
    }
    QWidget &widget = *target(*top);
    const QPoint place = placeIn(widget);
    const QString there = nameOf(widget) + u" at %1,%2"_qs.arg(place.x()).arg(place.y());
    const int what = below(100);
    if (what < 50) {
        click(widget, place, Qt::LeftButton, {});
        return u"click "_qs + there;
    }
    if (what < 56) {
        click(widget, place, Qt::LeftButton, {}, 2);
        return u"double click "_qs + there;
    }
    if (what < 62) {
        click(widget, place, Qt::RightButton, {});
        return u"right click "_qs + there;
    }
    if (what < 65) {
        const Qt::KeyboardModifier modifier = below(2) ? Qt::ControlModifier : Qt::ShiftModifier;
        click(widget, place, Qt::LeftButton, modifier);
        return u"click with %1 "_qs.arg(modifier, 0, 16) + there;
    }
    if (what < 69) {
        const QPoint to = below(2) ? placeIn(widget) : widget.mapFrom(top, placeIn(*top));
        drag(widget, place, to);
        return u"drag %1 to %2,%3"_qs.arg(there).arg(to.x()).arg(to.y());
    }
    if (what < 72) {
        const int turn = below(2) ? 120 : -120;
        const Qt::KeyboardModifier modifier = below(4) ? Qt::NoModifier : Qt::ControlModifier;
        QApplication::postEvent(&widget,
                                new QWheelEvent(place, widget.mapToGlobal(place), {}, {0, turn}, {}, modifier, Qt::NoScrollPhase,
                                                false));
        return u"wheel %1 "_qs.arg(turn) + there;
    }
    QWidget *focused = QApplication::focusWidget();
    const QString to = focused ? u" to "_qs + nameOf(*focused) : QString();
    if (what < 86) {
        const QString text = texts[below(int(texts.size()))];
        if (below(2))
            press(*top, Qt::Key_A, Qt::ControlModifier);
        type(*top, text);
        return u"type '%1'"_qs.arg(text.left(40)) + to;
    }
    if (what < 90) {
        const int letter = Qt::Key_A + below(26);
        const Qt::KeyboardModifiers modifiers = below(3) ? Qt::ControlModifier : Qt::AltModifier;
        press(*top, letter, modifiers);
        return u"press %1 with %2"_qs.arg(QChar(letter)).arg(int(modifiers), 0, 16) + to;
    }
    const int key = keys[below(int(std::size(keys)))];
    press(*top, key);
    return u"press "_qs + QKeySequence(key).toString() + to;
}

QString RandomUser::leave()
{
    QWidget *popup = QApplication::activePopupWidget();
    QWidget *dialog = QApplication::activeModalWidget();
    QWidget *top = popup ? popup : dialog;
    if (top != m_left)
        m_leaving = 0;
    m_left = top;
    ++m_leaving;
    if (!top) { // a drag that waits for the button
        if (QWidget *any = window())
            press(*any, Qt::Key_Escape);
        return u"leave nothing"_qs;
    }
    if (const auto *question = qobject_cast<QMessageBox *>(top); question && question->button(QMessageBox::Yes)) {
        question->button(QMessageBox::Yes)->click(); // else it keeps its window open
        return u"say yes"_qs;
    }
    if (m_leaving < 5) {
        press(*top, Qt::Key_Escape);
        return u"leave "_qs + nameOf(*top);
    }
    top->close();
    return u"close "_qs + nameOf(*top);
}
