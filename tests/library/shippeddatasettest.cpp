#include "config.h"
#include "datasetloader.h"
#include "kivsystem.h"
#include "log.h"
#include "prompts.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(ShippedDataSet, LoadsWithoutAComplaint)
{
    const QTemporaryDir user;
    folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), user.filePath(u"data"_qs), user.filePath(u"documents"_qs));
    Log::instance().clear();
    Config config;
    Prompts prompts;
    const auto library = LoadDataSet(u"%app%\\data sets\\default.qds"_qs, config, prompts);
    ASSERT_TRUE(library);
    for (int type = 1; type <= 9; ++type)
        EXPECT_GT(library->Count(type), 0) << type;
    for (const LogEntry &line : Log::instance().lines()) {
        EXPECT_EQ(line.kind, LogKind::Normal) << qPrintable(line.text);
        EXPECT_FALSE(line.text.contains(u", line ")) << qPrintable(line.text); // where something is wrong
    }
    folders() = Folders::under();
}
