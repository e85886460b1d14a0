#pragma once

#include "answerdialog.h"

class KIVCharacter;
class ModifierHolder;
class QCheckBox;
class QTreeWidget;
class RichTextView;
class clsItem;
class clsMod;
struct Desk;

/// The modifiers of a trait, or of a modifier, beside those that the library offers.
class ModifiersWindow : public AnswerDialog
{
public:
    ModifiersWindow(Desk &desk, ModifierHolder &owner, QWidget *parent);

private:
    void layOut();
    void fillLibrary();
    void refresh();
    void describe();
    void add();
    void remove();
    void step(int by);
    void editOwn();
    void settle();
    clsMod *current() const;

    Desk &m_desk;
    ModifierHolder &m_owner;
    clsItem &m_item; ///< the trait that owns all of it
    KIVCharacter &m_character;
    QTreeWidget *m_library;
    QTreeWidget *m_modifiers;
    QCheckBox *m_showsAll;
    QCheckBox *m_showsDescription;
    QLabel *m_cost;
    QLabel *m_problem;
    RichTextView *m_description;
    QWidget *m_steps = nullptr;
    QWidget *m_own = nullptr;
};
