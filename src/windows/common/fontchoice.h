#pragma once

#include <QFont>

class QFontDialog;

/// Keeps what a font dialog can't show: fonts that aren't installed, and half sizes.
struct FontChoice
{
    explicit FontChoice(const QFont &present);

    /// \a chosen, with the present family and size where the user left those that the dialog began with.
    QFont result(QFont chosen) const;

    QFont present;
    QFont shown; ///< to begin the dialog with
};

/// Upright stays upright, and light stays light, when the user goes to another family. Only some call their plain style
/// "Regular"; with others the dialog would take any.
void keepStyle(QFontDialog &dialog);
