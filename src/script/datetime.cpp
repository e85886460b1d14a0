#include "datetime.h"

#include "dates.h"

#include <QDate>
#include <QList>

#include <chrono>
#include <cmath>
#include <span>

namespace {

constexpr const char16_t *monthNames[] = {
    u"January", u"February", u"March",     u"April",   u"May",      u"June",
    u"July",    u"August",   u"September", u"October", u"November", u"December",
};
constexpr const char16_t *weekdayNames[] = {
    u"Sunday", u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday",
};

using namespace std::chrono_literals;

constexpr std::chrono::sys_days dayZero = 1899y / 12 / 30;

qint64 dayNumber(int year, int month, int day)
{
    return (std::chrono::sys_days(std::chrono::year(year) / month / day) - dayZero).count();
}

int secondsIn(double date)
{
    const double fraction = std::abs(date - std::trunc(date));
    return int(std::floor(fraction * secondsOfDay + 0.5));
}

double joined(qint64 days, double secondsAfterMidnight)
{
    const double time = secondsAfterMidnight / secondsOfDay;
    return days < 0 ? days - time : days + time;
}

struct Token
{
    enum Kind { Number, Word, Sign } kind;
    int number = 0;
    int digits = 0;
    QString word; ///< in lower case
    QChar sign;
};

std::optional<QList<Token>> tokensOf(QStringView text)
{
    QList<Token> tokens;
    for (qsizetype i = 0; i < text.size();) {
        const QChar c = text[i];
        if (c >= u'0' && c <= u'9') {
            Token token{Token::Number, 0, 0, {}, {}};
            for (; i < text.size() && text[i] >= u'0' && text[i] <= u'9'; ++i) {
                token.number = token.number * 10 + text[i].unicode() - '0';
                if (++token.digits > 4)
                    return {};
            }
            tokens.append(token);
        } else if (c.isLetter()) {
            const qsizetype start = i;
            while (i < text.size() && (text[i].isLetter()))
                ++i;
            tokens.append({Token::Word, 0, 0, text.sliced(start, i - start).toString().toLower(), {}});
        } else {
            if (!c.isSpace())
                tokens.append({Token::Sign, 0, 0, {}, c});
            ++i;
        }
        if (tokens.size() > 20)
            return {};
    }
    return tokens;
}

/// Which of the names the word stands for, from 1: "Sept" for September. 0 when it is none.
int positionOf(const QString &word, std::span<const char16_t *const> names)
{
    const auto found = std::ranges::find_if(names, [&](QStringView name) { return name.startsWith(word, Qt::CaseInsensitive); });
    return word.size() < 3 || found == names.end() ? 0 : int(found - names.begin()) + 1;
}

int yearOf(const Token &token) { return token.digits > 2 ? token.number : fullYear(token.number); }

/// Takes "3:04", "3:04:05 PM" or "3 PM" out of the tokens. False when there is a time but a wrong one.
bool takeTime(QList<Token> &tokens, std::optional<double> &seconds)
{
    const auto isSign = [&](qsizetype i, char16_t sign) {
        return i < tokens.size() && tokens[i].kind == Token::Sign && tokens[i].sign == sign;
    };
    const auto isHalf = [&](qsizetype i) {
        return i < tokens.size() && tokens[i].kind == Token::Word
            && (tokens[i].word == u"am" || tokens[i].word == u"pm" || tokens[i].word == u"a" || tokens[i].word == u"p");
    };
    for (qsizetype i = 0; i < tokens.size(); ++i) {
        if (tokens[i].kind != Token::Number || !(isSign(i + 1, u':') || isHalf(i + 1)))
            continue;
        int parts[3] = {tokens[i].number, 0, 0};
        qsizetype end = i + 1;
        for (int part = 1; part < 3 && isSign(end, u':'); ++part) {
            if (end + 1 >= tokens.size() || tokens[end + 1].kind != Token::Number)
                return false;
            parts[part] = tokens[end + 1].number;
            end += 2;
        }
        if (isHalf(end)) {
            if (parts[0] > 12)
                return false;
            parts[0] = parts[0] % 12 + (tokens[end].word.startsWith(u'p') ? 12 : 0);
            ++end;
        }
        if (parts[0] > 23 || parts[1] > 59 || parts[2] > 59)
            return false;
        seconds = parts[0] * 3600 + parts[1] * 60 + parts[2];
        tokens.remove(i, end - i);
        return true;
    }
    return true;
}

std::optional<double> dayFrom(int year, int month, int day)
{
    if (month < 1 || month > 12 || day < 1 || year < 100 || year > 9999 || day > daysInMonth(year, month))
        return {};
    return double(dayNumber(year, month, day));
}

std::optional<double> takeDay(QList<Token> tokens)
{
    int month = 0;
    QList<Token> numbers;
    for (qsizetype i = 0; i < tokens.size(); ++i) {
        const Token &token = tokens[i];
        if (token.kind == Token::Number) {
            numbers.append(token);
        } else if (token.kind == Token::Word) {
            if (const int found = positionOf(token.word, monthNames); found && !month)
                month = found;
            else if (positionOf(token.word, weekdayNames) == 0)
                return {};
        } else if (token.sign == u'.' && i > 0 && tokens[i - 1].kind == Token::Word) {
            continue; // "Jan. 5"
        } else if (token.sign != u'/' && token.sign != u'-' && token.sign != u',') {
            return {};
        } else if (token.sign != u',' && (i == 0 || i + 1 == tokens.size() || tokens[i + 1].kind == Token::Sign)) {
            return {};
        }
    }
    const int thisYear = QDate::currentDate().year();
    if (month) {
        if (numbers.size() == 1) {
            if (numbers[0].number > 31 || numbers[0].digits > 2)
                return dayFrom(yearOf(numbers[0]), month, 1);
            return dayFrom(thisYear, month, numbers[0].number);
        }
        if (numbers.size() != 2)
            return {};
        if (numbers[0].digits > 2 || numbers[0].number > 31)
            numbers.swapItemsAt(0, 1);
        return dayFrom(yearOf(numbers[1]), month, numbers[0].number);
    }
    if (numbers.size() == 2) {
        if (numbers[1].digits > 2)
            return dayFrom(numbers[1].number, numbers[0].number, 1);
        if (const auto day = dayFrom(thisYear, numbers[0].number, numbers[1].number))
            return day;
        if (const auto day = dayFrom(thisYear, numbers[1].number, numbers[0].number))
            return day;
        return dayFrom(yearOf(numbers[1]), numbers[0].number, 1);
    }
    if (numbers.size() != 3)
        return {};
    if (numbers[0].digits > 2)
        return dayFrom(numbers[0].number, numbers[1].number, numbers[2].number);
    if (const auto day = dayFrom(yearOf(numbers[2]), numbers[0].number, numbers[1].number))
        return day;
    if (const auto day = dayFrom(yearOf(numbers[2]), numbers[1].number, numbers[0].number))
        return day;
    return dayFrom(yearOf(numbers[0]), numbers[1].number, numbers[2].number);
}

} // namespace

