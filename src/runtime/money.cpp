#include "money.h"

#include "numbers.h"
#include "texts.h"

#include <QtNumeric>

#include <cmath>

Money Money::fromDouble(double amount)
{
    const double units = roundHalfEven(amount * 10'000);
    if (qIsNaN(units))
        return {};
    // 2^63: the first double that no longer fits.
    if (std::abs(units) >= 9223372036854775808.0)
        return Money(units < 0 ? -largest : largest);
    return Money(qint64(units));
}

std::optional<Money> Money::fromText(QStringView text)
{
    text = trimBlanks(text);
    const bool negative = text.startsWith(u'-');
    if (negative || text.startsWith(u'+'))
        text = text.mid(1);

    constexpr int decimals = 4;
    qint64 units = 0;
    int decimal = -1; // how many digits after the point have been read
    bool anyDigit = false;
    int firstDropped = 0;
    bool moreDropped = false;
    for (const QChar c : text) {
        if (c == u'.' && decimal < 0) {
            decimal = 0;
            continue;
        }
        const int digit = c.unicode() - u'0';
        if (digit < 0 || digit > 9)
            return {};
        anyDigit = true;
        if (decimal >= decimals) {
            if (decimal == decimals)
                firstDropped = digit;
            else
                moreDropped |= digit != 0;
            decimal = qMin(decimal + 1, decimals + 1);
            continue;
        }
        if (units > (largest - digit) / 10)
            return {};
        units = units * 10 + digit;
        if (decimal >= 0)
            ++decimal;
    }
    if (!anyDigit)
        return {};
    for (int i = qMax(decimal, 0); i < decimals; ++i) {
        if (units > largest / 10)
            return {};
        units *= 10;
    }
    if (firstDropped > 5 || (firstDropped == 5 && (moreDropped || units % 2 != 0))) {
        if (units == largest)
            return {};
        ++units;
    }
    return Money(negative ? -units : units);
}

Money Money::fromLeadingNumber(QStringView text) { return fromDouble(leadingNumber(text)); }

qint64 Money::toWhole() const
{
    const qint64 whole = m_units / 10'000;
    const qint64 rest = std::abs(m_units % 10'000);
    const bool awayFromZero = rest > 5'000 || (rest == 5'000 && whole % 2 != 0);
    return awayFromZero ? whole + (m_units < 0 ? -1 : 1) : whole;
}

QString Money::toText() const
{
    const quint64 size = m_units < 0 ? 0 - quint64(m_units) : quint64(m_units);
    QString text = QString::number(size / 10'000);
    if (const quint64 decimals = size % 10'000) {
        text += u'.' + QString::number(decimals).rightJustified(4, u'0');
        while (text.endsWith(u'0'))
            text.chop(1);
    }
    return m_units < 0 ? u'-' + text : text;
}
