#pragma once

#include <QStringList>

class SolverItem;
class clsItem;
class clsSystemItem;

// What the program tells about traits, as rich text (RTF). The values of tags go in as they stand, since descriptions may
// hold rich text themselves.

/// Begins every such text. Its outer brace is still open.
QString RTFInfoHeader();

/// All that a player may want to know: a line for each tag that matters for the type.
QString ReturnViewInfoText(const clsItem &item);
QString ReturnViewInfoText(const clsSystemItem &item);
/// The whole text about several traits.
QString viewInfo(const QStringList &infoTexts);

/// The same for its editor, which has boxes for some of it: what the trait costs this character, and what acts on it.
QString editorInformation(const clsItem &item);

/// What a trait costs its character: "$20" or "5 points".
QString costText(const clsItem &item);

/// A value for each attack mode, as in "|at a run|"; empty when no mode has one.
QString withoutEmptyModes(const QString &values);

/// Name, page and description, for the panes below the lists.
QString traitDescription(const SolverItem &item);
QString viewDescriptions(const QStringList &descriptions);
