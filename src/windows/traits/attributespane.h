#pragma once

#include "refresh.h"

#include <QWidget>

class CharacterList;
class DescriptionPane;
class EditButtons;
class QCheckBox;
class QTabWidget;
struct Desk;

/// The attributes of the character: those that stand out on one tab, all of them on the other.
class AttributesPane : public QWidget
{
public:
    explicit AttributesPane(Desk &desk, QWidget *parent = nullptr);

private:
    CharacterList *current() const; ///< the list that the user is in
    void showOptions(const Refresh::Due &due);

    Desk &m_desk;
    QTabWidget *m_tabs;
    QCheckBox *m_inPlay;
    EditButtons *m_buttons;
    DescriptionPane *m_description;
};
