#pragma once

#include "answerdialog.h"

class PageControl;
class QComboBox;

/// Chooses the printer and the paper that sheets are drawn for.
class PrintSetupDialog : public AnswerDialog
{
public:
    PrintSetupDialog(const PageControl &printer, QWidget *parent);

    /// Takes what was chosen over.
    void apply(PageControl &printer) const;

private:
    QComboBox *m_printers;
    QComboBox *m_papers;
    QComboBox *m_orientation;
};

/// What a PageControl's dialog is: the system's for printing, and the one above for the rest.
int showPrinterDialog(PageControl &control, int request, QWidget *parent);
