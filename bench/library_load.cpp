// How long a library of full size takes, beside Qt's JSON parser on the same records.

#include "config.h"
#include "datasetfile.h"
#include "datasetloader.h"
#include "fastload.h"
#include "kivsystem.h"
#include "prompts.h"
#include "tagtext.h"
#include "textfile.h"
#include "traitlines.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <malloc.h>

/// One data set of 50,000 traits and the modifiers and groups that go with them, spread as in real sets.
class LargeDataSet
{
public:
    static LargeDataSet &instance()
    {
        static LargeDataSet dataSet;
        return dataSet;
    }

    QByteArray json;   ///< the same traits
    qint64 bytes = 0;  ///< of the data files
    Config config;

    std::unique_ptr<KIVSystem> load()
    {
        Prompts prompts;
        return LoadDataSet(u"large.qds"_qs, config, prompts);
    }

private:
    struct Kind
    {
        QStringView section;
        int count;
        QStringView fields;
    };

    LargeDataSet()
    {
        folders() = Folders::under(m_folder.filePath(u"app"_qs), m_folder.filePath(u"data"_qs), m_folder.filePath(u"user"_qs));
        folders().create();
        QDir().mkpath(folders().dataFilesSystem());
        config = Config();

        static constexpr Kind kinds[] = {
            {u"ATTRIBUTES", 100, u"basevalue(10), up(10), down(-10), step(1), minscore(0), mainwin(%1), symbol(A%1)"},
            {u"ADVANTAGES", 7000, u"5/10/15, upto(%1), gives(+%1 to ST:DX, +1 to SK:%2), needs(ST:IQ >= 1%1), page(B%3)"},
            {u"DISADVANTAGES", 5000, u"-10, taboo(AD:%2), mods(Self-Control), gives(-%1 to ST:Will), page(B%3)"},
            {u"QUIRKS", 1500, u"-1, page(B%3)"},
            {u"PERKS", 2500, u"1, needs(SK:%2), page(B%3)"},
            {u"SKILLS", 14000, u"DX/A, default(DX-5, SK:%2-%1, SK:%2 (%3)-3), needs(AD:%2), page(B%3)"},
            {u"SPELLS", 8000, u"type(IQ/H), needs(SP:%2, AD:Magery %1 | 5 CO:Fire), class(Regular), time(%1 sec), page(M%3)"},
            {u"EQUIPMENT", 6900, u"basecost(%3), baseweight(%1), lc(4), tl(%1), needs(AD:%2), page(B%3)"},
            {u"EQUIPMENT", 4000,
             u"basecost(%3), baseweight(%1), newmode(swing, damage(sw+%1), damtype(cut), reach(1), parry(0), "
             "skillused(SK:%2, DX-5), minst(1%1)), newmode(thrust, damage(thr+%1), damtype(imp), reach(1,2), parry(0), "
             "skillused(SK:%2, DX-5), minst(1%1)), page(B%3)"},
            {u"TEMPLATES", 1000, u"90, owns(yes), adds(SK:%2=%1, AD:%2, #choice(Weapon, SK:%2, SK:%2 (%3))), page(B%3)"},
        };
        QString text = u"version=3\n"_qs;
        QJsonArray records;
        for (const Kind &kind : kinds) {
            text += u"\n[%1]\n"_qs.arg(kind.section);
            for (int i = 0; i < kind.count; ++i) {
                if (i % 40 == 0)
                    text += u'<' + word() + u">\n"_qs;
                const QString line = traitLine(kind);
                text += line + u'\n';
                records.append(record(line));
            }
        }
        text += u"[MODIFIERS]\n"_qs;
        for (int i = 0; i < 1500; ++i)
            text += (i % 30 ? QString() : u"<%1>\n"_qs.arg(word()))
                + u"%1 %2, +10%/+20%, upto(5), page(B1)\n"_qs.arg(word()).arg(i);
        text += u"[GROUPS]\n"_qs;
        for (int i = 0; i < 2000; ++i)
            text += (i % 50 ? QString() : u"<%1>\n"_qs.arg(word())) + u"SK:%1 %2\n"_qs.arg(word()).arg(i);

        json = QJsonDocument(records).toJson(QJsonDocument::Compact);
        const QByteArray file = text.toUtf8();
        bytes = file.size();
        writeFile(folders().dataFilesSystem() + u"large.qdf"_qs, file);
        WriteDataSetFile(folders().dataSets + u"large.qds"_qs, {u"large.qdf"_qs});
    }