QStringView monthName(int month, bool abbreviated)
{
    const QStringView name(monthNames[month - 1]);
    return abbreviated ? name.first(3) : name;
}

QStringView weekdayName(int weekday, bool abbreviated)
{
    const QStringView name(weekdayNames[weekday - 1]);
    return abbreviated ? name.first(3) : name;
}

int daysInMonth(int year, int month) { return int(unsigned((std::chrono::year(year) / month / std::chrono::last).day())); }

DateParts partsOfDate(double date)
{
    qint64 day = qint64(std::trunc(date));
    int seconds = secondsIn(date);
    if (seconds >= secondsOfDay) {
        seconds -= secondsOfDay;
        ++day;
    }
    const std::chrono::year_month_day calendar(dayZero + std::chrono::days(day));
    DateParts parts;
    parts.year = int(calendar.year());
    parts.month = int(unsigned(calendar.month()));
    parts.day = int(unsigned(calendar.day()));
    parts.hour = seconds / 3600;
    parts.minute = seconds / 60 % 60;
    parts.second = seconds % 60;
    return parts;
}

double dateFromParts(const DateParts &parts)
{
    using namespace std::chrono;
    const year_month month = year(parts.year) / 1 + months(parts.month - 1);
    const seconds time = hours(parts.hour) + minutes(parts.minute) + seconds(parts.second);
    const days carried = floor<days>(time);
    const days day = sys_days(month / 1) - dayZero + days(parts.day) - days(1) + carried;
    return joined(day.count(), double((time - carried).count()));
}

int weekdayOf(double date)
{
    const DateParts parts = partsOfDate(date);
    const qint64 day = dayNumber(parts.year, parts.month, parts.day);
    return int(((day - 1) % 7 + 7) % 7) + 1; // day 1 was a Sunday
}

std::optional<double> dateFromText(QStringView text)
{
    if (text.size() > 100)
        return {};
    auto tokens = tokensOf(text);
    std::optional<double> seconds;
    if (!tokens || tokens->isEmpty() || !takeTime(*tokens, seconds))
        return {};
    if (tokens->isEmpty())
        return seconds.value_or(0) / secondsOfDay;
    const auto day = takeDay(*tokens);
    if (!day)
        return {};
    return joined(qint64(*day), seconds.value_or(0));
}

static QString twoDigits(int number) { return QString::number(number).rightJustified(2, u'0'); }

QString shortDate(double date)
{
    const DateParts parts = partsOfDate(date);
    return QString::number(parts.month) + u'/' + QString::number(parts.day) + u'/' + QString::number(parts.year);
}

QString longDate(double date)
{
    const DateParts parts = partsOfDate(date);
    return weekdayName(weekdayOf(date)).toString() + u", "_qs + monthName(parts.month).toString() + u' '
        + QString::number(parts.day) + u", "_qs + QString::number(parts.year);
}

QString longTime(double date)
{
    const DateParts parts = partsOfDate(date);
    return QString::number((parts.hour + 11) % 12 + 1) + u':' + twoDigits(parts.minute) + u':' + twoDigits(parts.second)
        + (parts.hour < 12 ? u" AM"_qs : u" PM"_qs);
}

QString shortTime(double date)
{
    const DateParts parts = partsOfDate(date);
    return twoDigits(parts.hour) + u':' + twoDigits(parts.minute);
}

QString textFromDate(double date)
{
    const DateParts parts = partsOfDate(date);
    const bool hasTime = parts.hour || parts.minute || parts.second;
    const bool isDayZero = parts.year == 1899 && parts.month == 12 && parts.day == 30;
    if (isDayZero)
        return longTime(date);
    return hasTime ? shortDate(date) + u' ' + longTime(date) : shortDate(date);
}
