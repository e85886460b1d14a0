#include "config.h"
#include "datasetloader.h"
#include "kivsystem.h"
#include "log.h"
#include "ownfolders.h"
#include "prompts.h"

#include <gtest/gtest.h>

TEST(ShippedDataSet, LoadsWithoutAComplaint)
{
    const OwnFolders user;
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
}
