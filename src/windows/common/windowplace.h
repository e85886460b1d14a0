#pragma once

#include "twips.h"

#include <QString>

class IniFile;
class QRect;
class QWidget;

/// The nearest place where the whole window with its title can be seen.
QRect onAScreen(QRect place);

/// Where a window stood last, kept among the settings: WindowPlace{u"WindowPos"_qs, u"Preview"_qs} uses "PreviewTop",
/// "PreviewLeft", "PreviewHeight", "PreviewWidth" and "PreviewState".
struct WindowPlace
{
    QString section;
    QString prefix;
    bool hasState = true; ///< whether the window can be maximized

    /// Whether the window stood anywhere yet.
    bool isKept() const;
    /// For a window that isn't shown yet. It comes back on a screen that is there, and never minimized. Where nothing is
    /// kept it stays as it is, or is maximized.
    void restore(QWidget &window, bool maximizedAtFirst = false) const;
    /// The place when it was last neither maximized nor minimized.
    void save(const QWidget &window) const;

private:
    /// What is kept, as it fits onto the screens that are there.
    QRect placeToday(const IniFile &settings, const QWidget &window) const;
};
