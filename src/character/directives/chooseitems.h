#pragma once

#include "picklimits.h"

#include <QList>

#include <array>

/// The question of a choice directive: the user ticks entries of a list. Holds all that its window shows and
/// decides; the window ticks, and may be accepted while canAccept().
class ChooseItems
{
public:
    struct Entry
    {
        QString text;
        Money cost{};
        QString alias{};
        std::array<QString, 5> alternates{};
    };
    struct Row
    {
        QString text; ///< with the cost, if entries have costs
        int entry;    ///< its number in the order of the directive, from 1
        bool isTicked = false;
    };

    QString title = QStringLiteral("Choose Items");
    QString text = QStringLiteral("Please select one of the choices below for use in your newly added item.");
    PickLimits<int> number{1, 1};
    PickLimits<Money> cost;
    bool testsNumber = true;
    bool testsCost = false;

    void setEntries(const QList<Entry> &entries, bool haveCosts);

    /// In the order of their texts.
    const QList<Row> &rows() const { return m_rows; }
    void setTicked(int row, bool ticked) { m_rows[row].isTicked = ticked; }
    /// Ticks the entries with these numbers, and no others.
    void tickEntries(const QList<int> &numbers);

    /// The ticked entries, or the others, in the order of the rows.
    QList<Entry> entries(bool ticked) const;
    int count() const { return int(entries(true).size()); }
    Money totalCost() const;

    PickStatus numberStatus() const;
    PickStatus costStatus() const;
    bool canAccept() const { return numberStatus().isMet && costStatus().isMet; }

private:
    QList<Entry> m_entries;
    QList<Row> m_rows;
};
