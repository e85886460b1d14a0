#include "loadlistcheck.h"

#include "folders.h"
#include "log.h"
#include "prompts.h"
#include "tagtext.h"
#include "textfile.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>
#include <vector>

namespace {

struct LoadedFile
{
    QString name;
    QString path{}; ///< empty for a missing one
    bool isIncomplete = false;
    bool followsAll = false;
    bool isBeforeOthers = false; ///< although it asked to follow all
    QString setting{};
    QStringList taboos{};
    QStringList requirements{}; ///< that aren't met
    QStringList predecessors{}; ///< that come later
};

LoadedFile fileNamed(const QString &reference)
{
    for (const BareName folder : {BareName::InSystemFolder, BareName::InUserFolder}) {
        const QString path = ResolveAliasPath(PathKind::DataFiles, folder, reference);
        if (FileExists(path))
            return {SplitPath(path).fileName, path};
    }
    return {SplitPath(reference).fileName};
}

/// A line without its comment, which stands behind a blank or begins the line. The blank stays.
QStringView withoutComment(QStringView line)
{
    const qsizetype mark = line.indexOf(u"//");
    if (line.startsWith(u'*') || mark == 0)
        return {};
    return mark > 0 && line[mark - 1] == u' ' ? line.first(mark) : line;
}

class LoadListCheck
{
public:
    explicit LoadListCheck(const QStringList &references)
    {
        for (const QString &reference : references)
            m_files.push_back(fileNamed(reference));
        for (size_t i = 0; i < m_files.size(); ++i)
            readHeader(i);
        for (size_t i = 0; i < m_files.size(); ++i) {
            m_files[i].isBeforeOthers = m_files[i].followsAll
                && std::any_of(m_files.begin() + qsizetype(i), m_files.end(),
                               [](const LoadedFile &file) { return !file.followsAll; });
        }
    }

    QString report()
    {
        addSections();
        return m_report;
    }

private:
    void readHeader(size_t position)
    {
        constexpr qsizetype mostCharacters = 10'000;
        const QString &path = m_files[position].path;
        if (path.isEmpty())
            return;
        for (const QString &text : readLines(path, TextEncoding::Detect, mostCharacters)) {
            const QString blanked = BlankNullsAndTabs(text);
            const QStringView line = withoutComment(trimBlanks(blanked));
            if (line.startsWith(u'['))
                return;
            if (const qsizetype equals = line.indexOf(u'='); equals > 0)
                readValue(position, line, line.sliced(equals + 1));
        }
    }

    void readValue(size_t position, QStringView line, QStringView value)
    {
        LoadedFile &file = m_files[position];
        const auto isKey = [line](QStringView key) { return line.startsWith(key, Qt::CaseInsensitive); };
        if (isKey(u"incomplete")) {
            file.isIncomplete |= equalsNoCase(value, u"yes");
        } else if (isKey(u"worldbook")) {
            if (!equalsNoCase(value, u"no"))
                setSetting(position, trimBlanks(value).toString());
        } else if (isKey(u"taboo")) {
            for (const QString &entry : entriesOf(value)) {
                for (const LoadedFile &other : m_files) {
                    if (equalsNoCase(entry, other.name))
                        file.taboos += entry;
                }
            }
        } else if (isKey(u"requires")) {
            for (const QString &entry : entriesOf(value)) {
                if (!isAmong(entry, 0, position))
                    file.requirements += entry;
            }
        } else if (isKey(u"loadafter")) {
            for (const QString &entry : entriesOf(value)) {
                file.followsAll |= equalsNoCase(entry, u"all");
                if (isAmong(entry, position, m_files.size() - 1))
                    file.predecessors += entry;
            }
        }
    }

    static QStringList entriesOf(QStringView list)
    {
        QStringList entries = ParseToArray(list, u",", Nesting::Quotes | Nesting::Braces);
        for (QString &entry : entries)
            entry = trimBlanks(unwrapped(entry)).toString();
        return entries;
    }

    bool isAmong(const QString &name, size_t first, size_t last) const
    {
        return std::any_of(m_files.begin() + qsizetype(first), m_files.begin() + qsizetype(last) + 1,
                           [&](const LoadedFile &file) { return equalsNoCase(file.name, name); });
    }

    void setSetting(size_t position, const QString &setting)
    {
        m_files[position].setting = setting;
        m_hasSeveralSettings |= std::ranges::any_of(m_files, [&](const LoadedFile &file) {
            return !file.setting.isEmpty() && file.setting != setting;
        });
    }

