#pragma once

#include <QString>
#include <QStringList>

class clsItem;
class ModifierHolder;

// What the program writes into the user's data files. Whatever is written reads back to the same: texts that would end a
// line, a tag or a name too early are protected or replaced.

/// A name as the first field of a line: in quotes or braces when it holds a comma or would begin a comment or command.
QString nameField(const QString &name);
/// A full name as the reader understands it, which takes all from the first bracket as the extension: "Sword (old) +1" becomes
/// "Sword [old] +1".
QString writtenName(const QString &name, const QString &nameExt = {});
/// The text of a tag: in one line, with pairs of brackets and quotes only. \a lineEnd takes the place of line ends.
QString tagText(const QString &text, const QString &lineEnd = QStringLiteral(" "));

/// A trait as a line of a data file, without what the character made of it. In files of before version 3, costs by level
/// say what each level adds.
struct TraitLine
{
    QString text;
    QString modifiers; ///< "{"Accurate", +5%} | {...}", for the tag "initmods"

    static TraitLine of(const clsItem &item, bool inSteps = false);
    QString whole() const { return modifiers.isEmpty() ? text : text + u",initmods("_qs + modifiers + u')'; }
};
QString modifiersText(const ModifierHolder &owner);
