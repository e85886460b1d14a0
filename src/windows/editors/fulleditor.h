#pragma once

#include "answerdialog.h"
#include "listlayouts.h"
#include "storingedit.h"

class KIVCharacter;
class QTableWidget;
class clsItem;
struct Desk;

/// All tags that matter for a type, for several traits side by side: a column for each trait, a row for each tag.
class FullEditor : public AnswerDialog
{
public:
    FullEditor(Desk &desk, const QList<clsItem *> &items, QWidget *parent);

private:
    bool takeOver() override;
    void setUpTable();
    /// Writes the texts anew, but for a cell that is being typed in.
    void refresh();
    void showCell(int row, int column);
    void typed(int row, int column);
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
    Refusal m_refusal;
    bool m_isFilling = false;
};
