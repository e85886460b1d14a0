#include "traitlistmodel.h"

#include "characterrows.h"
#include "pictures.h"
#include "rowcolours.h"

#include <QFont>
#include <QSize>

namespace {

class NoRows : public TraitRows
{
public:
    int count() const override { return 0; }
    QString keyAt(int) const override { return {}; }
    QString nameAt(int) const override { return {}; }
    TraitRow row(int) const override { return {}; }
};

} // namespace

TraitListModel::TraitListModel(QObject *parent) : QAbstractItemModel(parent), m_rows(std::make_shared<NoRows>()) { }

void TraitListModel::setRows(std::shared_ptr<const TraitRows> rows)
{
    beginResetModel();
    m_rows = rows ? std::move(rows) : std::make_shared<NoRows>();
    m_lastRow = -1;
    buildTree();
    endResetModel();
}

void TraitListModel::replaceTexts(std::shared_ptr<const TraitRows> rows)
{
    m_rows = std::move(rows);
    m_lastRow = -1;
}

void TraitListModel::buildTree()
{
    m_parents.clear();
    m_places.clear();
    m_below.clear();
    if (!m_rows->isTree)
        return;
    const int count = m_rows->count();
    m_below.resize(size_t(count) + 1);
    std::vector<int> path; // the last row of each depth
    for (int row = 0; row < count; ++row) {
        path.resize(std::min(path.size(), size_t(m_rows->depthAt(row))));
        const int parent = path.empty() ? count : path.back();
        m_parents.push_back(parent);
        m_places.push_back(int(m_below[size_t(parent)].size()));
        m_below[size_t(parent)].push_back(row);
        path.push_back(row);
    }
}

QModelIndex TraitListModel::indexOf(int row, int column) const
{
    return createIndex(m_rows->isTree ? m_places[size_t(row)] : row, column, quintptr(row));
}

QModelIndex TraitListModel::index(int row, int column, const QModelIndex &parent) const
{
    if (!hasIndex(row, column, parent))
        return {};
    if (!m_rows->isTree)
        return createIndex(row, column, quintptr(row));
    const size_t above = parent.isValid() ? size_t(rowOf(parent)) : m_below.size() - 1;
    return createIndex(row, column, quintptr(m_below[above][size_t(row)]));
}

QModelIndex TraitListModel::parent(const QModelIndex &index) const
{
    if (!index.isValid() || !m_rows->isTree)
        return {};
    const int parent = m_parents[size_t(rowOf(index))];
    return parent == m_rows->count() ? QModelIndex() : indexOf(parent);
}

int TraitListModel::rowCount(const QModelIndex &parent) const
{
    if (!m_rows->isTree)
        return parent.isValid() ? 0 : m_rows->count();
    if (parent.column() > 0)
        return 0;
    return int(m_below[parent.isValid() ? size_t(rowOf(parent)) : m_below.size() - 1].size());
}

int TraitListModel::columnCount(const QModelIndex &) const { return int(m_rows->columns.size()) + 1; }

const TraitRow &TraitListModel::row(int row) const
{
    if (m_lastRow != row) {
        m_last = m_rows->row(row);
        m_lastRow = row;
    }
    return m_last;
}

QVariant TraitListModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid()) // Qt asks for the current entry, which an empty list lacks
        return {};
    const TraitRow &shown = row(rowOf(index));
    const int column = index.column() - 1;
    const auto brush = [](const QBrush &brush) { return brush.style() == Qt::NoBrush ? QVariant() : QVariant(brush); };
    switch (role) {
    case Qt::DisplayRole:
    case Qt::EditRole: return column < 0 ? QVariant() : shown.cells.value(column);
    case Qt::SizeHintRole: // rows are as high without a picture as with one
        return column < 0 && m_rows->hasPictures ? QVariant(QSize(16, 16)) : QVariant();
    case Qt::DecorationRole: return column < 0 && !shown.picture.isEmpty() ? QVariant(picture(shown.picture)) : QVariant();
    case Qt::ToolTipRole:
    case Qt::AccessibleDescriptionRole: {
        QStringList texts{pictureText(shown.picture), looksText(shown.looks)};
        texts.removeAll(QString());
        return texts.join(u'\n');
    }
    case Qt::BackgroundRole: return brush(cellColours(shown.looks, column, m_rows->nameColumn).background);
    case Qt::ForegroundRole: return brush(cellColours(shown.looks, column, m_rows->nameColumn).text);
    case Qt::FontRole:
        if (shown.looks.isHeading || shown.looks.isHidden) {
            QFont font;
            font.setBold(shown.looks.isHeading);
            font.setItalic(shown.looks.isHidden);
            return font;
        }
        return {};
    case Qt::TextAlignmentRole: return column < 0 ? QVariant() : QVariant(Qt::AlignLeft | Qt::AlignVCenter);
    default: return {};
    }
}

bool TraitListModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole || value.toString() == data(index, role).toString())
        return false;
    Q_EMIT typed(m_rows->keyAt(rowOf(index)), m_rows->columns[index.column() - 1].field.toString(), value.toString());
    return true;
}

QVariant TraitListModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || section < 1 || section > m_rows->columns.size())
        return role == Qt::DisplayRole ? QVariant(QString()) : QVariant();
    const ListColumn &column = m_rows->columns[section - 1];
    if (role == Qt::DisplayRole || role == Qt::ToolTipRole)
        return column.heading;
    if (role == Qt::TextAlignmentRole)
        return QVariant(Qt::AlignLeft | Qt::AlignVCenter);
    return {};
}

Qt::ItemFlags TraitListModel::flags(const QModelIndex &index) const
{
    if (!index.isValid())
        return {};
    const bool canType = m_takesValues && index.column() > 0
        && m_rows->columns[index.column() - 1].field == row(rowOf(index)).typedField;
    return Qt::ItemIsEnabled | Qt::ItemIsSelectable | (canType ? Qt::ItemIsEditable : Qt::NoItemFlags);
}
