#include "arithmetic.h"
#include "samplecharacter.h"

#include <gtest/gtest.h>

#include <random>

namespace {

struct Sum
{
    QStringView text;
    std::optional<double> value;
};

// Formulas are arithmetic too, so both must agree; a formula without a value is 0.
TEST(Evaluate, FollowsTheRulesOfTexts)
{
    const std::optional<double> fails;
    // clang-format off
    const Sum sums[] = {
        {u"2+3*4", 14}, {u"(2+3)*4", 20}, {u"2^3^2", 64}, {u"-2^2", 4}, {u"3*-2^2", -12}, {u"2^-1", .5},
        {u"10-4-3", 3}, {u"3--2", 5}, {u"1E+5*2", 200000}, {u"3>2", -1}, {u"3>2>1", 0}, {u"1|2", 3}, {u"6&3", 2},
        {u"1/3*3", .999999999999999}, {u"5/0", fails}, {u"(2+3", fails}, {u"*3", fails}, {u"3-", fails},
        {u" 1 + 2 ", 3}, {u"1 0", 10}, {u"+5", 5}, {u"+-5", -5}, {u"2(3)", 23}, {u"(2)(3)", 23}, {u"()", fails},
        {u")(", fails}, {u"3>=3", -1}, {u"3<>3", 0}, {u"2<=1", 0}, {u"3==3", 0}, {u"5\\2", 2}, {u"-5\\2", -2},
        {u"2.5\\1", 2}, {u"3.5\\1", 4}, {u"1E-5-2", -1.99999}, {u"(5/0)+1", fails}, {u"1E+15+1", 1e15},
        {u"2-(-3)", 5}, {u"3+--2", 5}, {u"8/2*4", 16}, {u"3---2", 1}, {u"", fails},
        // Each operand keeps its own sign.
        {u"3*(-2)^2", 12}, {u"1-(-2)^2", -3}, {u"3>-2+1", -1}, {u"0=-1+1", -1}, {u"2(-3)", -1}, {u"-(-3)^2", 9},
        // Impossible steps.
        {u"(0-8)^.5", fails}, {u"9^999", fails}, {u"1\\.2", fails}, {u"3000000000\\2", fails}, {u"0^-1", fails},
    };
    // clang-format on
    SampleCharacter character;
    const SampleItem &item = character.add(ItemTypes::Skill, u",name(Sums)"_qs);
    for (const Sum &sum : sums) {
        const std::string text = sum.text.toString().toStdString();
        const std::optional<double> value = Evaluate(sum.text);
        EXPECT_EQ(value.has_value(), sum.value.has_value()) << text;
        EXPECT_DOUBLE_EQ(value.value_or(0), sum.value.value_or(0)) << text;
        EXPECT_DOUBLE_EQ(Solver(sum.text, item), sum.value.value_or(0)) << text;
    }
    EXPECT_EQ(Evaluate(u"7 MOD 3"), 1);
    EXPECT_EQ(Evaluate(u"-7 MOD 3"), -1);
    EXPECT_EQ(Evaluate(u"7mod3"), 7);
    EXPECT_EQ(Solver(u"7 MOD 3", item), 7);
}

// Regular formulas take a short way. It must give what the long way by text gives.
TEST(Evaluate, AgreesWithTheSolverOnRandomSums)
{
    std::mt19937 random(1);
    const auto pick = [&](const QStringList &texts) { return texts[random() % texts.size()]; };
    const QStringList operators = {u"+"_qs,  u"-"_qs, u"*"_qs, u"/"_qs,  u"\\"_qs, u"^"_qs,  u"<"_qs,  u">="_qs, u"="_qs,
                                   u"<>"_qs, u"|"_qs, u"&"_qs, u"+-"_qs, u"--"_qs, u"*-"_qs, u"^-"_qs, u"<-"_qs};
    const QStringList operands = {u"1"_qs,    u"2"_qs,     u"3.5"_qs,    u" 7 "_qs,  u"0"_qs,        u".25"_qs,
                                  u"1E-5"_qs, u"(2-5)"_qs, u"-(1-3)"_qs, u"(-2)"_qs, u"(3*(1+1))"_qs};
    SampleCharacter character;
    const SampleItem &item = character.add(ItemTypes::Skill, u",name(Sums)"_qs);
    for (int i = 0; i < 10000; ++i) {
        QString sum = random() % 4 ? QString() : u"-"_qs;
        sum += pick(operands);
        for (int n = int(random() % 6); n > 0; --n)
            sum += pick(operators) + pick(operands);
        ASSERT_DOUBLE_EQ(Solver(sum, item), Evaluate(sum).value_or(0)) << sum.toStdString();
    }
}

} // namespace
