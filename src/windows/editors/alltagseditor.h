#pragma once

#include "answerdialog.h"

class KIVCharacter;
class QListWidget;
class QPlainTextEdit;
class clsItem;

/// Every tag of a trait, whatever it means.
class AllTagsEditor : public AnswerDialog
{
public:
    AllTagsEditor(clsItem &item, QWidget *parent);

private:
    /// Fills the list and goes to the tag.
    void showTags(const QString &current);
    void showValue();
    /// False when the text was refused.
    bool takeOver() override;
    void addTag();
    void remove();

    KIVCharacter &m_character;
    clsItem &m_item;
    QListWidget *m_tags;
    QPlainTextEdit *m_value;
    QLabel *m_problem;
    QString m_shownTag;
};
