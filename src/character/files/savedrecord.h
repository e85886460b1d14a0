#pragma once

#include "money.h"
#include "tagtext.h"

#include <QStringList>

/// One record of a character file, "name(Bob),code(3)", taken apart. Numbers that were damaged count as far as they
/// can be read.
class SavedRecord
{
public:
    enum class Blanks { Trim, Keep };
    /// \a keys says what the record holds, in its order. With it a text comes back whole though its parentheses don't
    /// match: "caption(A :( B)".
    SavedRecord(QStringView record, const QStringList &keys, Blanks blanks = Blanks::Trim);

    const QList<Tag> &items() const { return m_items; }
    bool has(QStringView key) const;
    /// Of several equal keys the last one counts.
    QString text(QStringView key, const QString &otherwise = {}) const;
    int number(QStringView key, int otherwise = 0) const;
    double real(QStringView key) const;
    Money money(QStringView key) const { return Money::fromDouble(real(key)); }
    /// "True", "-1" and any other number but 0.
    bool flag(QStringView key) const;

private:
    QList<Tag> m_items;
};

/// Whether more parentheses are opened than closed.
bool hasOpenParenthesis(QStringView text);
