#pragma once

#include <QObject>

/// With Ctrl the wheel scrolls lists and tables sideways. An event filter for the application.
class SidewaysWheel : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
