#pragma once

#include <QString>
#include <QStringList>

class Prompts;
class clsItem;
class ModifierHolder;

// What the program writes into the user's data files. Whatever is written reads back to the same: texts that would end a
// line, a tag or a name too early are protected or replaced.

/// A name as the first field of a line: in quotes or braces when it holds a comma or would begin a comment or command.
QString nameField(const QString &name);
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

/// A data file of the user that gets something more.
class UserDataFile
{
public:
    /// The whole text, without the mark of its encoding. A new file begins with our header.
    static UserDataFile open(const QString &path);

    const QString &path() const { return m_path; }
    const QString &text() const { return m_text; }
    bool hasOldCosts() const; ///< is of before version 3

    void append(const QStringList &lines);
    /// A template goes behind the last one of the file, or into a section of its own.
    void insertTemplate(const QString &entry);
    /// Replaces the file when all of it is written. Before that the new text is read as the library would: each of the
    /// \a traits, such as "6Broadsword", must be found in it. Tells the user what went wrong.
    bool save(const QStringList &traits, Prompts &prompts) const;

private:
    QString m_path;
    QString m_text;
};

/// "My Traits" becomes "My Traits.QDF".
QString withDataFileExtension(const QString &path);
/// Whether the file may get something more: asks before a new one is made, and before one is changed that isn't a data file.
bool mayWriteDataFile(const QString &path, Prompts &prompts);
/// Asks for a data file of the user. Empty when there is none.
QString SaveItemsGetFilename(Prompts &prompts, const QString &proposed = {});
