#include "listkeys.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QItemSelectionModel>
#include <QKeyEvent>
#include <QSignalBlocker>

int stepOfKey(const QKeyEvent &event)
{
    switch (event.key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal: return +1;
    case Qt::Key_Minus:
    case Qt::Key_Underscore: return -1;
    default: return 0;
    }
}

namespace {

/// For when something was done with the row that was found by typing: the next letter begins another name.
void forgetLetters(QAbstractItemView &list)
{
    const QPersistentModelIndex current = list.currentIndex();
    if (!current.isValid())
        return;
    QItemSelectionModel &selection = *list.selectionModel();
    const QSignalBlocker silent(selection);
    const QItemSelection selected = selection.selection();
    list.keyboardSearch({}); // Qt's only way, which also goes to the next row
    list.setCurrentIndex(current);
    selection.select(selected, QItemSelectionModel::ClearAndSelect);
}

class ListKeyFilter : public QObject
{
public:
    ListKeyFilter(QAbstractItemView &list, ListKeys keys) : QObject(&list), m_list(list), m_keys(std::move(keys)) { }

    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::KeyPress && take(static_cast<const QKeyEvent &>(*event));
    }

private:
    bool take(const QKeyEvent &event)
    {
        if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
            return false;
        if (m_list.viewport()->isAncestorOf(QApplication::focusWidget())) // a cell is being typed in
            return false;
        if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) {
            forgetLetters(m_list);
            const QModelIndex current = m_list.currentIndex();
            if (!m_list.selectionModel()->hasSelection()) // the frame of a fresh list invites to it
                m_list.selectionModel()->select(current, QItemSelectionModel::Select | QItemSelectionModel::Rows);
            if (m_keys.choose)
                m_keys.choose();
            else if (current.isValid())
                Q_EMIT m_list.activated(current);
            return true;
        }
        if (event.key() == Qt::Key_Delete && m_keys.remove) {
            forgetLetters(m_list);
            m_keys.remove();
            return true;
        }
        const int by = m_keys.step ? stepOfKey(event) : 0;
        if (by == 0)
            return false;
        forgetLetters(m_list);
        m_keys.step(by);
        return true;
    }

    QAbstractItemView &m_list;
    ListKeys m_keys;
};

} // namespace

void addListKeys(QAbstractItemView &list, ListKeys keys) { list.installEventFilter(new ListKeyFilter(list, std::move(keys))); }
