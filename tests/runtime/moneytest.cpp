#include "money.h"

#include <gmock/gmock.h>

struct AmountCase
{
    const char *name;
    QStringView text;
    std::optional<Money> expected;
};

class MoneyFromText : public testing::TestWithParam<AmountCase>
{ };

TEST_P(MoneyFromText, Reads) { EXPECT_EQ(Money::fromText(GetParam().text), GetParam().expected); }

INSTANTIATE_TEST_SUITE_P(
    Amounts, MoneyFromText,
    testing::Values(AmountCase{"Whole", u"12", Money::fromUnits(120'000)},
                    AmountCase{"SmallestStep", u"0.0001", Money::fromUnits(1)},
                    AmountCase{"Negative", u" -.5 ", Money::fromUnits(-5'000)},
                    AmountCase{"HalfToEvenDown", u"0.00025", Money::fromUnits(2)},
                    AmountCase{"HalfToEvenUp", u"0.00035", Money::fromUnits(4)},
                    AmountCase{"MoreThanHalf", u"0.000250001", Money::fromUnits(3)},
                    AmountCase{"Largest", u"922337203685477.5807", Money::fromUnits(std::numeric_limits<qint64>::max())},
                    AmountCase{"JustTooLarge", u"922337203685477.5808", std::nullopt},
                    AmountCase{"TooLarge", u"99999999999999999999", std::nullopt}, AmountCase{"Word", u"12x", std::nullopt},
                    AmountCase{"Sign", u"-", std::nullopt}, AmountCase{"Empty", u"", std::nullopt}),
    [](const auto &info) { return info.param.name; });

TEST(Money, RoundsDoublesToFourDecimalsHalvesToEven)
{
    EXPECT_EQ(Money::fromDouble(0.00025).units(), 2);
    EXPECT_EQ(Money::fromDouble(-2.5).toWhole(), -2);
    EXPECT_EQ(Money::fromDouble(3.5).toWhole(), 4);
    EXPECT_EQ(Money::fromDouble(-3.50001).toWhole(), -4);
    EXPECT_EQ(Money::fromDouble(std::numeric_limits<double>::quiet_NaN()), Money());
    EXPECT_EQ(Money::fromDouble(1e300), Money::fromUnits(std::numeric_limits<qint64>::max()));
}

TEST(Money, WritesAsShortAsCanBe)
{
    EXPECT_EQ(Money::fromUnits(25'000).toText(), u"2.5");
    EXPECT_EQ(Money::fromUnits(-1).toText(), u"-0.0001");
    EXPECT_EQ(Money::fromWhole(-100).toText(), u"-100");
}

TEST(Money, SumsThatDoNotFitStopAtTheLargestAmount)
{
    const Money largest = Money::fromDouble(1e300);
    EXPECT_EQ(largest + largest, largest);
    EXPECT_EQ(-largest - largest, -largest);
    EXPECT_EQ(largest * -3, -largest);
}
