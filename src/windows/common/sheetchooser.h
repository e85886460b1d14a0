#pragma once

#include "answerdialog.h"

class QComboBox;
class QLineEdit;
class QListWidget;

/// The user picks a sheet, an export filter or one of their profiles from any folder.
class SheetChooser : public AnswerDialog
{
public:
    /// Begins in the user's documents when there is no such folder.
    SheetChooser(const QString &folder, bool selectionRequired, QWidget *parent);

    /// With its separator.
    QString folder() const { return m_folder; }
    /// "plain.qcs" or "plain.qcs:Travel"; empty until the user picks one.
    QString fileName() const { return m_fileName; }

private:
    void setFolder(const QString &folder);
    void openFolder(const QString &name);
    void selectFile();

    QString m_folder;
    QString m_fileName;
    QLineEdit *Text1;
    QComboBox *drvDrives;
    QListWidget *dirFolders;
    QListWidget *List1;
};

/// Asks with a SheetChooser. Returns false, and changes nothing, when the user cancels.
bool ChooseFolderFile(QWidget *parent, QString &folder, QString &file, bool selectionRequired);
