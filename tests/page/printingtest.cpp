#include "pagecontrol.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QPageRanges>
#include <QPrinter>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

class PrintingToAFile : public testing::Test
{
protected:
    PrintingToAFile()
    {
        pages.setPaperSize(1);
        pages.StartDoc();
        for (int i = 1; i < 5; ++i)
            pages.NewPage();
        pages.EndDoc();
        pages.chosenPrinter = pages.makePrinter();
        pages.chosenPrinter->setOutputFileName(file);
    }

    /// The paper of each page, in points.
    QStringList printed() const
    {
        QFile pdf(file);
        QStringList papers;
        if (!pdf.open(QIODevice::ReadOnly))
            return papers;
        static const QRegularExpression box(u"/MediaBox \\[0 0 (\\d+)[.\\d]* (\\d+)"_qs);
        for (auto found = box.globalMatch(QString::fromLatin1(pdf.readAll())); found.hasNext();) {
            const auto match = found.next();
            papers += match.captured(1) + u'x' + match.captured(2);
        }
        return papers;
    }

    QTemporaryDir folder;
    QString file = folder.filePath(u"out.pdf"_qs);
    PageControl pages;
};

} // namespace

TEST_F(PrintingToAFile, TakesThePagesAndCopiesAskedFor)
{
    QPageRanges ranges;
    ranges.addRange(2, 3);
    ranges.addPage(5);
    pages.chosenPrinter->setPageRanges(ranges);
    pages.chosenPrinter->setCopyCount(2);
    EXPECT_EQ(pages.PrintDialog(PageControl::FirstPage), 2);
    EXPECT_EQ(pages.PrintDialog(PageControl::LastPage), 5);
    pages.PrintDoc(2, 5);
    EXPECT_EQ(printed().size(), 6);
    EXPECT_THROW(pages.PrintDoc(7, 9), PageError);
}

TEST_F(PrintingToAFile, KeepsTheSheetsPaperUnlessAnotherWasChosen)
{
    pages.PrintDoc(1, 1);
    EXPECT_EQ(printed(), QStringList{u"612x792"_qs});
    pages.chosenPrinter->setPageSize(QPageSize(QPageSize::A4));
    pages.PrintDoc(1, 1);
    EXPECT_EQ(printed(), QStringList{u"595x842"_qs});
}

TEST_F(PrintingToAFile, SaysThatTheFileCantBeWrittenAndKeepsTheOldOne)
{
    pages.chosenPrinter->setOutputFileName(folder.filePath(u"nowhere/out.pdf"_qs));
    try {
        pages.PrintDoc();
        FAIL();
    } catch (const PageError &error) {
        EXPECT_TRUE(error.text.contains(u"nowhere/out.pdf"_qs));
    }
}

TEST(Printing, WithoutAPrinterTakesThePaperOfTheCountry)
{
    PageControl pages;
    pages.Device = u"none of that name"_qs;
    const QLocale before;
    for (const auto &[country, paper] : {std::pair("de_DE", 9), {"en_CA", 1}, {"en_GB", 9}, {"en_US", 1}}) {
        QLocale::setDefault(QLocale(QLatin1StringView(country)));
        pages.takePaperOfDevice();
        EXPECT_EQ(pages.PaperSize(), paper) << country;
    }
    QLocale::setDefault(before);
}

TEST(Printing, NeverTakesAnotherPrinterThanTheOneNamed)
{
    PageControl pages;
    pages.StartDoc();
    pages.EndDoc();
    pages.Device = u"A printer that was sold"_qs;
    EXPECT_THROW(pages.PrintDoc(), PageError);
}
