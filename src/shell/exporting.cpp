#include "exporting.h"

#include "files/characterfile.h"
#include "folders.h"
#include "log.h"
#include "opencharacters.h"
#include "richtext.h"
#include "sheetprofiles.h"
#include "textfile.h"
#include "texts.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QScopeGuard>
#include <QScopedValueRollback>

QString CleanFileName(const QString &name)
{
    QString clean = name;
    for (QChar &c : clean) {
        if (c == u'<')
            c = u'[';
        else if (c == u'>')
            c = u']';
        else if (u"*?/\\:|';\""_qs.contains(c))
            c = u'_';
        else if (c.category() == QChar::Other_Control) // such as a line break that was pasted into a name
            c = u' ';
    }
    return clean;
}

/// Disks take 255 bytes, with all endings.
static QString shortEnoughForFile(const QString &name)
{
    constexpr int most = 200;
    const QByteArray bytes = name.toUtf8();
    if (bytes.size() <= most)
        return name;
    QString cut = QString::fromUtf8(bytes.first(most));
    while (cut.endsWith(QChar::ReplacementCharacter)) // half a letter
        cut.chop(1);
    return cut;
}

QString nameWithPlayer(const KIVCharacter &character)
{
    const QString name = withExtension(character.Name, character.Player);
    return trimBlanks(name).isEmpty() ? u"UNNAMED"_qs : shortEnoughForFile(name);
}

QString proposedExportFile(const KIVCharacter &character)
{
    return character.FileName.isEmpty() ? folders().characters + CleanFileName(nameWithPlayer(character)) : character.FileName;
}

QStringList ExportOrder::extensions() const
{
    QStringList all = formats;
    if (isCustom)
        all += trimBlanks(extension).isEmpty() ? u"TXT"_qs : trimBlanks(extension).toString();
    if (hasXml)
        all += u"XML"_qs;
    return all;
}

QString ExportOrder::problem() const
{
    if (formats.isEmpty() && !isCustom && !hasXml)
        return u"No format was chosen, so there is nothing to export."_qs;
    const SheetProfile filter = ParseSheetProfile(sheet);
    const bool needsFilter = !formats.isEmpty() || isCustom;
    if (needsFilter && !FileExists(filter.folder + filter.file))
        return u"The export filter '%1' does not exist."_qs.arg(filter.folder + filter.file);
    return {};
}

std::optional<QString> extensionInName(const QString &sheetFile)
{
    const qsizetype open = sheetFile.indexOf(u'{');
    const qsizetype close = open < 0 ? -1 : sheetFile.indexOf(u'}', open);
    if (close < 0)
        return {};
    return sheetFile.sliced(open + 1, close - open - 1);
}

QString Exporter::outputFile(const QString &extension) const
{
    QString ending = extension.startsWith(u'.') ? extension : u'.' + extension;
    auto [folder, name] = SplitPath(LastExportFile);
    if (folder.isEmpty())
        folder = folders().characters;
    if (name.isEmpty())
        name = nameWithPlayer(*m_characters.current()) + u".kiv4"_qs;
    if (name.endsWith(ending, Qt::CaseInsensitive)) { // typed with it
        ending = name.last(ending.size());
        name.chop(ending.size());
    }
    const auto path = [&](const QString &number) { return folder + CleanFileName(name + number + ending); };
    QString file = path({});
    for (int n = 2; keepsOwnFiles && m_written.contains(file.toLower()); ++n)
        file = path(u" (%1)"_qs.arg(n));
    return file;
}

Exporter::Outcome Exporter::run(const QString &format, const QString &file)
{
    const SheetSurroundings surroundings{m_config,  m_prompts, m_optionSets, m_characters.all(), m_characters.current(),
                                         m_printer, unattended};
    const SheetResult result =
        PrintReport(surroundings,
                    {.SheetFile = ExportSheet, .ExportMode = format, .ExportFile = file, .isRecalculated = m_isRecalculated});
    if (result.isDone)
        return {file, {}};
    const bool isCancelled = result.problem.isEmpty();
    return {file, isCancelled ? u"Cancelled"_qs : result.problem, isCancelled};
}

