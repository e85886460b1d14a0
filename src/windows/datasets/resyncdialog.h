#pragma once

#include "answerdialog.h"
#include "resync.h"

#include <array>

class QCheckBox;

/// The user chooses what Resync() takes anew from the library.
class ResyncDialog : public AnswerDialog
{
public:
    explicit ResyncDialog(QWidget *parent);
    ResyncChoice choice() const;

private:
    std::array<QCheckBox *, resyncPartCount> m_parts{};
};
