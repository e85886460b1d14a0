#include "body.h"

#include <gtest/gtest.h>

struct Body : testing::Test
{
    clsBodyItem &part(const QString &name, const QString &group)
    {
        auto location = std::make_shared<clsBodyItem>();
        location->Name = name;
        location->Group = group;
        EXPECT_TRUE(body.add(location, name));
        return *location;
    }

    clsBody body;
    clsBodyItem &head = part(u"Head"_qs, u"Head, All"_qs);
    clsBodyItem &skull = part(u"Skull"_qs, u"head, Skull, All"_qs);
    clsBodyItem &all = part(u"All"_qs, u"All"_qs);
};

TEST_F(Body, AChangeTakesBothValuesDownTheGroup)
{
    skull.Freeze = true;
    skull.setDR(u"2"_qs);
    skull.Freeze = false;
    head.setDB(u"3"_qs);
    EXPECT_EQ(skull.DB(), u"3");
    EXPECT_EQ(skull.DR(), u"0");
    EXPECT_EQ(all.DB(), u"0");

    all.setDR(u"5"_qs);
    EXPECT_EQ(head.DR(), u"5");
    EXPECT_EQ(skull.DR(), u"5");
    EXPECT_EQ(skull.DB(), u"0"); // that of "All"
}

TEST_F(Body, AFrozenLocationKeepsItsChangeToItself)
{
    head.Freeze = true;
    head.setDB(u"3"_qs);
    EXPECT_EQ(skull.DB(), u"0");
}

TEST_F(Body, ACopyStandsOnItsOwn)
{
    head.Freeze = true;
    clsBody copy;
    body.CopyTo(copy);
    ASSERT_EQ(copy.count(), 3);
    EXPECT_FALSE(copy.at(0)->Freeze);
    copy.item(u"head")->setDB(u"4"_qs);
    EXPECT_EQ(copy.item(u"Skull")->DB(), u"4");
    EXPECT_EQ(head.DB(), u"0");
}
