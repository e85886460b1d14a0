#pragma once

#include "answerdialog.h"

class QLineEdit;
struct CharacterValues;

/// Height, weight, age, appearance and race, in the user's words.
class AppearanceDialog : public AnswerDialog
{
public:
    AppearanceDialog(const CharacterValues &values, QWidget *parent);

    void store(CharacterValues &values) const;
    bool hasLongText() const override;

private:
    QList<QLineEdit *> m_boxes;
};
