#pragma once

#include <QSpinBox>

/// The whole number that a text begins with, halves to the even neighbour, and the nearest that fits.
int typedWhole(const QString &text, int least, int most);

/// Takes whatever is typed, and shows what it made of that when the user leaves it.
class WholeNumberBox : public QSpinBox
{
public:
    WholeNumberBox();

protected:
    QValidator::State validate(QString &, int &) const override { return QValidator::Acceptable; }
    int valueFromText(const QString &text) const override { return typedWhole(text, minimum(), maximum()); }
};
