#pragma once

#include <QObject>

/// A button with this property destroys without a question, where people press Enter to go on.
inline constexpr char pressedBySpaceOnly[] = "pressedBySpaceOnly";

/// Enter presses the button that has the focus, also a tool button in a dialog, and outside of dialogs. Otherwise it would
/// press OK, or nothing. An event filter for the application.
class EnterKey : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
