#pragma once

#include "answerdialog.h"

class FolderBrowser;

/// The user picks a sheet, an export filter or one of their profiles from any folder.
class SheetChooser : public AnswerDialog
{
public:
    /// Begins in the user's documents when there is no such folder.
    SheetChooser(const QString &folder, bool selectionRequired, QWidget *parent);

    /// With its separator.
    QString folder() const;
    /// "plain.qcs" or "plain.qcs:Travel"; empty until the user picks one.
    QString fileName() const { return m_fileName; }

private:
    FolderBrowser *m_browser;
    QString m_fileName;
};

/// What can be chosen from a folder.
QStringList sheetsIn(const QString &folder);

/// Asks with a SheetChooser. Returns false, and changes nothing, when the user cancels.
bool ChooseFolderFile(QWidget *parent, QString &folder, QString &file, bool selectionRequired);
