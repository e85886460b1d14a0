#include "datasetloader.h"

#include "config.h"
#include "datafilereader.h"
#include "datasetfile.h"
#include "fastload.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "log.h"
#include "prompts.h"
#include "settingslists.h"
#include "texts.h"
#include "textfile.h"
#include "textsplitter.h"
#include "version.h"

#include <QElapsedTimer>
#include <QMap>
#include <QSet>
#include <QVersionNumber>

#include <algorithm>

static DataFile dataFileAt(const QString &path)
{
    const auto [folder, fileName] = SplitPath(path);
    return {folder, fileName};
}

DataFile locateDataFile(const QString &entry)
{
    QString path = ResolveAliasPath(PathKind::DataFiles, BareName::InSystemFolder, entry);
    if (!FileExists(path)) {
        const QString alias = IniGetAlias(entry);
        if (alias.isEmpty()) {
            path = ResolveAliasPath(PathKind::DataFiles, BareName::InUserFolder, entry);
        } else if (equalsNoCase(alias, u"deleted")) {
            LogWrite(u"File is no longer used by KIV, and is no longer available:"_qs, LogKind::Warning);
            LogWrite(u"  "_qs + entry);
            LogWrite(u"  Its data is most likely now part of the core rule book's data file."_qs);
            return {};
        } else {
            LogWrite(u"File has been moved from:"_qs);
            LogWrite(u"  "_qs + entry);
            LogWrite(u"  And is now found here:"_qs);
            LogWrite(u"    "_qs + alias);
            path = ResolveAliasPath(PathKind::DataFiles, BareName::InSystemFolder, alias);
        }
    }
    DataFile file = dataFileAt(path);
    if (file.folder.isEmpty())
        file.folder = folders().dataFilesSystem();
    if (file.fileName.isEmpty())
        file.fileName = u"<NoFileNameProvided>"_qs;
    return file;
}

static QString secondsSince(const QElapsedTimer &timer) { return QString::number(timer.elapsed() / 1000.0); }

class DataSetLoad
{
public:
    DataSetLoad(const QString &dataSet, Config &config, Prompts &prompts)
        : m_config(config), m_prompts(prompts), m_dataSet(ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, dataSet))
    {
    }

    std::unique_ptr<KIVSystem> run();

private:
    bool findDataSet();
    std::unique_ptr<KIVSystem> newLibrary() const;
    bool readDataFiles(KIVSystem &library);
    bool findDataFile(DataFile &file);
    void saveDataSet(const KIVSystem &library) const;
    void writeFastLoad(const KIVSystem &library, const FastLoad &fastLoad) const;
    void tellAboutUnknownSkillTypes(const KIVSystem &library) const;
    void tellAboutUnreadableFiles() const;
    void tellAboutNewerVersions() const;

    Config &m_config;
    Prompts &m_prompts;
    QString m_dataSet; ///< a real path
    bool m_wasChosen = false;
    QStringList m_entries;
    std::vector<DataFile> m_files;
    std::vector<FastLoad::FileCheck> m_checks; ///< of the files that were read
    QStringList m_newerFiles; ///< they ask for a later program
    QStringList m_unreadableFiles;
    QStringList m_damagedFiles;
    std::unique_ptr<Progress> m_progress;
};

/// Offers another data set when this one is missing.
bool DataSetLoad::findDataSet()
{
    while (!FileExists(m_dataSet)) {
        const QString text = u"The Data Set that I'm supposed to use (%1) doesn't seem to exist. Please create it, or "
                             "select another, from the next dialog box. (Press Cancel to skip loading the Data Set.)"_qs;
        if (!m_prompts.isOkay(text.arg(SplitPath(m_dataSet).fileName), u"Missing Data Set"_qs))
            return false;
        const QString chosen = m_prompts.pickFile({.title = u"Data Sets"_qs,
                                                   .folder = folders().dataSets,
                                                   .fileName = SplitPath(m_dataSet).fileName,
                                                   .filters = {u"Data Sets (*.qds)"_qs},
                                                   .isLost = true});
        if (chosen.isEmpty())
            return false;
        m_dataSet = ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, chosen);
        m_wasChosen = true;
    }
    return true;
}

std::unique_ptr<KIVSystem> DataSetLoad::newLibrary() const
{
    auto library = std::make_unique<KIVSystem>();
    library->DataSetPath = SplitPath(m_dataSet).folder;
    library->DataSet = SplitPath(m_dataSet).fileName;
    library->dataFiles = m_files;
    return library;
}

