#pragma once

#include "money.h"
#include "numbers.h"
#include "tagtext.h"

#include <QStringList>

/// One record of a character file, "name(Bob),code(3)", taken apart. Numbers that were damaged count as far as they
/// can be read.
class SavedRecord
{
public:
    enum class Blanks { Trim, Keep };
    enum class Lines { Several, One };
    /// \a keys says what the record holds, in its order. With it a text comes back whole though its parentheses don't
    /// match: "caption(A :( B)".
    SavedRecord(QStringView record, const QStringList &keys, Blanks blanks = Blanks::Trim);

    /// The record of these items. Where a text would be taken for the end of its item, or lose something, the record
    /// is marked, and then read by its keys alone.
    static QString fromItems(const QList<Tag> &items, Lines lines = Lines::Several, Blanks blanks = Blanks::Trim);

    /// Such a record always is one line.
    static bool isMarked(QStringView record);

    const QList<Tag> &items() const { return m_items; }
    /// Whether it is nothing but items with these keys, as fromItems() writes them.
    bool isSound(const QStringList &keys) const;
    bool has(QStringView key) const;
    /// Of several equal keys the last one counts.
    QString text(QStringView key) const;
    int number(QStringView key) const { return has(key) ? toInt(real(key)) : 0; }
    double real(QStringView key) const;
    Money money(QStringView key) const { return Money::fromDouble(real(key)); }
    /// "True", "-1" and any other number but 0.
    bool flag(QStringView key) const;

private:
    QList<Tag> m_items;
    bool m_isWhole = true;
};

/// Whether the text is nothing but items, each closed where the next begins.
bool isWellFormed(QStringView record);

/// How many more parentheses are opened than closed.
qsizetype openParentheses(QStringView text);
