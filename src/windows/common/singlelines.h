#pragma once

#include <QObject>

/// A line copied elsewhere ends with a break, which fields of one line keep and hide. Later it would divide a name in lists and
/// on sheets. As an event filter for the application, this turns breaks into blanks as they come.
class SingleLines : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
