#pragma once

#include <QWidget>

#include <functional>

class QComboBox;
class QLabel;
class QTreeWidget;
struct Desk;

/// Which data the program uses. What the user does here takes effect at once, whatever becomes of the window around it.
class DataSetPage : public QWidget
{
public:
    /// A data set may bring options along; \a loaded is called after each load.
    DataSetPage(Desk &desk, std::function<void()> loaded);

private:
    void showDataSets();
    void showFiles();
    void choose(int position);
    void change();
    void changeFiles();
    void load();
    /// Shows what became of \a loading, with the first problem, else \a success. Returns whether it was done.
    bool watch(const std::function<bool()> &loading, const QString &success = {});
    /// The path of the present set.
    QString dataSet() const;

    Desk &m_desk;
    std::function<void()> m_loaded;
    QComboBox *m_sets;
    QTreeWidget *m_files;
    QLabel *m_state; ///< whether the files shown are those in use
};
