#pragma once

#include <QObject>
#include <QPointer>

class QLineEdit;

/// A double-click selects a word, and of -75 only 75: who then types -40 has --40, which is no number. As an event filter for the
/// application, this selects numbers whole.
class WholeNumbers : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    QPointer<QLineEdit> m_field; ///< where a double-click is under way
};
