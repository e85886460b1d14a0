#include "numbers.h"

#include "texts.h"

#include <QLocale>

#include <charconv>
#include <cmath>
#include <limits>

double roundHalfEven(double number)
{
    const double down = std::floor(number);
    const double rest = number - down;
    if (rest < 0.5 || (rest == 0.5 && std::fmod(down, 2) == 0))
        return down;
    return std::isfinite(number) ? down + 1 : number;
}

double roundHalfEven(double number, int decimals)
{
    const double factor = std::pow(10.0, decimals);
    const double scaled = number * factor;
    return std::isfinite(scaled) ? roundHalfEven(scaled) / factor : number;
}

int toInt(double number)
{
    constexpr auto limits = std::numeric_limits<int>();
    const double whole = roundHalfEven(number);
    if (std::isnan(whole))
        return 0;
    if (whole <= limits.min())
        return limits.min();
    return whole >= limits.max() ? limits.max() : int(whole);
}

static bool isSkipped(QChar c)
{
    return c == u' ' || c == u'\t' || c == u'\n';
}

static bool isDigit(QChar c)
{
    return c >= u'0' && c <= u'9';
}

LeadingNumber readLeadingNumber(QStringView text)
{
    qsizetype at = 0;
    const auto peek = [&] {
        while (at < text.size() && isSkipped(text[at]))
            ++at;
        return at < text.size() ? text[at] : QChar();
    };

    QByteArray number;
    number.reserve(32);
    if (const QChar sign = peek(); sign == u'-' || sign == u'+') {
        if (sign == u'-')
            number += '-';
        ++at;
    }
    LeadingNumber result;
    bool point = false;
    for (QChar c = peek(); isDigit(c) || (c == u'.' && !point); c = peek()) {
        point |= c == u'.';
        number += c.toLatin1();
        ++at;
        if (c != u'.')
            result.length = at;
        else if (result.length > 0)
            result.length = at;
    }
    if (result.length == 0)
        return {};
    if (const QChar c = peek(); c == u'E' || c == u'D') {
        ++at;
        QByteArray exponent = "e";
        if (const QChar sign = peek(); sign == u'-' || sign == u'+') {
            exponent += sign.toLatin1();
            ++at;
        }
        const qsizetype signLength = exponent.size();
        for (QChar digit = peek(); isDigit(digit); digit = peek()) {
            exponent += digit.toLatin1();
            result.length = ++at;
        }
        if (exponent.size() > signLength)
            number += exponent;
    }
    result.value = QByteArrayView(number).toDouble();
    return result;
}

double leadingNumber(QStringView text)
{
    const double value = readLeadingNumber(text).value;
    return std::isfinite(value) ? value : 0;
}

std::optional<double> regionalNumber(QStringView text)
{
    bool ok = false;
    const double value = QLocale().toDouble(trimBlanks(text), &ok);
    return ok && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

namespace {

/// A number as its significant digits: 0.DIGITS times ten to the power of \c point.
struct Digits
{
    QByteArray digits; // without zeros at either end
    int point = 0;
    bool negative = false;
};

Digits digitsOf(double number)
{
    if (!std::isfinite(number) || number == 0)
        return {};
    char buffer[32];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, std::abs(number),
                                   std::chars_format::scientific, 14).ptr; // d.dddddddddddddde+xx
    Digits result;
    result.negative = number < 0;
    result.digits = buffer[0] + QByteArray(buffer + 2, 14);
    while (result.digits.endsWith('0'))
        result.digits.chop(1);
    const char *exponent = buffer + 17;
    std::from_chars(*exponent == '+' ? exponent + 1 : exponent, end, result.point);
    ++result.point;
    return result;
}

QString plainText(const Digits &number, int leastDecimals = 0)
{
    const qsizetype whole = qMax(number.point, 0);
    QByteArray text = number.digits.left(whole).leftJustified(whole, '0');
    QByteArray decimals = QByteArray(qMax(-number.point, 0), '0') + number.digits.mid(whole);
    decimals = decimals.leftJustified(leastDecimals, '0');
    if (!decimals.isEmpty())
        text += '.' + decimals;
    return QString::fromLatin1(number.negative ? '-' + text : text);
}

QString scientificText(const Digits &number)
{
    QByteArray text = number.digits.left(1);
    if (number.digits.size() > 1)
        text += '.' + number.digits.mid(1);
    const int exponent = number.point - 1;
    text += exponent < 0 ? "E-" : "E+";
    text += QByteArray::number(std::abs(exponent)).rightJustified(2, '0');
    return QString::fromLatin1(number.negative ? '-' + text : text);
}

/// Halves go away from zero, as the digits stand.
void roundToFourDecimals(Digits &number)
{
    const qsizetype kept = number.point + 4;
    if (kept >= number.digits.size())
        return;
    const bool up = kept >= 0 && number.digits[kept] >= '5';
    number.digits.truncate(qMax(kept, qsizetype(0)));
    if (up) {
        qsizetype i = kept - 1;
        while (i >= 0 && number.digits[i] == '9')
            --i;
        number.digits.truncate(i + 1);
        if (i >= 0) {
            ++number.digits[i];
        } else {
            number.digits = "1";
            ++number.point;
        }
    }
    while (number.digits.endsWith('0'))
        number.digits.chop(1);
    if (number.digits.isEmpty())
        number = {};
}

QString withZeroBeforePoint(QString text)
{
    const qsizetype at = text.startsWith(u'-') ? 1 : 0;
    if (at == text.size() || text[at] == u'.')
        text.insert(at, u'0');
    return text;
}

QString fixedText(double number, int leastDecimals)
{
    Digits digits = digitsOf(number);
    roundToFourDecimals(digits);
    return withZeroBeforePoint(plainText(digits, leastDecimals));
}

} // namespace

QString formulaText(double number)
{
    const Digits digits = digitsOf(number);
    if (digits.digits.isEmpty())
        return u"0"_qs;
    const int exponent = digits.point - 1;
    return exponent >= 15 || exponent <= -5 ? scientificText(digits) : plainText(digits);
}

QString formulaTextWithSign(double number)
{
    const QString text = formulaText(number);
    return text.startsWith(u'-') ? text : u' ' + text;
}

QString regionalText(double number)
{
    return withZeroBeforePoint(formulaText(number)).replace(u'.', QLocale().decimalPoint());
}

QString NumToText4(double number)
{
    return fixedText(number, 0);
}

QString NumToText1(double number)
{
    return fixedText(number, 1);
}

qsizetype LeadingNumberEnd(QStringView text)
{
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool sign = i == 0 && (text[i] == u'+' || text[i] == u'-');
        if (!sign && !isDigit(text[i]))
            return i;
    }
    return -1;
}
