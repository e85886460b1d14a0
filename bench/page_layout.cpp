#include "pagecontrol.h"

#include <benchmark/benchmark.h>

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextTable>

#ifdef Q_OS_LINUX
#include <malloc.h>
#endif

// A page full of text and a long table, beside QTextDocument setting the same.

namespace {

constexpr int tableRows = 1000;

QString paragraphs()
{
    return u"The quick brown fox jumps over the lazy dog, and well-known people wait for office affairs. "_qs.repeated(40);
}

QFont times()
{
    QFont font(u"Times New Roman"_qs);
    font.setPointSize(11);
    return font;
}

void PageOfText(benchmark::State &state)
{
    const QString text = paragraphs();
    PageControl page;
    for (auto _ : state) {
        page.StartDoc();
        page.Paragraph(text);
        benchmark::DoNotOptimize(page.CurrentY);
    }
}
BENCHMARK(PageOfText)->Unit(benchmark::kMicrosecond);

void PageOfTextInQTextDocument(benchmark::State &state)
{
    const QString text = paragraphs();
    for (auto _ : state) {
        QTextDocument document;
        document.setDefaultFont(times());
        document.setPageSize({816, 1056});
        document.setPlainText(text);
        benchmark::DoNotOptimize(document.documentLayout()->documentSize());
    }
}
BENCHMARK(PageOfTextInQTextDocument)->Unit(benchmark::kMicrosecond);

void TableRowByRow(benchmark::State &state)
{
    PageControl page;
    for (auto _ : state) {
        page.StartDoc();
        for (int row = 0; row < tableRows; ++row)
            page.AddTable(u"<2880|^1440|>1440|3000"_qs, u"Name|Level|Cost|Notes"_qs,
                          u"Broadsword|%1|600|Swing and thrust, one-handed"_qs.arg(row), {}, {}, row > 0);
        benchmark::DoNotOptimize(page.PageCount());
    }
}
BENCHMARK(TableRowByRow)->Unit(benchmark::kMillisecond);

void TableInQTextDocument(benchmark::State &state)
{
    for (auto _ : state) {
        QTextDocument document;
        document.setDefaultFont(times());
        document.setPageSize({816, 1056});
        QTextTable *table = QTextCursor(&document).insertTable(tableRows, 4);
        for (int row = 0; row < tableRows; ++row) {
            const QString texts[] = {u"Broadsword"_qs, QString::number(row), u"600"_qs, u"Swing and thrust, one-handed"_qs};
            for (int column = 0; column < 4; ++column)
                table->cellAt(row, column).firstCursorPosition().insertText(texts[column]);
        }
        benchmark::DoNotOptimize(document.documentLayout()->documentSize());
    }
}
BENCHMARK(TableInQTextDocument)->Unit(benchmark::kMillisecond);

void FiveHundredPages(benchmark::State &state)
{
    const QString text = paragraphs();
    for (auto _ : state) {
#ifdef Q_OS_LINUX
        const size_t before = mallinfo2().uordblks;
#endif
        PageControl page;
        page.StartDoc();
        while (page.PageCount() <= 500)
            page.Paragraph(text);
#ifdef Q_OS_LINUX
        state.counters["MB"] = double(mallinfo2().uordblks - before) / 1e6;
#endif
    }
}
BENCHMARK(FiveHundredPages)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
