#pragma once

#include "answerdialog.h"
#include "listlayouts.h"

class KIVCharacter;
class QTableWidget;
class QTableWidgetItem;
class clsItem;
struct Desk;

/// All tags that matter for a type, for several traits side by side: a column for each trait, a row for each tag.
class FullEditor : public AnswerDialog
{
public:
    FullEditor(Desk &desk, const QList<clsItem *> &items, QWidget *parent);

    bool hasLongText() const override;

private:
    bool takeOver() override;
    void setUpTable();
    /// Writes the texts anew, but for a cell that is being typed in or was refused.
    void refresh();
    void showCell(int row, int column);
    void typed(int row, int column);
    /// Marks the cell as refused, or shows the trait's own text in it.
    void showTyped(QTableWidgetItem &cell, const QString &problem);
    /// False when a text is still refused: it is open to be corrected then.
    bool commit();
    /// The trait of the current column.
    clsItem &current() const;
    void step(int by);
    void editAllTags();
    void editModifiers();
    void save();

    Desk &m_desk;
    KIVCharacter &m_character;
    const QList<clsItem *> m_items;
    const std::span<const EditedTag> m_tags;
    QTableWidget *m_table;
    QLabel *m_problem;
    QList<QTableWidgetItem *> m_refused; ///< they keep what was typed, to be corrected
    QTableWidgetItem *m_reopened = nullptr; ///< the refused one that commit() named last
    bool m_isFilling = false;
    bool m_wasEdited = false; ///< by typing, since the window opened
};
