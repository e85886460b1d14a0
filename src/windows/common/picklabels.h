#pragma once

#include <QWidget>

class QLabel;
struct PickStatus;

/// How many the user has picked or what they cost, and how much is wanted.
class PickLabels : public QWidget
{
public:
    /// \a name is that of the labels, with %1 for their number.
    explicit PickLabels(const QString &name);

    void showStatus(const PickStatus &status);

private:
    QLabel *m_have;
    QLabel *m_want;
};