/// Asks where a missing file is, until it is found. Returns false when the user would rather go without.
bool DataSetLoad::findDataFile(DataFile &file)
{
    while (!FileExists(file.path())) {
        const QString text = u"The Data File that I'm supposed to load now (%1) doesn't seem to exist. Please select the "
                             "folder where it can be found from the next dialog box. (Press Cancel to skip loading this "
                             "file.)"_qs;
        const auto skip = [&file] {
            LogWrite(u"Skipping file (%1)"_qs.arg(file.path()), LogKind::Warning);
            return false;
        };
        if (!m_prompts.isOkay(text.arg(file.path()), u"Data File Not Found"_qs))
            return skip();
        const QString chosen = m_prompts.pickFile({.title = u"Find Folder Containing: "_qs + file.fileName,
                                                   .folder = folders().dataFilesUser,
                                                   .fileName = file.fileName,
                                                   .filters = {u"Data Files (*.qdf)"_qs},
                                                   .isLost = true});
        if (chosen.isEmpty())
            return skip();
        file = dataFileAt(chosen);
    }
    return true;
}

/// Returns false when the user stopped it.
bool DataSetLoad::readDataFiles(KIVSystem &library)
{
    const double share = 1.0 / std::max<std::size_t>(library.dataFiles.size(), 1);
    double before = 0;
    QString fileName;
    DataFileReader reader(library, [&](double done) { return m_progress->update(before + done * share, fileName); });
    for (DataFile &file : library.dataFiles) {
        if (!file.fileName.isEmpty() && findDataFile(file)) {
            fileName = file.fileName;
            LogWrite(u"Loading "_qs + fileName);
            if (!m_progress->update(before, fileName))
                return false;
            QElapsedTimer timer;
            timer.start();
            const std::optional<QByteArray> bytes = readFile(file.path());
            if (const QString advice = adviceForText(bytes.value_or(QByteArray())); !advice.isEmpty()) {
                m_unreadableFiles += file.path() + u"\r\n"_qs + advice;
            } else if (bytes) {
                if (bytes->isEmpty() || bytes->contains('\0'))
                    m_damagedFiles += file.path();
                const auto result = reader.read(decodeText(*bytes, TextEncoding::Detect), fileName);
                if (!result.isComplete)
                    return false;
                if (!result.problems.isEmpty())
                    m_prompts.note(result.problems.join(u'\n'));
                if (QVersionNumber::fromString(trimBlanks(result.targetedProgramVersion))
                    > QVersionNumber::fromString(VersionText()))
                    m_newerFiles += u"%1 (specifies v.%2)"_qs.arg(file.path(), result.targetedProgramVersion);
                if (m_config.KeepFastFiles && result.problems.isEmpty()) // else the next load tells them again
                    m_checks.push_back(FastLoad::check(*bytes));
            } else {
                m_unreadableFiles += file.path();
            }
            LogWrite(u"File load took %1 seconds"_qs.arg(secondsSince(timer)));
        }
        before += share;
    }
    return true;
}

/// Removes the categories that no item names.
static void LoadDataSetCatCleanup(KIVSystem &library)
{
    clsSortedCatCollection used;
    PerType<QSet<QString>> seen; // few lists of categories for many items
    for (const clsSystemItem *item : library.Items) {
        const int type = item->ItemType();
        if (seen[type].contains(item->Category()))
            continue;
        seen[type].insert(item->Category());
        for (const QString &name : ParseToArray(item->Category(), u",", Nesting::None))
            used.add({name, {}, type}, QString::number(type) + name);
    }
    for (int i = library.Cats.count() - 1; i >= 0; --i) {
        const clsCategory &category = *library.Cats.at(i);
        if (!used.contains(category.collectionKey()))
            library.Cats.removeAt(i);
    }
}

/// Writes the set again when a file was found elsewhere, or is gone for good. A file that is missing may come back,
/// so its entry stays.
void DataSetLoad::saveDataSet(const KIVSystem &library) const
{
    QStringList entries;
    bool hasChanged = false;
    for (std::size_t i = 0; i < library.dataFiles.size(); ++i) {
        const DataFile &file = library.dataFiles[i];
        const QString &before = m_entries[qsizetype(i)];
        const QString path = ResolveAliasPath(PathKind::DataFiles, BareName::InSystemFolder, before);
        const bool isKept = !file.fileName.isEmpty() && (path == file.path() || !FileExists(file.path()));
        hasChanged |= !isKept;
        if (!file.fileName.isEmpty())
            entries += isKept ? before : MakeAliasPath(PathKind::DataFiles, file.path());
    }
    if (hasChanged && !WriteDataSetFile(m_dataSet, entries))
        LogWrite(u"The data set keeps its old list of files."_qs, LogKind::Warning);
}

void DataSetLoad::writeFastLoad(const KIVSystem &library, const FastLoad &fastLoad) const
{
    const auto named = std::ranges::count_if(library.dataFiles, [](const DataFile &file) { return !file.fileName.isEmpty(); });
    if (!m_config.KeepFastFiles || std::ssize(m_checks) != named) {
        fastLoad.remove();
        return;
    }
    QElapsedTimer timer;
    timer.start();
    LogWrite(u"Building FastLoad..."_qs);
    fastLoad.write(library, m_checks);
    LogWrite(u"FastLoad creation took %1 seconds"_qs.arg(secondsSince(timer)));
}

