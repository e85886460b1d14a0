#include "datasetpage.h"

#include "answerdialog.h"
#include "datafilelist.h"
#include "datasetfile.h"
#include "datasetloader.h"
#include "desk.h"
#include "dialogprompts.h"
#include "log.h"
#include "pictures.h"

#include <QComboBox>
#include <QDir>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>

#include <algorithm>

DataSetPage::DataSetPage(Desk &desk, std::function<void()> loaded)
    : m_desk(desk), m_loaded(std::move(loaded)), m_sets(named(u"cmbInput(3)"_qs, new QComboBox)), m_files(new QTreeWidget),
      m_state(plainLabel({}, u"lblLoaded"_qs))
{
    setObjectName(u"fraSection(0)"_qs);
    m_sets->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon); // a path may be long
    connect(m_sets, &QComboBox::activated, this, &DataSetPage::choose);
    setNames(*m_files, u"flxIncludedFiles"_qs, u"Data Files Included"_qs);
    m_files->setHeaderLabels({u"Data Files Included"_qs, u"Location"_qs});
    m_files->header()->setStretchLastSection(false);
    m_files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    m_files->header()->setSectionResizeMode(1, QHeaderView::ResizeToContents);
    m_files->setRootIsDecorated(false);
    m_files->setUniformRowHeights(true);
    m_files->setIconSize({24, 24});

    QPushButton *changeSet = pushButton(u"btnChangeSet"_qs, u"Change..."_qs, this, &DataSetPage::change);
    changeSet->setToolTip(u"Edit/Create Data Set"_qs);

    auto *grid = new QGridLayout(this);
    grid->addWidget(labelFor(m_sets, u"Current Data Set"_qs), 0, 0);
    grid->addWidget(m_sets, 0, 1, 1, 2);
    grid->addWidget(changeSet, 0, 3);
    grid->addWidget(m_files, 1, 0, 1, 4);
    grid->addWidget(pushButton(u"Command1"_qs, u"Change && Load Files..."_qs, this, &DataSetPage::changeFiles), 2, 0, 1, 2);
    grid->addWidget(pushButton(u"btnLoad"_qs, u"&Load Now"_qs, this, &DataSetPage::load), 2, 3);
    grid->addWidget(m_state, 3, 0, 1, 4);
    grid->setColumnStretch(2, 1);
    grid->setRowStretch(1, 1);
    showDataSets();
}

QString DataSetPage::dataSet() const { return m_desk.program.chosenDataSet(); }

void DataSetPage::showDataSets()
{
    m_sets->clear();
    for (const QString &name : GetFileList(folders().dataSets, u"*.qds"_qs))
        m_sets->addItem(name, folders().dataSets + name);
    const QString current = ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, dataSet());
    if (m_sets->findData(current) < 0 && FileExists(current)) {
        const auto [folder, name] = SplitPath(current);
        m_sets->addItem(u"%1 in %2"_qs.arg(name, QDir::toNativeSeparators(folder)), current);
    }
    m_sets->setCurrentIndex(m_sets->findData(current));
    showFiles();
}

void DataSetPage::showFiles()
{
    m_files->clear();
    m_state->clear();
    const QString path = ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, dataSet());
    if (!FileExists(path))
        return;
    QStringList paths;
    for (const DataFileEntry &file : includedDataFiles(ReadDataSetFiles(path))) {
        paths += file.path;
        const QString folder = SplitPath(file.reference).folder;
        auto *row = new QTreeWidgetItem(m_files, {file.name, folder.isEmpty() ? u"%sys%\\"_qs : folder});
        row->setIcon(0, picture(file.isUsers ? u"datafile_user"_qs : u"datafile"_qs));
        row->setToolTip(0, plainTip(QDir::toNativeSeparators(file.path)));
        for (int column = 0; column < 2 && file.isUsers; ++column)
            row->setBackground(column, greenRowColour(palette()));
    }
    const bool isInUse = std::ranges::equal(paths, m_desk.program.library->dataFiles, {}, {}, &DataFile::path);
    if (!std::ranges::all_of(paths, [](const QString &file) { return file.isEmpty() || FileExists(file); }))
        m_state->setText(u"Some of these files are missing. Load Now asks where they are."_qs);
    else
        m_state->setText(isInUse ? u"These files are in use."_qs : u"These files are not in use yet. Press Load Now."_qs);
}

void DataSetPage::choose(int position)
{
    const auto [folder, name] = SplitPath(m_sets->itemData(position).toString());
    m_desk.program.config.DataSet = name;
    m_desk.program.config.DataSetPath = folder;
    showFiles();
}

void DataSetPage::change()
{
    QString chosen = dataSet();
    if (m_desk.prompts.data.chooseDataSet && m_desk.prompts.data.chooseDataSet(chosen)) {
        const auto [folder, name] = SplitPath(ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, chosen));
        Program &program = m_desk.program;
        program.config.DataSet = program.library->DataSet = name;
        program.config.DataSetPath = program.library->DataSetPath = folder;
    }
    showDataSets();
}

void DataSetPage::changeFiles()
{
    const auto &changeFiles = m_desk.prompts.data.changeDataFiles;
    if (!changeFiles || !watch([&] { return changeFiles(dataSet()); }))
        return;
    if (m_desk.program.characters.count() > 0) {
        m_desk.prompts.report(
            Prompts::Severity::Information,
            u"Characters already loaded may already include information specific to the previous set of data files. This includes "
            "attributes, changes to other traits, groups, etc. If the loaded characters are new, you may wish to restart them "
            "now. If the characters are existing, you may wish to perform at least a simple Resynchronize (leave just the check "
            "boxes on the left side checked)."_qs);
    }
}

void DataSetPage::load()
{
    watch([this] { return m_desk.program.loadDataSet(dataSet()); }, u"Loaded."_qs);
}

bool DataSetPage::watch(const std::function<bool()> &loading, const QString &success)
{
    // "house.qdf, line 2:" says nothing without the lines that explain it.
    QString firstWarning;
    bool isComplete = false;
    const auto listening = connect(&Log::instance(), &Log::lineWritten, this, [&](const QString &text, LogKind kind) {
        if (firstWarning.isEmpty() ? kind != LogKind::Warning : isComplete)
            return;
        isComplete = !firstWarning.isEmpty() && !firstWarning.endsWith(u':') && !text.startsWith(u' ');
        if (!isComplete)
            firstWarning += (firstWarning.isEmpty() ? u""_qs : u" "_qs) + text.trimmed();
    });
    const bool isLoaded = loading();
    disconnect(listening);
    constexpr qsizetype mostShown = 300; // a line of a data file may be long
    if (firstWarning.size() > mostShown)
        firstWarning = firstWarning.left(mostShown) + u'…';
    showDataSets();
    m_loaded();
    if (!firstWarning.isEmpty())
        m_desk.program.commands.DoCommand(u"VIEWLOG"_qs); // brings it out from behind the main window, if the user wants one
    if (!isLoaded)
        return false;
    if (!firstWarning.isEmpty()) {
        const QString whereAll = m_desk.program.config.Logging ? u"Close this window to see them all in the Logging window."_qs
                                                               : u"View > Logging Window has them all."_qs;
        m_state->setText(u"Loaded, with problems. The first: %1"_qs.arg(firstWarning) + u'\n' + whereAll);
    } else if (!success.isEmpty()) {
        m_state->setText(success);
    }
    return true;
}
