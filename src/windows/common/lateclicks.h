#pragma once

#include <QObject>

/// A button that is pressed by its access key clicks a moment later, and one that is held clicks again and again. When a
/// dialog has opened meanwhile, those clicks are dropped: they would change what the dialog is about. An event filter for
/// the application.
class LateClicks : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