    template<class Tell>
    void addSection(QStringView title, const QString &explanation, Tell tell)
    {
        static const QString rule = QString(30, u'-');
        if (!m_report.isEmpty())
            m_report += u"\r\n"_qs;
        for (const QString &line : {rule, title.toString(), rule, explanation, QString()})
            addLine(line);
        for (const LoadedFile &file : m_files)
            tell(file);
    }
    void addLine(const QString &line) { m_report += line + u"\r\n"_qs; }
    void addEach(const LoadedFile &file, QStringView relation, const QStringList &others)
    {
        for (const QString &other : others) {
            if (!other.isEmpty())
                addLine(file.name + relation.toString() + other);
        }
    }
    bool any(bool (*isSo)(const LoadedFile &)) const { return std::ranges::any_of(m_files, isSo); }

    void addSections()
    {
        const bool hasTaboos = any([](const LoadedFile &file) { return !file.taboos.isEmpty(); });
        const bool lacksFiles = any([](const LoadedFile &file) { return !file.requirements.isEmpty(); });
        if (any([](const LoadedFile &file) { return file.path.isEmpty(); })) {
            addSection(u"MISSING FILES",
                       u"Some of the files you want to load appear to be missing, or are not actual files. These files are:"_qs,
                       [this](const LoadedFile &file) {
                           if (file.path.isEmpty())
                               addLine(file.name);
                       });
        }
        if (hasTaboos) {
            addSection(
                u"TABOO",
                u"Some of the files you are loading are marked as Taboo to some of the other files you are loading. This means "
                "that they have been found incompatible with each other. These files are:"_qs,
                [this](const LoadedFile &file) { addEach(file, u" <-> ", file.taboos); });
        }
        if (lacksFiles) {
            addSection(
                u"REQUIRES",
                u"Some of the files you are loading require other files to be loaded BEFORE them in the load order. These files "
                "are:"_qs,
                [this](const LoadedFile &file) { addEach(file, u" -> requires -> ", file.requirements); });
        }
        if (any([](const LoadedFile &file) { return file.isBeforeOthers || !file.predecessors.isEmpty(); })) {
            addSection(
                u"LOADAFTER",
                u"Some of the files you are loading request that they be loaded AFTER some other files in the load order. These "
                "files are:"_qs,
                [this](const LoadedFile &file) {
                    addEach(file, u" -> after -> ", file.predecessors);
                    if (file.isBeforeOthers)
                        addLine(file.name + u" -> after -> ALL regular data files"_qs);
                });
        }
        if (m_hasSeveralSettings) {
            addSection(
                u"WORLD BOOKS",
                u"The following files are marked as World Books. In a World Book, some traits may be different from and/or "
                "incompatiable with the versions of those traits found in the Quarn Core Rules or other source books, and "
                "loading files from multiple world book settings together can result in unexpected behavoir of some traits. You "
                "should remove from your data set files that do not share the same setting tag."_qs,
                [this](const LoadedFile &file) {
                    if (!file.setting.isEmpty())
                        addLine(file.name + u" [Setting: "_qs + file.setting + u']');
                });
        }
        addIncomplete(hasTaboos || lacksFiles || m_hasSeveralSettings);
    }

    /// Alone, they are no reason to stop.
    void addIncomplete(bool isShown)
    {
        if (!any([](const LoadedFile &file) { return file.isIncomplete; }))
            return;
        if (isShown) {
            addSection(
                u"INCOMPLETE",
                u"The following files are marked as Incomplete. An 'Incomplete' file does not contain all the data from the "
                "related source material, and you may find the trait you are looking for is missing or incomplete."_qs,
                [this](const LoadedFile &file) {
                    if (file.isIncomplete)
                        addLine(file.name);
                });
            return;
        }
        if (!m_report.isEmpty())
            m_report += u"\r\n"_qs;
        LogWrite(u"The following files are marked as Incomplete."_qs);
        for (const LoadedFile &file : m_files) {
            if (file.isIncomplete)
                LogWrite(u"->"_qs + file.name);
        }
    }

    std::vector<LoadedFile> m_files;
    QString m_report;
    bool m_hasSeveralSettings = false;
};

} // namespace

QString loadListProblems(const QStringList &files) { return files.isEmpty() ? QString() : LoadListCheck(files).report(); }

bool ValidateDataFileList(const QStringList &files, Prompts &prompts)
{
    const QString problems = loadListProblems(files);
    return !problems.isEmpty()
        && !prompts.showMessage(
            {u"Flagged Files"_qs,
             u"Notices have been generated, and are shown below.\r\n\r\nClick OK to continue loading these files "
             "anyway, or click Cancel to make changes."_qs,
             problems, u"I want to load these files anyway."_qs});
}
