#pragma once

#include "answerdialog.h"

class CategoryBox;
class DescriptionPane;
class EditButtons;
class PickLabels;
class SelectItems;
class TraitList;
struct Desk;

/// The user picks traits that a template offers. Picks are traits of the character at once; whoever asked takes them back
/// on a cancel.
class SelectItemsDialog : public AnswerDialog
{
public:
    SelectItemsDialog(Desk &desk, SelectItems &selection, QWidget *parent);

private:
    void layOut();
    void listen();
    void keyPressEvent(QKeyEvent *event) override;

    void add();
    void remove();
    void step(int by);
    void stepPicks(const QStringList &keys, int by);
    void edit();
    void editModifiers();
    void refresh();
    void showLimits();
    void describePicks();
    void describeCandidates();

    Desk &m_desk;
    SelectItems &m_selection;
    CategoryBox *m_categories;
    TraitList *m_candidates;
    TraitList *m_picks;
    EditButtons *m_buttons;
    DescriptionPane *m_description;
    PickLabels *m_number;
    PickLabels *m_cost;
    QLabel *m_problem;
};
