#pragma once

class QLineEdit;

/// Enter leaves the field for the next one instead of pressing OK.
void moveOnWithEnter(QLineEdit &field);

/// All of its text is selected when the user comes to the field, so that typing replaces it.
void selectWithFocus(QLineEdit &field);
