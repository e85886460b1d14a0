#pragma once

#include "answerdialog.h"
#include "prompts.h"

/// A heading over a text of any length.
class MessageDialog : public AnswerDialog
{
public:
    MessageDialog(const Prompts::Message &message, QWidget *parent);
};
