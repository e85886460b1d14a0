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

    /// Stores the value. False when it was refused.
    bool takeOver() override;
    bool hasLongText() const override;

private:
    /// Fills the list and goes to the tag.
    void showTags(const QString &current);
    void showValue();
    void addTag();
    void remove();

    KIVCharacter &m_character;
    clsItem &m_item;
    QListWidget *m_tags;
    QPlainTextEdit *m_value;
    QLabel *m_problem;
    QString m_shownTag;
    bool m_wasEdited = false; ///< apart from the value that is shown
};
