#pragma once

#include "pagefield.h"

#include <QList>

// Editing on a page, without a window: what lies under a click, what is edited with, what a typed value does, and
// which field comes next. Fields are counted from 0 in the order in which they were drawn; -1 is none.

/// What a click on a field opens.
enum class FieldEditor {
    None,
    Line,
    Text,
    SkillBar,
    AdvantageBar, ///< for perks, disadvantages, quirks and templates too
    EquipmentBar,
};
FieldEditor editorOf(const PageField &field);
bool isBar(FieldEditor editor);

/// The first one that holds the point; positions are twips on the paper.
int fieldAt(const QList<PageField> &fields, int page, QPointF point);

/// The next one that Tab stops at, on the same page and round its end: a value, not a trait or a button.
int nextField(const QList<PageField> &fields, int from);
int previousField(const QList<PageField> &fields, int from);
/// The next one that the arrow keys lead to, 1 for down and -1 for up: they stop at traits, too.
int neighbourField(const QList<PageField> &fields, int from, int direction);
/// Where to begin on a page without a mouse: a value, or a trait where there is none.
int firstField(const QList<PageField> &fields, int page);

/// The same field after the page was drawn again: of the same trait, tag and page. A value shown twice is found where it
/// was, or nearest to that.
int findAgain(const QList<PageField> &fields, const PageField &field, int formerPosition);

/// What a screen reader calls it: "DX", "Height", "Sword: Notes". The page is but a picture to it.
QString spokenName(const PageField &field);

/// The text to start editing with.
QString valueOf(const PageField &field);
/// Stores what was typed into the character that the field belongs to, and calculates. Returns false when the field
/// takes no such text, or its trait is gone.
bool storeValue(const PageField &field, const QString &text);

/// Stores what was typed into the level or count box of a bar: a number or a formula. A text that has no value changes
/// nothing, and the result is false.
bool storeLevel(const PageField &field, const QString &text);
