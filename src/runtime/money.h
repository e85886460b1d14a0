#pragma once

#include <QHashFunctions>
#include <QString>

#include <compare>
#include <limits>
#include <optional>

/// An amount of points or money with exactly four decimals. Sums that do not fit stop at the largest amount.
class Money
{
public:
    constexpr Money() = default;
    /// From ten-thousandths.
    static constexpr Money fromUnits(qint64 units) { return Money(units); }
    static constexpr Money fromWhole(qint64 amount) { return Money(amount) * 10'000; }
    /// Rounds to four decimals, halves to the even neighbour. What is no number gives 0.
    static Money fromDouble(double amount);
    /// Returns nothing if \a text is no amount or does not fit. The decimal point is ".".
    static std::optional<Money> fromText(QStringView text);
    /// The number that \a text begins with, 0 if it begins with none: "2.5 each" gives 2.5.
    static Money fromLeadingNumber(QStringView text);

    constexpr qint64 units() const { return m_units; }
    constexpr double toDouble() const { return double(m_units) / 10'000; }
    /// To the nearest whole number, halves to the even neighbour.
    qint64 toWhole() const;
    /// As short as can be, with "." as decimal point: "2.5", "-0.25", "12".
    QString toText() const;

    constexpr auto operator<=>(const Money &) const = default;

    constexpr Money operator-() const { return Money(-m_units); }
    friend constexpr Money operator+(Money a, Money b) { return Money(sum(a.m_units, b.m_units)); }
    friend constexpr Money operator-(Money a, Money b) { return Money(sum(a.m_units, -b.m_units)); }
    friend constexpr Money operator*(Money a, qint64 factor) { return Money(product(a.m_units, factor)); }
    friend constexpr Money operator*(qint64 factor, Money a) { return a * factor; }
    constexpr Money &operator+=(Money other) { return *this = *this + other; }
    constexpr Money &operator-=(Money other) { return *this = *this - other; }

    friend size_t qHash(Money money, size_t seed = 0) { return ::qHash(money.m_units, seed); }

private:
    static constexpr qint64 largest = std::numeric_limits<qint64>::max();

    // The lowest number has no positive counterpart, so it is left out.
    explicit constexpr Money(qint64 units) : m_units(units < -largest ? -largest : units) { }

    static constexpr qint64 sum(qint64 a, qint64 b)
    {
        if (b > 0 && a > largest - b)
            return largest;
        if (b < 0 && a < -largest - b)
            return -largest;
        return a + b;
    }
    static constexpr qint64 product(qint64 a, qint64 b)
    {
        if (a == 0 || b == 0)
            return 0;
        const bool negative = (a < 0) != (b < 0);
        if (b < -largest)
            return negative ? -largest : largest;
        a = a < 0 ? -a : a;
        b = b < 0 ? -b : b;
        const qint64 size = a > largest / b ? largest : a * b;
        return negative ? -size : size;
    }

    qint64 m_units = 0; // ten-thousandths
};
