#include "numbers.h"

#include "texts.h"

#include <QLocale>
#include <QVarLengthArray>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>

double roundHalfEven(double number)
{
    return std::nearbyint(number); // the usual rounding mode takes halves to even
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

static bool isSkipped(QChar c) { return c == u' ' || c == u'\t' || c == u'\n'; }

static bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }

LeadingNumber readLeadingNumber(QStringView text)
{
    qsizetype at = 0;
    const auto peek = [&] {
        while (at < text.size() && isSkipped(text[at]))
            ++at;
        return at < text.size() ? text[at] : QChar();
    };
    const auto readSign = [&] {
        const QChar sign = peek();
        at += sign == u'-' || sign == u'+';
        return sign == u'-';
    };

    // Up to 15 digits and a small power of ten are exact, and so is what they give.
    constexpr int exactDigits = 15;
    qint64 mantissa = 0;
    int decimals = 0;
    bool point = false;
    QVarLengthArray<char, 64> number;

    LeadingNumber result;
    const bool negative = readSign();
    for (QChar c = peek(); isDigit(c) || (c == u'.' && !point); c = peek()) {
        ++at;
        number.append(char(c.unicode()));
        if (c == u'.') {
            point = true;
        } else {
            if (number.size() <= exactDigits)
                mantissa = mantissa * 10 + (c.unicode() - u'0');
            decimals += point;
            result.length = at;
        }
        if (result.length > 0)
            result.length = at;
    }
    if (result.length == 0)
        return {};

    bool exponent = false;
    if (const QChar c = peek(); c == u'E' || c == u'D') {
        ++at;
        const qsizetype mantissaSize = number.size();
        number.append('e');
        number.append(readSign() ? '-' : '+');
        for (QChar digit = peek(); isDigit(digit); digit = peek()) {
            exponent = true;
            number.append(char(digit.unicode()));
            result.length = ++at;
        }
        if (!exponent)
            number.resize(mantissaSize);
    }
    if (!exponent && number.size() <= exactDigits) {
        static constexpr double powers[] = {1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
        result.value = double(mantissa) / powers[decimals];
    } else {
        result.value = QByteArrayView(number.data(), number.size()).toDouble();
    }
    if (negative)
        result.value = -result.value;
    return result;
}

double leadingNumber(QStringView text)
{
    const double value = readLeadingNumber(text).value;
    return std::isfinite(value) ? value : 0;
}

std::optional<double> exactNumber(QStringView text)
{
    bool ok = false;
    const double value = QLocale::c().toDouble(trimBlanks(text), &ok);
    return ok && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

QString withPlainDigits(QStringView text)
{
    QString plain;
    for (const char32_t c : text.toUcs4()) {
        if (const int digit = QChar::digitValue(c); digit >= 0)
            plain += QChar(u'0' + digit);
        else if (QChar::category(c) != QChar::Other_Format)
            plain += QChar::fromUcs4(c);
    }
    return plain;
}

/// Signs that stand between groups of digits, and never before decimals.
static bool onlySeparatesGroups(QChar c) { return c.isSpace() || c == u'\'' || c == u'\u2019' || c == u'\u066C'; }

/// Whether the text has groups of three digits between its separators. Some countries have two in all but the last.
static bool hasGroups(QStringView digits, QChar separator)
{
    const QList<QStringView> groups = digits.split(separator);
    const auto isGroup = [&](qsizetype i) {
        const qsizetype size = groups[i].size();
        const bool hasRightSize = i == 0 ? size >= 1 && size <= 3 : size == 3 || (size == 2 && i + 1 < groups.size());
        return hasRightSize && std::ranges::all_of(groups[i], isDigit);
    };
    for (qsizetype i = 0; i < groups.size(); ++i) {
        if (!isGroup(i))
            return false;
    }
    return groups.size() > 1 && !groups.first().startsWith(u'0');
}

/// Austria's texts have a blank between thousands, but people write "4.250" as in Germany.
static bool isGroupSeparator(QChar sign)
{
    const QLocale country;
    return country.groupSeparator() == sign
        || (country.decimalPoint() != sign && QLocale(country.language()).groupSeparator() == sign);
}

/// Where the decimals of a typed number begin: at the last "." or ",", or at the end if that separates groups.
static qsizetype decimalMark(QStringView number)
{
    const qsizetype last = std::max(number.lastIndexOf(u'.'), number.lastIndexOf(u','));
    if (last < 0)
        return number.size();
    const QChar mark = number[last];
    const bool isOnlyKind = !number.contains(mark == u'.' ? u',' : u'.');
    const bool separatesGroups = isOnlyKind && hasGroups(number, mark) && (number.count(mark) > 1 || isGroupSeparator(mark));
    return separatesGroups ? number.size() : last;
}

/// The number at the start of the text with all its separators, as places in the text.
struct TypedDigits
{
    qsizetype start; ///< after the sign
    qsizetype end;
};

static TypedDigits findDigits(const QString &text)
{
    const qsizetype start = text.startsWith(u'-') || text.startsWith(u'+');
    const auto isPart = [](QChar c) { return isDigit(c) || c == u'.' || c == u',' || onlySeparatesGroups(c); };
    return {start, std::find_if_not(text.cbegin() + start, text.cend(), isPart) - text.cbegin()};
}

static QString typedText(QStringView text)
{
    QString plain = withPlainDigits(text).trimmed().replace(u'\u2212', u'-').replace(u'\u066B', u'.');
    if (plain.startsWith(u'\u2013')) // some programs make a dash of the sign
        plain.front() = u'-';
    if (const QString currency = QLocale().currencySymbol(); !currency.isEmpty()) { // may be letters, such as "kr"
        if (plain.startsWith(currency))
            plain.remove(0, currency.size());
        else if (plain.endsWith(currency))
            plain.chop(currency.size());
    }
    plain = plain.removeIf([](QChar c) { return c.category() == QChar::Symbol_Currency; }).trimmed();
    if (plain.startsWith(u'-') || plain.startsWith(u'+'))
        plain = plain.front() + plain.sliced(1).trimmed();
    return plain;
}

std::optional<double> typedNumber(QStringView text)
{
    const QString plain = typedText(text);
    const auto [start, end] = findDigits(plain);
    const QStringView number = QStringView(plain).sliced(start, end - start);
    const qsizetype mark = decimalMark(number);

    QString whole = number.first(mark).toString();
    if (const auto separator = std::ranges::find_if_not(whole, isDigit); separator != whole.end()) {
        const QChar sign = *separator;
        if (!hasGroups(whole, sign))
            return {};
        whole.remove(sign);
    }
    if (mark < number.size())
        whole += u'.' + number.sliced(mark + 1).toString();
    return exactNumber(plain.first(start) + whole + plain.sliced(end)); // an exponent may follow
}

std::optional<double> typedLeadingNumber(QStringView text)
{
    const QString plain = typedText(text);
    if (const std::optional<double> number = typedNumber(QStringView(plain).first(findDigits(plain).end)))
        return number;
    // "3 1/2" begins with 3; a number in a formula would go on behind the blank.
    const auto firstDigit = std::find_if(plain.cbegin(), plain.cend(), isDigit);
    const auto end = std::find_if(firstDigit, plain.cend(), onlySeparatesGroups);
    const LeadingNumber leading = readLeadingNumber(QStringView(plain.cbegin(), end));
    return leading.length > 0 && std::isfinite(leading.value) ? std::optional(leading.value) : std::nullopt;
}

namespace {

/// A number as its significant digits: 0.DIGITS times ten to the power of \c point.
struct Digits
{
    std::array<char, 24> digits;
    int count = 0; // without zeros at either end; 0 for zero
    int point = 0;
    bool negative = false;

    void dropZeros()
    {
        while (count > 0 && digits[count - 1] == '0')
            --count;
        if (count == 0)
            *this = {};
    }
};

Digits digitsOf(double number)
{
    Digits result{};
    if (!std::isfinite(number) || number == 0)
        return result;
    constexpr int mostDigits = 15;
    constexpr auto scientific = std::chars_format::scientific; // d.ddde+xx
    char buffer[32];
    char *const start = buffer;
    // The shortest text is made much faster, and if it is short enough it is the same.
    char *end = std::to_chars(start, std::end(buffer), std::abs(number), scientific).ptr;
    char *exponent = std::find(start, end, 'e');
    if (exponent - start > mostDigits + 1) {
        end = std::to_chars(start, std::end(buffer), std::abs(number), scientific, mostDigits - 1).ptr;
        exponent = std::find(start, end, 'e');
    }
    for (const char *c = start; c < exponent; ++c) {
        if (*c != '.')
            result.digits[result.count++] = *c;
    }
    std::from_chars(exponent[1] == '+' ? exponent + 2 : exponent + 1, end, result.point);
    ++result.point;
    result.negative = number < 0;
    result.dropZeros();
    return result;
}

QString plainText(const Digits &number, bool zeroBeforePoint, int leastDecimals = 0)
{
    QString text;
    text.reserve(qMax(number.point, 0) + number.count + 8);
    if (number.negative)
        text += u'-';
    if (zeroBeforePoint && number.point <= 0)
        text += u'0';
    const int end = qMax(number.count, number.point + leastDecimals);
    for (int i = qMin(number.point, 0); i < end; ++i) {
        if (i == number.point)
            text += u'.';
        text += i >= 0 && i < number.count ? QLatin1Char(number.digits[i]) : QLatin1Char('0');
    }
    return text;
}

QString scientificText(const Digits &number)
{
    QString text;
    if (number.negative)
        text += u'-';
    text += QLatin1Char(number.digits[0]);
    if (number.count > 1)
        text += u'.' + QString::fromLatin1(number.digits.data() + 1, number.count - 1);
    const int exponent = number.point - 1;
    text += exponent < 0 ? u"E-"_qs : u"E+"_qs;
    return text + QString::number(std::abs(exponent)).rightJustified(2, u'0');
}

QString shortText(double number, bool zeroBeforePoint)
{
    const Digits digits = digitsOf(number);
    if (digits.count == 0)
        return u"0"_qs;
    const int exponent = digits.point - 1;
    return exponent >= 15 || exponent <= -5 ? scientificText(digits) : plainText(digits, zeroBeforePoint);
}

/// Halves go away from zero, as the digits stand.
void roundToFourDecimals(Digits &number)
{
    const int kept = number.point + 4;
    if (kept >= number.count)
        return;
    const bool up = kept >= 0 && number.digits[kept] >= '5';
    number.count = qMax(kept, 0);
    if (up) {
        while (number.count > 0 && number.digits[number.count - 1] == '9')
            --number.count;
        if (number.count > 0) {
            ++number.digits[number.count - 1];
        } else {
            number.digits[number.count++] = '1';
            ++number.point;
        }
    }
    number.dropZeros();
}

QString fixedText(double number, int leastDecimals)
{
    Digits digits = digitsOf(number);
    roundToFourDecimals(digits);
    return plainText(digits, true, leastDecimals);
}

} // namespace

QString formulaText(double number) { return shortText(number, false); }

QString formulaTextWithSign(double number)
{
    const QString text = formulaText(number);
    return text.startsWith(u'-') ? text : u' ' + text;
}

QString numberText(double number) { return shortText(number, true); }

QString regionalText(double number) { return numberText(number).replace(u'.', QLocale().decimalPoint()); }

QString regionalText(const QString &text)
{
    return text.contains(u'.') && exactNumber(text) ? QString(text).replace(u'.', QLocale().decimalPoint()) : text;
}

QString NumToText4(double number) { return fixedText(number, 0); }

QString NumToText1(double number) { return fixedText(number, 1); }

qsizetype LeadingNumberEnd(QStringView text)
{
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool sign = i == 0 && (text[i] == u'+' || text[i] == u'-');
        if (!sign && !isDigit(text[i]))
            return i;
    }
    return -1;
}
