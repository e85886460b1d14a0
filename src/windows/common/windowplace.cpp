#include "windowplace.h"

#include "folders.h"
#include "inifile.h"

#include <QApplication>
#include <QScreen>
#include <QStyle>
#include <QWidget>

#include <algorithm>

namespace {
enum State { Normal = 0, Minimized = 1, Maximized = 2 };
} // namespace

QRect onAScreen(QRect place)
{
    const QScreen *screen = QGuiApplication::screenAt(place.center());
    if (!screen)
        screen = QGuiApplication::primaryScreen();
    QRect room = screen->availableGeometry();
    room.setTop(room.top()
                + QApplication::style()->pixelMetric(QStyle::PM_TitleBarHeight)); // the frame's, outside the window's own place
    place.setSize(place.size().boundedTo(room.size()));
    place.moveLeft(std::clamp(place.left(), room.left(), room.right() + 1 - place.width()));
    place.moveTop(std::clamp(place.top(), room.top(), room.bottom() + 1 - place.height()));
    return place;
}

bool WindowPlace::isKept() const { return IniFile(folders().settingsFile()).contains(section, prefix + u"Width"_qs); }

QRect WindowPlace::placeToday(const IniFile &settings, const QWidget &window) const
{
    const QRect now = window.geometry();
    if (!settings.contains(section, prefix + u"Width"_qs))
        return now;
    const auto pixels = [&](const char *name, int otherwise) {
        const QString key = prefix + QLatin1String(name);
        return settings.contains(section, key) ? settings.number(section, key) / twipsPerPixel : otherwise;
    };
    const QSize size(pixels("Width", now.width()), pixels("Height", now.height()));
    const QPoint corner(pixels("Left", now.x()), pixels("Top", now.y()));
    return onAScreen({corner, size.expandedTo(window.minimumSizeHint())});
}

void WindowPlace::restore(QWidget &window, bool maximizedAtFirst) const
{
    const IniFile settings(folders().settingsFile());
    if (settings.contains(section, prefix + u"Width"_qs))
        window.setGeometry(placeToday(settings, window));
    if (hasState && settings.number(section, prefix + u"State"_qs, maximizedAtFirst ? Maximized : Normal) == Maximized)
        window.setWindowState(Qt::WindowMaximized);
}

void WindowPlace::save(const QWidget &window) const
{
    const QRect place = window.normalGeometry().isValid() ? window.normalGeometry() : window.geometry();
    changeIniFile(folders().settingsFile(), [&](IniFile &settings) {
        if (hasState)
            settings.setNumber(section, prefix + u"State"_qs, window.isMaximized() ? Maximized : Normal);
        // What only a smaller screen has changed comes back on a larger one.
        const QRect fitted = placeToday(settings, window);
        const auto keep = [&](const char *name, int (QRect::*value)() const) {
            const QString key = prefix + QLatin1String(name);
            if (!settings.contains(section, key) || (place.*value)() != (fitted.*value)())
                settings.setNumber(section, key, (place.*value)() * twipsPerPixel);
        };
        keep("Top", &QRect::top);
        keep("Left", &QRect::left);
        keep("Height", &QRect::height);
        keep("Width", &QRect::width);
    });
}
