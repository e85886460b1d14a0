#pragma once

#include <QSet>
#include <QStringList>

/// The lines of a text that another one doesn't have, so that a failing test shows them and not whole files.
inline QString newLines(const QString &text, const QString &former)
{
    const QStringList formerLines = former.split(u'\n');
    const QSet<QString> old(formerLines.begin(), formerLines.end());
    QStringList lines = text.split(u'\n');
    lines.removeIf([&](const QString &line) { return old.contains(line); });
    return lines.isEmpty() && text != former ? QStringLiteral("another order") : lines.join(u'\n');
}
