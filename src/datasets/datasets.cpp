#include "datasets.h"

#include "config.h"
#include "datasetfile.h"
#include "fastload.h"
#include "folders.h"
#include "kivsystem.h"
#include "prompts.h"
#include "settingslists.h"
#include "textfile.h"
#include "texts.h"

#include <QFile>

#include <algorithm>

static constexpr QStringView extension = u".qds";

bool isDataSet(const QString &path) { return path.endsWith(extension, Qt::CaseInsensitive); }

static bool writeNew(const QString &path) { return WriteDataSetFile(path, {coreDataFile}); }

QString shippedDataSet() { return folders().app + u"data sets/default.qds"_qs; }

QStringList availableDataSets()
{
    const QString &folder = folders().dataSets;
    QStringList names = GetFileList(folder, u"*.qds"_qs);
    if (names.isEmpty() && writeNew(folder + u"default.qds"_qs))
        names += u"default.qds"_qs;
    for (QString &name : names)
        name.prepend(folder);
    return names;
}

std::optional<QString> createDataSet()
{
    QString path;
    for (int number = 1; path.isEmpty() || FileExists(path); ++number)
        path = folders().dataSets + u"New Data Set %1.qds"_qs.arg(number);
    return writeNew(path) ? std::optional(path) : std::nullopt;
}

/// What is wrong with a file name; empty if nothing is.
static QString objectionTo(const QString &name)
{
    static constexpr QStringView forbidden = u"<>:\"/\\|?*";
    const bool hasForbidden = std::ranges::any_of(name, [](QChar c) { return c < u' ' || forbidden.contains(c); });
    if (name.isEmpty())
        return u"A data set needs a name."_qs;
    if (name.startsWith(u'.'))
        return u"The name of a data set can't begin with a dot."_qs;
    return hasForbidden ? u"The name of a data set can't hold any of these characters: %1"_qs.arg(forbidden) : QString();
}

QString renameDataSet(const QString &path, const QString &typedName, Config &config, KIVSystem &library, Prompts &prompts)
{
    const auto refuse = [&](const QString &why) {
        prompts.report(Prompts::Severity::Information, why, u"Rename Data Set"_qs);
        return path;
    };
    QString name = typedName.trimmed();
    if (const QString why = objectionTo(name); !why.isEmpty())
        return refuse(why);
    if (!isDataSet(name))
        name += extension;
    const auto [folder, formerName] = SplitPath(path);
    if (equalsNoCase(name, formerName))
        return path;
    const QString renamed = folder + name;
    if (FileExists(renamed))
        return refuse(u"There is a data set '%1' already."_qs.arg(name));
    if (!QFile::rename(path, renamed))
        return refuse(u"The data set '%1' can't be renamed to '%2'."_qs.arg(formerName, name));

    const auto isThis = [&](const QString &stored) {
        return ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, stored) == path;
    };
    if (isThis(config.DataSetPath + config.DataSet))
        config.DataSet = name;
    if (isThis(library.DataSetPath + library.DataSet))
        library.DataSet = name;
    return renamed;
}

bool deleteDataSet(const QString &path)
{
    if (!QFile::remove(path) && QFile::exists(path))
        return false;
    FastLoad(SplitPath(path).fileName).remove();
    return true;
}

bool hasNewDataFiles(IniFile &settings)
{
    const QStringList files = GetFileList(folders().dataFilesSystem(), u"*.qdf"_qs);
    const QStringList former = IniReadDataFiles(settings);
    IniWriteDataFiles(settings, files);
    return !former.isEmpty()
        && !std::ranges::equal(files, former, [](const QString &a, const QString &b) { return equalsNoCase(a, b); });
}

SavedDataSet saveDataSet(const QString &path, const QStringList &files, Prompts &prompts)
{
    const QString name = SplitPath(path).fileName;
    if (files.isEmpty()) {
        prompts.report(Prompts::Severity::Information,
                       u"There are no files in data set '%1'. Removing the data set."_qs.arg(name));
        const bool onlySeemsEmpty = QFile::exists(path) && !readFile(path);
        if (!onlySeemsEmpty && deleteDataSet(path))
            return SavedDataSet::Deleted;
    } else if (WriteDataSetFile(path, files)) {
        return SavedDataSet::Written;
    }
    prompts.report(Prompts::Severity::Error, u"The data set '%1' can't be written."_qs.arg(name));
    return SavedDataSet::Failed;
}
