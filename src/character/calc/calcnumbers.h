#pragma once

#include "money.h"
#include "numbers.h"

#include <QString>

#include <stdexcept>

/// Stops the calculation of one trait: it keeps its former values and the log names it.
class CalculationError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

void logCalculationError(const QString &name, const CalculationError &error);

/// For a caller that is no calculation: an error goes to the log with the name of the trait, and the result is
/// \a otherwise.
template<class Result, class Step>
Result calculateOr(Result otherwise, const QString &name, Step step)
{
    try {
        return step();
    } catch (const CalculationError &error) {
        logCalculationError(name, error);
        return otherwise;
    }
}

// Formulas give doubles of any size, points and levels have their range. These conversions round halves to the
// even neighbour and throw a CalculationError for what does not fit.

/// With four decimals.
Money toMoney(double number);
int toWhole(double number);
int toWhole(Money amount);
/// The amount itself, unless a sum stopped at the largest amount there is.
Money checked(Money amount);

/// Rounded to four decimals.
Money times(Money a, Money b);
/// Rounded up to the next ten-thousandth, so that the points of a level still buy it after multiplying again.
Money dividedRoundingUp(Money a, Money b);

/// The largest whole number that is not above it.
Money floorOf(Money amount);
int floorToWhole(double number);

int addLevels(int a, int b);

/// The number that a tag begins with, as points or whole number.
inline Money leadingMoney(QStringView text) { return toMoney(leadingNumber(text)); }
inline int leadingWhole(QStringView text) { return toWhole(leadingNumber(text)); }

/// With "+" before what is above 0: "+2", "-1", "0".
QString signedText(double number);
QString signedText(Money amount);
