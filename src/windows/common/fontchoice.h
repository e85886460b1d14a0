#pragma once

#include <QFont>

/// Keeps what a font dialog can't show: fonts that aren't installed, and half sizes.
struct FontChoice
{
    explicit FontChoice(const QFont &present);

    /// \a chosen, with the present family and size where the user left those that the dialog began with.
    QFont result(QFont chosen) const;

    QFont present;
    QFont shown; ///< to begin the dialog with
};
