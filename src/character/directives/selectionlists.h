#pragma once

#include "listlayouts.h"

#include <QList>
#include <QSet>
#include <QStringList>

class SelectItems;
class clsItem;

/// What the two lists of a selection show: the candidates, and what was picked.
class SelectionLists
{
public:
    explicit SelectionLists(const SelectItems &selection) : m_selection(selection) { }

    QList<ListColumn> candidateColumns() const;
    QList<ListColumn> pickColumns() const;

    struct Candidate
    {
        QString key; ///< in SelectItems::candidates
        QStringList cells;
        bool opensEditor; ///< adding it lets the user build it
    };
    QList<Candidate> candidates() const;

    struct Pick
    {
        int key;
        QStringList cells;
        int depth;     ///< above 0 for components and children, which follow their owner
        bool isNew;    ///< to be selected
        bool hasBonuses; ///< its name is shown in blue
        bool isOwned;
        bool isHidden;
    };
    QList<Pick> picks() const;

    /// The categories that the user can choose from. They filter nothing here.
    QStringList categories() const;

    /// Rich text without its head: the descriptions of the selected rows.
    QString describeCandidates(const QStringList &keys) const;
    QString describePicks(const QList<int> &idKeys) const;

private:
    void addPick(QList<Pick> &picks, QSet<int> &seen, clsItem &item, int depth) const;

    const SelectItems &m_selection;
};
