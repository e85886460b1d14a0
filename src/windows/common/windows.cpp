#include "windows.h"

#include "inifile.h"
#include "itemtypes.h"

#include <QCloseEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScopedValueRollback>

namespace {

struct ChildWindow
{
    const char *name;
    int list; ///< the type of its traits; 0 for none
};

constexpr ChildWindow childWindows[Windows::Count] = {
    {"Attributes", ItemTypes::Attribute}, {"Advantages", ItemTypes::Advantage},
    {"Perks", ItemTypes::Perk},           {"Disadvantages", ItemTypes::Disadvantage},
    {"Quirks", ItemTypes::Quirk},         {"Skills", ItemTypes::Skill},
    {"Spells", ItemTypes::Spell},         {"Equipment", ItemTypes::Equipment},
    {"Templates", ItemTypes::Template},   {"Quick View", 0},
};

} // namespace

Windows::Windows(QMdiArea &area) : m_area(area)
{
    connect(&area, &QMdiArea::subWindowActivated, this, &Windows::activated);
}

QString Windows::name(int number)
{
    return number >= 1 && number <= Count ? QString::fromLatin1(childWindows[number - 1].name) : QString();
}

int Windows::listOf(int number)
{
    return number >= 1 && number <= Count ? childWindows[number - 1].list : 0;
}

int Windows::numberOfList(int itemType)
{
    for (int number = 1; itemType > 0 && number <= Count; ++number) {
        if (listOf(number) == itemType)
            return number;
    }
    return 0;
}

void Windows::setMaker(int number, Maker make)
{
    entry(number).make = std::move(make);
}

bool Windows::isOpen(int number) const
{
    return number >= 1 && number <= Count && entry(number).window;
}

QWidget *Windows::widget(int number) const
{
    return isOpen(number) ? entry(number).window->widget() : nullptr;
}

void Windows::show(int number)
{
    Entry &shown = entry(number);
    if (shown.window || !shown.make)
        return;
    QMdiSubWindow *window = m_area.addSubWindow(shown.make());
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowTitle(name(number));
    window->installEventFilter(this);
    shown.window = window;
    shown.isClosedByUser = false;
    window->show();
}

void Windows::open(int number)
{
    if (number < 1 || number > Count)
        return;
    show(number);
    entry(number).isClosedByUser = false;
    if (QMdiSubWindow *window = entry(number).window)
        m_area.setActiveSubWindow(window);
    Q_EMIT changed();
}

void Windows::openAll()
{
    for (int number = 1; number <= Count; ++number) {
        if (!entry(number).isClosedByUser)
            show(number);
    }
    Q_EMIT changed();
}

void Windows::closeAll()
{
    const QScopedValueRollback closing(m_isClosing, true);
    for (Entry &closed : m_entries) {
        if (QMdiSubWindow *window = closed.window)
            window->close();
        closed.window = nullptr;
    }
    m_active = 0;
    Q_EMIT changed();
}

void Windows::closeByUser(int number)
{
    if (isOpen(number))
        entry(number).window->close();
}

void Windows::toggleMaximized()
{
    if (QMdiSubWindow *window = m_area.activeSubWindow())
        window->isMaximized() ? window->showNormal() : window->showMaximized();
}

bool Windows::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Close && !m_isClosing) {
        for (Entry &closed : m_entries) {
            if (closed.window != watched)
                continue;
            closed.isClosedByUser = true;
            closed.window = nullptr;
            QMetaObject::invokeMethod(this, &Windows::changed, Qt::QueuedConnection);
        }
    }
    return QObject::eventFilter(watched, event);
}

void Windows::activated(QMdiSubWindow *window)
{
    for (int number = 1; number <= Count; ++number) {
        if (window && entry(number).window == window)
            m_active = number;
    }
    Q_EMIT changed();
}

void Windows::read(const IniFile &settings)
{
    for (int number = 1; number <= Count; ++number)
        entry(number).isClosedByUser = settings.number(u"MainWindows", u"Win"_qs + QString::number(number), 0) != 0;
}

void Windows::write(IniFile &settings) const
{
    for (int number = 1; number <= Count; ++number)
        settings.setNumber(u"MainWindows", u"Win"_qs + QString::number(number), entry(number).isClosedByUser ? -1 : 0);
}