QStringList Exporter::filesInTheWay(const ExportOrder &order) const
{
    QStringList files;
    for (const QString &extension : order.extensions()) {
        if (const QString file = outputFile(extension); QFileInfo::exists(file) && !files.contains(file))
            files += file;
    }
    return files;
}

QList<Exporter::Outcome> Exporter::ExportAll(const ExportOrder &order)
{
    ExportSheet = order.sheet;
    const QScopedValueRollback recalculated(m_isRecalculated, false);
    QList<Outcome> outcomes;
    const auto isGoingOn = [&] { return outcomes.isEmpty() || !outcomes.last().isCancelled; };
    for (const QString &format : order.formats) {
        if (isGoingOn())
            outcomes += Export(format);
        m_isRecalculated = true; // or the user didn't want it: one question is enough
    }
    if (order.isCustom && isGoingOn())
        outcomes += ExportText(trimBlanks(order.extension).toString());
    if (order.hasXml && isGoingOn())
        outcomes += ExportXML();
    return outcomes;
}

Exporter::Outcome Exporter::write(const QString &extension, const std::function<Outcome(const QString &file)> &make)
{
    const QString file = outputFile(extension);
    LogWrite(u"Exporting to "_qs + file);
    const QString ending = QFileInfo(file).suffix();
    if (ending.startsWith(u"kiv", Qt::CaseInsensitive)) // what opens as a character must not be replaced by a text
        return {file, u"Files that end in '.%1' are characters. Please choose another extension."_qs.arg(ending)};
    const Outcome outcome = make(file);
    if (outcome.problem.isEmpty())
        m_written.insert(file.toLower());
    return outcome;
}

Exporter::Outcome Exporter::Export(const QString &format, const QString &extension)
{
    if (format == u"TXT")
        return ExportText(extension);
    return write(extension.isEmpty() ? format : extension, [&](const QString &file) { return run(format, file); });
}

/// The lines of a page. A row of a table is one, with a tab behind each cell; what stands lower in its cells follows in lines
/// of its own.
static QStringList linesOf(const RichText &page)
{
    QStringList lines;
    for (auto paragraph = page.begin(); paragraph != page.end();) {
        const auto row = paragraph->row;
        if (!row) {
            lines << (paragraph++)->text();
            continue;
        }
        std::vector<QStringList> cells;
        qsizetype height = 0;
        for (; paragraph != page.end() && paragraph->row == row; ++paragraph) {
            cells.resize(size_t(paragraph->cell) + 1);
            cells.back() << paragraph->text();
            height = std::max(height, cells.back().size());
        }
        for (qsizetype line = 0; line < height; ++line) {
            lines.emplace_back();
            for (const QStringList &cell : cells)
                lines.back() += cell.value(line) + u'\t';
        }
    }
    return lines;
}

Exporter::Outcome Exporter::ExportText(const QString &extension)
{
    return write(extension.isEmpty() ? u"TXT"_qs : extension, [this](const QString &file) { return writeText(file); });
}

Exporter::Outcome Exporter::writeText(const QString &file)
{
    // A scheduled job may run without a settings folder.
    const bool hasSettings = QFileInfo(folders().appData).isWritable();
    const QString richFile = UniqueTempFileName(hasSettings ? folders().appData : QDir::tempPath() + u'/');
    const auto removeRichFile = qScopeGuard([&] { QFile::remove(richFile); });
    const Outcome rich = run(u"RTF"_qs, richFile);
    const std::optional<QByteArray> rtf = rich.problem.isEmpty() ? readFile(richFile) : std::nullopt;
    if (!rtf) {
        LogWrite(u"Unable to continue with TXT export"_qs);
        return {file, rich.problem.isEmpty() ? u"The sheet wrote nothing."_qs : rich.problem, rich.isCancelled};
    }
    QString problem;
    writeFile(file, toAnsiOrUtf8(linesOf(readRichPage(QString::fromLatin1(*rtf), {})).join(u"\r\n"_qs)), &problem);
    return {file, problem};
}

Exporter::Outcome Exporter::ExportXML()
{
    return write(u"XML"_qs, [this](const QString &file) {
        QString problem;
        writeFile(file, characterXml(*m_characters.current()), &problem);
        return Outcome{file, problem};
    });
}
