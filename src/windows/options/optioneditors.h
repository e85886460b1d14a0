#pragma once

class QWidget;
struct clsCharacterSheetOption;

/// A row with the option's prompt and what suits its kind. Whatever the user changes there is in the option at once; text
/// that needs checking follows when its field loses the focus. Null for options that the user never sees.
QWidget *makeOptionEditor(clsCharacterSheetOption &option);