    QString word()
    {
        static constexpr QStringView syllables[] = {u"ba", u"dor", u"el",  u"fin", u"gar", u"hul", u"ir",  u"kan",
                                                    u"lo", u"mer", u"nis", u"or",  u"per", u"qua", u"ris", u"tol"};
        QString text;
        for (int i = 0; i < 4; ++i)
            text += syllables[m_random.bounded(16)];
        text[0] = text[0].toUpper();
        return text;
    }
    QString traitLine(const Kind &kind)
    {
        QString fields = kind.fields.toString();
        fields.replace(u"%1"_qs, QString::number(m_random.bounded(1, 10)));
        fields.replace(u"%2"_qs, word());
        fields.replace(u"%3"_qs, QString::number(m_random.bounded(100, 600)));
        return word() + u' ' + word() + (m_random.bounded(4) ? QString() : u" (%1)"_qs.arg(word())) + u", "_qs + fields
            + u", description("_qs + word() + u' ' + word() + u" when "_qs + word() + u" is near)"_qs;
    }
    static QJsonObject record(const QString &line)
    {
        QJsonObject object;
        for (const Tag &tag : ReturnTagItems(ReturnGenericItem(line)))
            object.insert(tag.name, tag.value);
        return object;
    }

    QTemporaryDir m_folder;
    QRandomGenerator m_random{1};
};

static void JsonParser(benchmark::State &state)
{
    const QByteArray &json = LargeDataSet::instance().json;
    for (auto _ : state)
        benchmark::DoNotOptimize(QJsonDocument::fromJson(json));
    state.counters["MB"] = json.size() / 1e6;
}
BENCHMARK(JsonParser)->Unit(benchmark::kMillisecond);

static void loadLibrary(benchmark::State &state, bool fast)
{
    LargeDataSet &dataSet = LargeDataSet::instance();
    dataSet.config.KeepFastFiles = fast;
    dataSet.load();
    const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
    std::unique_ptr<KIVSystem> library;
    for (auto _ : state) {
        state.PauseTiming();
        library.reset();
        if (!fast)
            FastLoad(u"large.qds"_qs).remove();
        state.ResumeTiming();
        library = dataSet.load();
    }
    const size_t after = mallinfo2().uordblks + mallinfo2().hblkhd;
    state.counters["traits"] = library->Items.count();
    state.counters["MB"] = dataSet.bytes / 1e6;
    state.counters["memory/size"] = double(after - before) / dataSet.bytes;
}
static void FullLoad(benchmark::State &state) { loadLibrary(state, false); }
static void CacheLoad(benchmark::State &state) { loadLibrary(state, true); }
BENCHMARK(FullLoad)->Unit(benchmark::kMillisecond);
BENCHMARK(CacheLoad)->Unit(benchmark::kMillisecond);

static void FindByName(benchmark::State &state)
{
    static const std::unique_ptr<KIVSystem> library = LargeDataSet::instance().load();
    int i = 0;
    for (auto _ : state) {
        const clsSystemItem &item = *library->Items.at(i = (i + 7919) % library->Items.count());
        benchmark::DoNotOptimize(library->ItemPositionByNameAndExt(item.fullNameView(), item.ItemType()));
    }
}
BENCHMARK(FindByName);

BENCHMARK_MAIN();
