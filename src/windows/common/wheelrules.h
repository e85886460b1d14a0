#pragma once

#include <QObject>

/// The wheel scrolls, and changes the value of a box only while that has the focus. With Ctrl it scrolls lists and tables
/// sideways. An event filter for the application.
class WheelRules : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
