#pragma once

#include <QWidget>

/// Two small buttons, one above the other, that raise and lower something. They repeat while they are held.
class StepButtons : public QWidget
{
    Q_OBJECT

public:
    explicit StepButtons(QWidget *parent = nullptr);

Q_SIGNALS:
    void stepped(int by);
};
