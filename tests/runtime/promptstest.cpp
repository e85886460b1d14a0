#include "prompts.h"

#include <gtest/gtest.h>

TEST(Prompts, WithoutAPersonEveryAnswerIsCancel)
{
    Prompts unattended;
    EXPECT_EQ(unattended.confirm(u"Delete all?"_qs), Prompts::Answer::Cancel);
    EXPECT_FALSE(unattended.askText(u"Name"_qs));
    EXPECT_FALSE(unattended.choose({}));
    Prompts::FileQuestion question;
    EXPECT_TRUE(unattended.pickFiles(question).isEmpty());
    EXPECT_TRUE(unattended.startProgress({})->update(0.5));
}
