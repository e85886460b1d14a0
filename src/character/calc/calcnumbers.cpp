#include "calcnumbers.h"

#include "log.h"

#include <cmath>
#include <limits>

namespace {

constexpr qint64 unit = 10'000;
constexpr qint64 largest = std::numeric_limits<qint64>::max();

[[noreturn]] void outOfRange() { throw CalculationError("a number is out of range"); }

}

void logCalculationError(const QString &name, const CalculationError &error)
{
    LogWrite(u"'%1' could not be calculated: %2"_qs.arg(name, QString::fromUtf8(error.what())), LogKind::Warning);
}

Money toMoney(double number)
{
    if (!(std::fabs(number) < double(largest) / unit))
        outOfRange();
    return Money::fromDouble(number);
}

int toWhole(double number)
{
    const double rounded = roundHalfEven(number);
    if (!(rounded >= std::numeric_limits<int>::min() && rounded <= std::numeric_limits<int>::max()))
        outOfRange();
    return int(rounded);
}

int toWhole(Money amount) { return toWhole(double(amount.toWhole())); }

Money checked(Money amount)
{
    if (amount.units() == largest || amount.units() == -largest)
        outOfRange();
    return amount;
}

Money times(Money a, Money b)
{
    const bool negative = (a.units() < 0) != (b.units() < 0);
    const qint64 x = std::abs(a.units());
    const qint64 y = std::abs(b.units());
    // The product has eight decimals; only the last four of both factors can make the ones to round away.
    const qint64 rest = (x % unit) * (y % unit);
    const qint64 whole = checked(Money::fromUnits(y) * (x / unit) + Money::fromUnits(x % unit) * (y / unit)).units()
        + rest / unit;
    const qint64 over = rest % unit;
    const bool up = over > unit / 2 || (over == unit / 2 && whole % 2 != 0);
    const Money size = Money::fromUnits(whole + up);
    return negative ? -size : size;
}

Money dividedRoundingUp(Money a, Money b)
{
    const double quotient = double(a.units()) / double(b.units()) * unit;
    // What differs from a whole number of units by the inexactness of doubles only is that number.
    const double nearest = std::round(quotient);
    const bool exact = std::fabs(quotient - nearest) <= std::fabs(quotient) * 1e-14;
    return checked(Money::fromDouble((exact ? nearest : std::ceil(quotient)) / unit));
}

Money floorOf(Money amount)
{
    const qint64 over = amount.units() % unit;
    return Money::fromUnits(amount.units() - over - (over < 0 ? unit : 0));
}

int floorToWhole(double number) { return toWhole(std::floor(number)); }

int addLevels(int a, int b) { return toWhole(double(a) + double(b)); }

QString signedText(double number) { return (number > 0 ? QStringLiteral("+") : QString()) + numberText(number); }

QString signedText(Money amount) { return (amount > Money() ? QStringLiteral("+") : QString()) + amount.toText(); }
