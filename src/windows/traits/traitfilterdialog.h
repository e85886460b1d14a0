#pragma once

#include "answerdialog.h"

class CheckList;
class Program;
class QCheckBox;
class QComboBox;

/// Puts together the filter of a list from several categories. It joins the categories that the list offers.
class TraitFilterDialog : public AnswerDialog
{
public:
    TraitFilterDialog(Program &program, int list, QWidget *parent = nullptr);

private:
    bool takeOver() override;

    Program &m_program;
    int m_list;
    QCheckBox *m_use;
    QComboBox *m_includes;
    QComboBox *m_match;
    CheckList *m_categories;
};
