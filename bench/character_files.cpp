#include "character.h"
#include "config.h"
#include "datafilereader.h"
#include "files/characterfile.h"
#include "kivsystem.h"
#include "tagtext.h"
#include "textfile.h"
#include "traitprompts.h"

#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <benchmark/benchmark.h>

// A character of 2,000 traits, saved and loaded beside the same tags as XML.

namespace {

struct World
{
    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    KIVCharacter hero{{&library, &config, &prompts}};
    QTemporaryDir folder;

    World()
    {
        const QString file = u"Quarn Core Rules--Characters.qdf"_qs;
        DataFileReader(library).read(ReadTextFile(QStringLiteral(PROGRAM_FOLDER "/data files/") + file), file);
        library.setComplete();
        hero.InitStartupValues();
        while (hero.Items.count() < 2000) {
            for (int type : {ItemTypes::Skill, ItemTypes::Equipment, ItemTypes::Spell}) {
                for (const clsSystemItem *item : library.ItemsByType(type)) {
                    if (hero.Items.count() < 2000)
                        hero.AddItemFromSystem(QString::number(type) + item->FullName(),
                                               {.noBuild = true, .noAutoAddNeeds = true, .forceDupes = true});
                }
            }
        }
        FileWrite(hero, path());
    }
    QString path() const { return folder.filePath(u"hero.kiv4"_qs); }
};

World &world()
{
    static World world;
    return world;
}

QByteArray asXml(const KIVCharacter &hero)
{
    QByteArray bytes;
    QXmlStreamWriter xml(&bytes);
    xml.writeStartElement(u"Character"_qs);
    for (const clsItem &item : hero.Items) {
        xml.writeStartElement(u"Trait"_qs);
        for (const Tag &tag : ReturnTagItems(item.TagListForSaving()))
            xml.writeTextElement(u"t"_qs, tag.name + tag.value);
        xml.writeEndElement();
    }
    xml.writeEndElement();
    return bytes;
}

void save(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(characterFileBytes(world().hero));
}

void saveAsXml(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(asXml(world().hero));
}

void load(benchmark::State &state)
{
    for (auto _ : state) {
        KIVCharacter loaded({&world().library, &world().config, &world().prompts});
        FileRead(loaded, world().path());
    }
}

void loadWithoutCalculation(benchmark::State &state)
{
    for (auto _ : state) {
        KIVCharacter loaded({&world().library, &world().config, &world().prompts});
        FileRead(loaded, world().path(), false);
    }
}

/// A picture in a description, with a line break every 130 digits, as other programs write them.
QString longText(qint64 paragraphs)
{
    QString text = u"{\\rtf1\\ansi "_qs;
    for (qint64 i = 0; i < paragraphs; ++i)
        text += QString(130, QChar(u'0' + int(i % 10))) + u"\r\n\\par\r\n"_qs;
    return text + u'}';
}

void writeLongText(benchmark::State &state)
{
    KIVCharacter hero({&world().library, &world().config, &world().prompts});
    hero.Description = longText(state.range(0));
    for (auto _ : state)
        FileWrite(hero, world().folder.filePath(u"texts.kiv4"_qs));
}

void readLongText(benchmark::State &state)
{
    const QString path = world().folder.filePath(u"texts.kiv4"_qs);
    KIVCharacter hero({&world().library, &world().config, &world().prompts});
    const bool isInManyLines = state.range(1);
    hero.Description = isInManyLines ? u"{\\rtf1}"_qs : longText(state.range(0));
    QByteArray file = characterFileBytes(hero);
    if (isInManyLines)
        file.replace("{\\rtf1}", longText(state.range(0)).toUtf8());
    writeFile(path, file);
    for (auto _ : state) {
        KIVCharacter loaded({&world().library, &world().config, &world().prompts});
        FileRead(loaded, path);
        if (loaded.Description.size() < state.range(0) * 130)
            state.SkipWithError("a part of the text is missing");
    }
}

void recalculate(benchmark::State &state)
{
    for (auto _ : state)
        world().hero.RecalculateAll();
}

void parseXml(benchmark::State &state)
{
    const QByteArray bytes = asXml(world().hero);
    for (auto _ : state) {
        QXmlStreamReader reader(bytes);
        while (!reader.atEnd())
            benchmark::DoNotOptimize(reader.readNext());
    }
}

} // namespace

BENCHMARK(save)->Unit(benchmark::kMillisecond);
BENCHMARK(saveAsXml)->Unit(benchmark::kMillisecond);
BENCHMARK(load)->Unit(benchmark::kMillisecond);
BENCHMARK(loadWithoutCalculation)->Unit(benchmark::kMillisecond);
BENCHMARK(writeLongText)->ArgName("paragraphs")->Arg(10'000)->Arg(20'000)->Arg(40'000)->Unit(benchmark::kMillisecond);
BENCHMARK(readLongText)
    ->ArgNames({"paragraphs", "lines"})
    ->ArgsProduct({{10'000, 20'000, 40'000}, {false, true}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(recalculate)->Unit(benchmark::kMillisecond);
BENCHMARK(parseXml)->Unit(benchmark::kMillisecond);

int main(int argc, char **argv)
{
    world(); // making the character is nobody's time
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