/// A type may stand in a later file than its skills, so this is known at the end.
void DataSetLoad::tellAboutUnknownSkillTypes(const KIVSystem &library) const
{
    QMap<QString, QString> examples; // under their types
    for (const int itemType : {ItemTypes::Skill, ItemTypes::Spell}) {
        for (const clsSystemItem *item : library.ItemsByType(itemType)) {
            const QString type = item->TagItem(u"type");
            const bool isChosenLater = type.contains(u'%');
            if (!type.isEmpty() && !isChosenLater && !library.SkillTypes.contains(type))
                examples.insert(type, item->FullName());
        }
    }
    for (const auto &[type, name] : examples.asKeyValueRange()) {
        const QString text = u"No data file has the skill type '%1'. '%2' needs it for its level and cost."_qs.arg(type, name);
        LogWrite(text, LogKind::Warning);
        m_prompts.note(text);
    }
}

void DataSetLoad::tellAboutUnreadableFiles() const
{
    if (m_entries.isEmpty()) {
        m_prompts.report(Prompts::Severity::Warning,
                         u"The data set '%1' names no data files, so there is nothing to choose from."_qs.arg(m_dataSet));
    }
    const auto tell = [this](const QStringList &files, const QString &text) {
        if (!files.isEmpty())
            m_prompts.report(Prompts::Severity::Warning, text + u"\r\n\r\n"_qs + files.join(u"\r\n"_qs));
    };
    tell(m_unreadableFiles, u"The following data files can't be read, so all that they hold is missing:"_qs);
    tell(m_damagedFiles, u"The following data files are damaged, so some or all of what they hold is missing:"_qs);
}

void DataSetLoad::tellAboutNewerVersions() const
{
    if (m_newerFiles.isEmpty())
        return;
    const QString text = u"The following files all specify a version of KIV that is more recent than your own (which is "
                         "v.%1):\r\n\r\n%2\r\n\r\nThese files may make use of features or options that are not available in "
                         "this version of KIV. You should select 'Check for Update!' from the 'Help' menu and download the "
                         "most recent version of KIV."_qs;
    m_prompts.report(Prompts::Severity::Information, text.arg(VersionText(), m_newerFiles.join(u"\r\n"_qs)));
}

std::unique_ptr<KIVSystem> DataSetLoad::run()
{
    if (!findDataSet())
        return nullptr;
    QElapsedTimer timer;
    timer.start();
    const QString name = SplitPath(m_dataSet).fileName;
    LogWrite(u"Loading Data File Set: "_qs + name);
    if (!readFile(m_dataSet)) {
        m_prompts.report(Prompts::Severity::Error, u"The data set '%1' can't be read, and was not loaded."_qs.arg(m_dataSet));
        return nullptr;
    }
    m_entries = ReadDataSetFiles(m_dataSet);
    for (const QString &entry : m_entries)
        m_files.push_back(locateDataFile(entry));

    m_progress = m_prompts.startProgress(u"Loading "_qs + name);
    m_progress->update(0, u"Verifying FastLoad status..."_qs);
    const FastLoad fastLoad(name);
    std::unique_ptr<KIVSystem> library = newLibrary();
    const bool isFast = m_config.KeepFastFiles && fastLoad.read(*library, m_files);
    if (isFast) {
        library->setComplete();
        LogWrite(u"Data Set FastLoad took %1 seconds"_qs.arg(secondsSince(timer)));
    } else {
        library = newLibrary();
        if (!readDataFiles(*library))
            return nullptr;
        LoadDataSetCatCleanup(*library);
        library->setComplete();
        LogWrite(u"Data Set load took %1 seconds"_qs.arg(secondsSince(timer)));
        saveDataSet(*library);
        writeFastLoad(*library, fastLoad);
    }
    m_progress.reset();

    // A user may have changed these options since, so only another set changes them again, or other settings in it.
    const QString applied = (QStringList(MakeAliasPath(PathKind::DataSets, m_dataSet)) + library->settings).join(u'|');
    if (!equalsNoCase(m_config.SettingsDataSet, applied)) {
        applySettings(library->settings, m_config);
        m_config.SettingsDataSet = applied;
    }
    if (m_wasChosen) {
        m_config.DataSetPath = library->DataSetPath;
        m_config.DataSet = library->DataSet;
    }
    tellAboutUnknownSkillTypes(*library);
    tellAboutUnreadableFiles();
    tellAboutNewerVersions();
    return library;
}

std::unique_ptr<KIVSystem> LoadDataSet(const QString &dataSet, Config &config, Prompts &prompts)
{
    return DataSetLoad(dataSet, config, prompts).run();
}
