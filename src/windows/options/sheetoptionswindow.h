#pragma once

#include "answerdialog.h"
#include "sheetoptions.h"

class Program;
class QAction;
class QComboBox;
class QRadioButton;
class QScrollArea;

/// The user picks a sheet, or a profile of one, and changes the options that it declares. All changes are in the open
/// option sets at once, so printing and the Quick View have them; OK also writes them to the user's file.
class SheetOptionsWindow : public AnswerDialog
{
public:
    SheetOptionsWindow(Program &program, QWidget *parent);

    void reject() override;

protected:
    bool takeOver() override;
    /// Closing by the frame keeps the values for this run, without writing them.
    void closeEvent(QCloseEvent *event) override;

private:
    /// From one titled spacer to the next.
    struct Page
    {
        QString title;
        int first;
        int end;
    };

    QWidget *makeChoice();
    QWidget *makeOptions();

    void fillSheetList();
    void showSheet(const QString &sheetKey);
    void showPages();
    void showOptions();
    void clearOptions();

    void browse();
    void saveProfileAs();
    void deleteProfile();
    void importProfile();
    void exportProfile();
    void reset();
    void dropSets();

    Program &m_program;
    QString m_folder;   ///< whose sheets are listed
    QString m_sheetKey; ///< "plain.qcs:Travel"; empty while none is chosen
    Shared<clsCharacterSheetOptions> m_options; ///< those shown
    QList<Page> m_pages;
    int m_page = 0;

    QComboBox *m_sheets;
    QRadioButton *m_isOneList;
    QRadioButton *m_isPaged;
    QPushButton *m_reset;
    QComboBox *m_pageBox;
    QScrollArea *m_view;
    QLabel *m_noOptions;
    QAction *m_saveAs = nullptr;
    QAction *m_delete = nullptr;
    QAction *m_import = nullptr;
    QAction *m_export = nullptr;
};
