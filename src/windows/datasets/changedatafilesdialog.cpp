#include "changedatafilesdialog.h"

#include "datafilelists.h"
#include "datasetfile.h"
#include "datasets.h"
#include "loadlistcheck.h"
#include "program.h"
#include "taborder.h"

#include <QDir>
#include <QGridLayout>
#include <QLabel>

ChangeDataFilesDialog::ChangeDataFilesDialog(Program &program, const QString &dataSet, QWidget *parent)
    : AnswerDialog(u"frmChangeDataFiles"_qs, u"Change Loaded Data Files"_qs, parent), m_program(program),
      m_path(ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, dataSet)),
      m_files(new DataFileLists(program.prompts())),
      m_warning(plainLabel(
          u"If you click OK in this window, any changes made to the Included Data Files list will be made immediately, "
          "and KIV will immediately load the new file list for use within the program. If you got here from the "
          "Preferences window, you will not be able to undo this change by clicking Cancel in the Preferences window. "
          "Changes in data files do not affect characters already loaded, or already created with other data files."_qs,
          u"lblWarning"_qs))
{
    const auto [folder, name] = SplitPath(m_path);
    QLabel *lblDataSet = plainLabel(folder == folders().dataSets ? name : QDir::toNativeSeparators(m_path), u"lblDataSet"_qs);
    makeBold(*lblDataSet);
    m_files->showSet(m_path);
    m_before = m_files->GetIncludedFiles();
    if (m_path == shippedDataSet())
        m_path = folders().dataSets + name; // the user's own from now on

    auto *grid = new QGridLayout(this);
    grid->addWidget(new QLabel(u"Current Data Set: "_qs), 0, 0);
    grid->addWidget(lblDataSet, 0, 1);
    grid->addWidget(m_files, 1, 0, 1, 2);
    grid->addLayout(buttonColumn(), 0, 2, 2, 1);
    grid->addWidget(m_warning, 2, 0, 1, 3);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
    setTabOrderAsLaidOut(*this);
    m_files->focusAvailable();
    setMinimumWidth(sizeForText(*this, 90, 1).width());
    resize(sizeForText(*this, 140, 36));
}

bool ChangeDataFilesDialog::takeOver()
{
    Prompts &prompts = m_program.prompts();
    m_files->showNewest();
    const QStringList files = m_files->GetIncludedFiles();
    if (ValidateDataFileList(files, prompts) || saveDataSet(m_path, files, prompts) == SavedDataSet::Failed)
        return false;
    // The set names the program's own files without a folder, unlike the lists: with one of these it is always loaded.
    m_isChanged = ReadDataSetFiles(m_path) != m_before;
    if (m_isChanged) {
        showAsWrong(*m_warning);
        makeBold(*m_warning);
        m_warning->setText(u"Loading new set of Included Data Files. Please wait..."_qs);
        m_warning->repaint();
        m_program.loadDataSet(m_path);
    }
    return true;
}
