#pragma once

#include <QList>
#include <QString>
#include <QStringList>

// Traits, modifiers and library items travel as tag texts: ",name(Broadsword),cost(2),cat(Melee, Swords)".
// Each item has its comma in front. Names are compared without regard to case. A value runs to the ")" that
// closes its "("; only parentheses count there. Many values are comma lists themselves.

struct Tag
{
    QString name; ///< lower case
    QString value;

    bool operator==(const Tag &) const = default;
};

/// All items with a name, in their order, with trimmed values. Commas inside parentheses or braces do not
/// split.
QList<Tag> ReturnTagItems(QStringView tags);
/// The same with the blanks around the values kept.
QList<Tag> ReturnTagItemsNoTrim(QStringView tags);

/// A value with a parenthesis too many would swallow the items after it when its text is read again.
bool hasPairedParens(QStringView value);
/// Whether an item of that name can be found again: a comma or a parenthesis would end the name.
bool isTagName(QStringView name);

/// Where an item stands in a tag text: from the comma before it up to its ")".
struct TagPosition
{
    qsizetype comma = -1;
    qsizetype value = -1; ///< after its "("
    qsizetype end = -1;   ///< at the ")" that closes the value; -1 when none does

    bool exists() const { return comma >= 0; }
    bool isClosed() const { return end >= 0; }
};

/// The first item of that name that stands outside all parentheses.
TagPosition findTag(QStringView tags, QStringView name);

/// The value of an item, as it stands: the first outside all parentheses, else the first inside another value
/// (but never a "group"). Null when there is none, so that an empty value can be told from a missing one.
QStringView tagValue(QStringView tags, QStringView name);
/// Puts the value in the place of the old one, or adds an item with the name as spelled here. Returns false,
/// and changes nothing, when the item's parenthesis is never closed.
bool setTag(QString &tags, QStringView name, QStringView value);
/// Removes the first item of that name outside all parentheses, with the comma before it.
bool DeleteTagFromTagString(QString &tags, QStringView name);
/// The same, and returns the value untrimmed; "" when there is no such item.
QString ReturnTagValueExtractingTag(QString &tags, QStringView name);

/// A plain search for the first ",name(", wherever it stands, even inside another value; an item without a
/// comma before it is missed. Data texts are written for that. The value is trimmed.
QString ReturnTagValue(QStringView name, QStringView tags);

/// Whether a comma list has that entry, whatever its case. Entries are trimmed, \a item is not.
bool IsInList(QStringView item, QStringView list);
/// The same for other separator characters; they do not split inside quotes, parentheses and braces.
bool IsInListSep(QStringView item, QStringView list, QStringView separators);
/// Adds ", item" unless it is there already or empty.
void InsertItemIntoList(QStringView item, QString &list);
void InsertItemIntoListAlt(QStringView item, QString &list, QStringView separator);
/// The same for the value of a tag, where modifiers stand between "|".
void insertIntoTag(QStringView tag, QStringView item, QString &list);
void RemoveItemFromList(QStringView item, QString &list);
/// Joins with ", ". Empty entries at the start vanish, later ones stay.
QString CreateListFromStringArray(const QStringList &entries);

// Whether a text, without the blanks around it, is enclosed in such a pair; and the text without the blanks
// and the pair. The inside is not trimmed again.
bool IsQuoted(QStringView text);
bool IsBraced(QStringView text);
bool IsParened(QStringView text);
bool IsBracketed(QStringView text);
QStringView StripQuotes(QStringView text);
QStringView StripBraces(QStringView text);
QStringView StripParens(QStringView text);
QStringView StripBrackets(QStringView text);

/// Without the quotes, and then without the braces, around it.
inline QStringView unwrapped(QStringView text) { return StripBraces(StripQuotes(text)); }

/// Every pair of double quotes becomes one.
void UnescapeQuotes(QString &text);
