#pragma once

#include <QWidget>

class Program;
class TraitList;

/// Everything that the library has, beside the page: a double click, Enter or dragging it onto the page adds it to the
/// character.
class TraitsBar : public QWidget
{
    Q_OBJECT

public:
    explicit TraitsBar(Program &program, QWidget *parent = nullptr);

    TraitList &list() const { return *m_list; }

Q_SIGNALS:
    void closed();

private:
    void fill();
    void tell();

    Program &m_program;
    TraitList *m_list;
};
