#pragma once

#include <QFrame>
#include <QStringList>

#include <functional>

class QHBoxLayout;
class QVBoxLayout;
class clsSystemItem;

/// Rows of text boxes, each with a button to remove it: what all blocks of the template builder are made of.
class EntryBlock : public QFrame
{
    Q_OBJECT

public:
    struct Column
    {
        QString heading;
        int share = 1;
        QStringList choices{}; ///< offered besides typing
        QString before{}; ///< a word between the boxes
    };

    struct Texts
    {
        QString caption;
        QString newTip;
        QString hint{}; ///< how traits get here by dragging
    };

    EntryBlock(const QString &name, const QList<Column> &columns, const Texts &texts, QWidget *parent = nullptr);

    /// Another button beside the one for a new row.
    void addButton(const QString &name, const QString &text, const QString &tip, const std::function<void()> &act);
    /// Rows that begin with one of these texts hold nothing else. Those that divide more stand behind the others.
    void setSeparators(const QStringList &separators) { m_separators = separators; }
    void setChoices(int column, const QStringList &choices);

    void addRow(const QStringList &texts = {});
    /// Traits can be dropped anywhere in the frame round this block.
    void takeDropsOn(QWidget &frame);
    /// The texts of a row for a trait that is dropped here; null if none can be.
    std::function<QStringList(const clsSystemItem &)> rowOf;

    void setRows(const QList<QStringList> &rows);
    QList<QStringList> rows() const;

Q_SIGNALS:
    void edited();
    /// Keys of the library, such as "6Broadsword".
    void traitsDropped(const QStringList &keys);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Row
    {
        QWidget *widget;
        QList<QWidget *> boxes;
    };
    QWidget *makeBox(const Column &column, const QString &text);
    qsizetype separatorOf(const QString &text) const;
    static QString textOf(const QWidget *box);
    void remove(QWidget *row);
    void colourRows();

    QList<Column> m_columns;
    QStringList m_separators;
    QList<Row> m_rows;
    QVBoxLayout *m_layout;
    QVBoxLayout *m_rowLayout;
    QHBoxLayout *m_buttons;
    QWidget *m_headings;
};
