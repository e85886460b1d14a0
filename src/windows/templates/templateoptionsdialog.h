#pragma once

#include "answerdialog.h"
#include "traitsaving.h"

class QCheckBox;
class QLineEdit;

/// How a character is saved as a template.
class TemplateOptionsDialog : public AnswerDialog
{
public:
    TemplateOptionsDialog(const TemplateOptions &options, QWidget *parent);

    TemplateOptions options() const;

private:
    bool takeOver() override;
    QLineEdit *m_name;
    QLabel *m_problem;
    QCheckBox *m_owns;
    QCheckBox *m_locks;
    QCheckBox *m_hides;
    QCheckBox *m_useAdds;
};
