#pragma once

#include "answerdialog.h"
#include "restorepoint.h"

#include <optional>

struct Desk;

/// A trait window as a dialog, for a button that adds traits of a kind. Cancel takes back everything that was done in it.
class TraitDialog : public AnswerDialog
{
public:
    /// \a filter says which traits are shown at first, whatever the list's own filter.
    TraitDialog(Desk &desk, int list, const std::optional<QString> &filter, QWidget *parent);

private:
    void done(int result) override;

    RestorePoint m_before;
};

/// "skills" or "skills|catany:Combat"
void openTraitDialog(Desk &desk, const QString &what);
