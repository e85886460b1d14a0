#pragma once

#include "traitrows.h"

#include <QAbstractItemModel>

#include <memory>

/// Trait rows as Qt's views ask for them. The first column holds the pictures. An index carries the number of its row.
class TraitListModel : public QAbstractItemModel
{
    Q_OBJECT

public:
    explicit TraitListModel(QObject *parent = nullptr);

    const std::shared_ptr<const TraitRows> &rows() const { return m_rows; }
    void setRows(std::shared_ptr<const TraitRows> rows);
    /// For rows with the same keys in the same places.
    void replaceTexts(std::shared_ptr<const TraitRows> rows);
    void setTakesValues(bool takes) { m_takesValues = takes; }

    static int rowOf(const QModelIndex &index) { return int(index.internalId()); }
    QModelIndex indexOf(int row, int column = 0) const;

    QModelIndex index(int row, int column, const QModelIndex &parent) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent) const override;
    int columnCount(const QModelIndex &parent) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

Q_SIGNALS:
    void typed(const QString &key, const QString &field, const QString &text);

private:
    const TraitRow &row(int row) const;
    void buildTree();

    std::shared_ptr<const TraitRows> m_rows;
    bool m_takesValues = false;
    // Only for a tree: where each row stands, and what stands below it. The rows at the top are the last entry's.
    std::vector<int> m_parents;
    std::vector<int> m_places;
    std::vector<std::vector<int>> m_below;
    mutable int m_lastRow = -1; ///< a view asks for many things of one row at a time
    mutable TraitRow m_last;
};
