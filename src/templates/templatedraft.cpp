#include "templatedraft.h"

#include "folders.h"
#include "textfile.h"

#include <QDataStream>
#include <QFile>

#include <concepts>
#include <tuple>

static auto fieldsOf(std::derived_from<TraitAndValue> auto &entry) { return std::tie(entry.trait, entry.value); }
static auto fieldsOf(std::derived_from<PickLimit> auto &limit) { return std::tie(limit.qualifier, limit.value); }
static auto fieldsOf(std::derived_from<SelectionRecord::Row> auto &row) { return std::tie(row.trait, row.upto, row.downto); }

static auto fieldsOf(std::derived_from<SelectionRecord> auto &selection)
{
    auto &[text, points, items, rows] = selection;
    return std::tie(text, points[0], points[1], items[0], items[1], rows);
}

static auto fieldsOf(std::derived_from<TemplateRecord> auto &record)
{
    auto &[name, nameExt, categories, cost, displayCost, description, features, race, owns, locks, hides, gives, needs, sets,
           adds, creates, selections] = record;
    return std::tie(name, nameExt, categories, cost, displayCost, description, features, race, owns, locks, hides, gives, needs,
                    sets, adds, creates, selections);
}

template<class Record>
static auto operator<<(QDataStream &stream, const Record &record) -> decltype(fieldsOf(record), stream)
{
    std::apply([&](const auto &...fields) { (stream << ... << fields); }, fieldsOf(record));
    return stream;
}

template<class Record>
static auto operator>>(QDataStream &stream, Record &record) -> decltype(fieldsOf(record), stream)
{
    std::apply([&](auto &...fields) { (stream >> ... >> fields); }, fieldsOf(record));
    return stream;
}

static QString draftFile() { return folders().appData + u"unsaved template"_qs; }

std::optional<TemplateRecord> readTemplateDraft()
{
    if (!FileExists(draftFile()))
        return {};
    QDataStream stream(readFile(draftFile()).value_or(QByteArray()));
    stream.setVersion(QDataStream::Qt_6_4);
    TemplateRecord draft;
    stream >> draft;
    return stream.status() == QDataStream::Ok ? std::optional(draft) : std::nullopt;
}

void writeTemplateDraft(const TemplateRecord &draft)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_6_4);
    stream << draft;
    writeFile(draftFile(), bytes);
}

void removeTemplateDraft() { QFile::remove(draftFile()); }
