#pragma once

#include <QList>
#include <QString>

/// Puts the attack modes of a weapon side by side: "name(Swing),reach(1)" and "name(Thrust),reach(2)" give
/// ",mode(Swing|Thrust),reach(1|2)".
class clsModeBuilder
{
public:
    /// The tags of one mode. What it lacks stays empty in its place.
    void AddMode(QStringView tags);
    QString ModeList() const;

private:
    struct Column
    {
        QString tag;
        QString values; ///< one for each mode, separated by "|"
    };
    QList<Column> m_columns;
};
