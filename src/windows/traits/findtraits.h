#pragma once

#include <QDialog>

class CheckList;
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
struct Desk;

/// Finds traits of the library by a part of their names and adds them to the character that is current then. It stays open
/// beside the other windows.
class FindTraits : public QDialog
{
public:
    FindTraits(Desk &desk, QWidget *parent);

    /// Comes to the front, ready for another pattern.
    void begin();

private:
    void layOut();
    void find();
    void add();
    void clearResults();
    void describeSelected();
    QStringList keysToAdd() const;
    void showButtons();

    Desk &m_desk;
    QLineEdit *m_pattern;
    QComboBox *m_type;
    QCheckBox *m_inDescriptions;
    QLabel *m_outcome;
    CheckList *m_results;
    QPushButton *m_add;
};
