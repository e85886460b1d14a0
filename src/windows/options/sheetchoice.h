#pragma once

#include <QStringList>
#include <QWidget>

class QComboBox;
class QListWidget;

/// A sheet, an export filter, or a profile of one: "plain.qcs:Travel".
struct SheetChoice
{
    QString folder; ///< a real one, with its separator
    QString file;

    QString path() const { return folder + file; }
    /// From the path under which it is stored.
    static SheetChoice fromStored(const QString &path);
    /// Reads folder and file where they are stored apart.
    static SheetChoice fromStored(const QString &folder, const QString &file);
    QString storedFolder() const;
    /// What to store for a choice; \a before stays when it leads to the same file.
    QString storedPath(const QString &before) const;
};

/// The sheets of one folder, with a button that leads to others.
class SheetBox : public QWidget
{
public:
    /// Without a sheet the Quick View shows its built-in pages, so an empty entry is offered there.
    enum Kind { ForPrinting, ForQuickView };
    SheetBox(Kind kind, const QString &boxName, const QString &buttonName);

    void setChoice(const SheetChoice &choice);
    const SheetChoice &choice() const { return m_choice; }

private:
    Kind m_kind;
    SheetChoice m_choice;
    QComboBox *m_box;
};

/// Other sheets that print and preview offer beside the main one.
class AlternativeSheets : public QWidget
{
public:
    AlternativeSheets(const SheetBox &main, const QString &listName, const QString &addName, const QString &removeName);

    void setPaths(const QStringList &paths);
    const QStringList &paths() const { return m_paths; }

private:
    void add();
    void remove();

    const SheetBox &m_main;
    QStringList m_paths;
    QListWidget *m_list;
};
