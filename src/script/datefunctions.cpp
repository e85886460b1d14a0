#include "functions.h"

#include "dates.h"
#include "datetime.h"

#include <QDateTime>

#include <cmath>

namespace {

double now()
{
    const QDateTime moment = QDateTime::currentDateTime();
    const QDate date = moment.date();
    const QTime time = moment.time();
    return dateFromParts({date.year(), date.month(), date.day(), time.hour(), time.minute(), time.second()});
}

/// A date that may be Null, which every function here then returns.
template<class Apply>
Value onDate(const Arguments &arguments, int position, Apply apply)
{
    const Value value = defaultValue(arguments[position]);
    if (value.isNull())
        return value;
    if (value.isMissing())
        throw ScriptError(ScriptError::WrongArguments);
    return apply(value.toDate());
}

template<int DateParts::*part>
Value partOf(Interpreter &, Arguments &a)
{
    return onDate(a, 0, [](double date) { return Value(partsOfDate(date).*part); });
}

/// 0 is the system's setting, which is Sunday.
int firstWeekday(const Arguments &arguments, int position)
{
    const int day = arguments.integer(position, 1);
    if (day < 0 || day > 7)
        throw ScriptError(ScriptError::InvalidCall);
    return std::max(day, 1);
}

int weekdayFrom(double date, int first) { return (weekdayOf(date) - first + 7) % 7 + 1; }

Value weekday(Interpreter &, Arguments &a)
{
    const int first = firstWeekday(a, 1);
    return onDate(a, 0, [&](double date) { return Value(weekdayFrom(date, first)); });
}

Value nameOfWeekday(Interpreter &, Arguments &a)
{
    const bool isAbbreviated = a.boolean(1, false);
    const int day = a.integer(0);
    const int first = firstWeekday(a, 2);
    if (day < 1 || day > 7)
        throw ScriptError(ScriptError::InvalidCall);
    return weekdayName((day + first - 2) % 7 + 1, isAbbreviated);
}

Value nameOfMonth(Interpreter &, Arguments &a)
{
    const bool isAbbreviated = a.boolean(1, false);
    const int month = a.integer(0);
    if (month < 1 || month > 12)
        throw ScriptError(ScriptError::InvalidCall);
    return monthName(month, isAbbreviated);
}

Value dateSerial(Interpreter &, Arguments &a)
{
    const int year = fullYear(a.integer(0));
    if (std::abs(year) > 10000 || std::abs(a.integer(1)) > 200000)
        throw ScriptError(ScriptError::InvalidCall);
    return Value::fromDate(dateFromParts({year, a.integer(1), a.integer(2), 0, 0, 0}));
}

Value timeSerial(Interpreter &, Arguments &a)
{
    return Value::fromDate(dateFromParts({1899, 12, 30, a.integer(0), a.integer(1), a.integer(2)}));
}

double dateOfText(const Value &value)
{
    if (value.isText() && !dateFromText(value.view()))
        throw ScriptError(ScriptError::TypeMismatch);
    return value.toDate();
}

Value dateValue(Interpreter &, Arguments &a)
{
    const Value value = defaultValue(a[0]);
    if (value.isNumber() && value.type() != Value::Date)
        throw ScriptError(ScriptError::TypeMismatch);
    return Value::fromDate(std::trunc(dateOfText(value)));
}

Value timeValue(Interpreter &, Arguments &a)
{
    const Value value = defaultValue(a[0]);
    const double date = dateOfText(value);
    return Value::fromDate(std::abs(date - std::trunc(date)));
}

enum class Interval { Year, Quarter, Month, DayOfYear, Day, Weekday, Week, Hour, Minute, Second };

Interval intervalAt(const Arguments &arguments, int position)
{
    constexpr const char16_t *names[] = {u"yyyy", u"q", u"m", u"y", u"d", u"w", u"ww", u"h", u"n", u"s"};
    const QString text = arguments.text(position).toLower();
    for (int i = 0; i < int(std::size(names)); ++i) {
        if (text == QStringView(names[i]))
            return Interval(i);
    }
    throw ScriptError(ScriptError::InvalidCall);
}

/// The 31st becomes the last day of a shorter month.
double monthsLater(double date, double months)
{
    DateParts parts = partsOfDate(date);
    const double month = double(parts.year) * 12 + parts.month - 1 + months;
    if (!(month >= 1200 && month < 120000))
        throw ScriptError(ScriptError::InvalidCall);
    parts.year = int(month) / 12;
    parts.month = int(month) % 12 + 1;
    parts.day = std::min(parts.day, daysInMonth(parts.year, parts.month));
    return dateFromParts(parts);
}

/// Days with the time always counting forward, so that dates before day zero add up too.
double linear(double date)
{
    const double day = std::trunc(date);
    return day + std::abs(date - day);
}

double fromLinear(double days)
{
    const double day = std::floor(days);
    return day < 0 ? day - (days - day) : days;
}

double secondsLater(double date, double seconds)
{
    const double total = std::round(linear(date) * secondsOfDay) + seconds;
    const double day = std::floor(total / secondsOfDay);
    return fromLinear(day + (total - day * secondsOfDay) / secondsOfDay);
}

Value dateAdd(Interpreter &, Arguments &a)
{
    const Interval interval = intervalAt(a, 0);
    const double number = std::trunc(a.number(1));
    return onDate(a, 2, [&](double date) {
        switch (interval) {
        case Interval::Year: return Value::fromDate(monthsLater(date, number * 12));
        case Interval::Quarter: return Value::fromDate(monthsLater(date, number * 3));
        case Interval::Month: return Value::fromDate(monthsLater(date, number));
        case Interval::Week: return Value::fromDate(fromLinear(linear(date) + number * 7));
        case Interval::Hour: return Value::fromDate(secondsLater(date, number * 3600));
        case Interval::Minute: return Value::fromDate(secondsLater(date, number * 60));
        case Interval::Second: return Value::fromDate(secondsLater(date, number));
        default: return Value::fromDate(fromLinear(linear(date) + number));
        }
    });
}

/// How many times the clock or calendar turned to a new unit between the two.
double boundariesBetween(Interval interval, double from, double to, int first)
{
    const DateParts start = partsOfDate(from), end = partsOfDate(to);
    const int years = end.year - start.year;
    const auto units = [&](int seconds) {
        const auto unit = [&](double date) { return std::floor(std::round(linear(date) * secondsOfDay) / seconds); };
        return unit(to) - unit(from);
    };
    switch (interval) {
    case Interval::Year: return years;
    case Interval::Quarter: return years * 4 + (end.month - 1) / 3 - (start.month - 1) / 3;
    case Interval::Month: return years * 12 + end.month - start.month;
    case Interval::Weekday: return std::trunc(units(secondsOfDay) / 7);
    case Interval::Week: {
        const auto weekStart = [&](double date) { return std::floor(linear(date)) - weekdayFrom(date, first) + 1; };
        return (weekStart(to) - weekStart(from)) / 7;
    }
    case Interval::Hour: return units(3600);
    case Interval::Minute: return units(60);
    case Interval::Second: return units(1);
    default: return units(secondsOfDay);
    }
}

Value dateDiff(Interpreter &, Arguments &a)
{
    const Interval interval = intervalAt(a, 0);
    const int first = firstWeekday(a, 3);
    a.integer(4, 1); // the first week of the year changes no difference, but must be a number
    const Value from = defaultValue(a[1]), to = defaultValue(a[2]);
    if (from.isNull() || to.isNull())
        return Value::null();
    const double count = boundariesBetween(interval, from.toDate(), to.toDate(), first);
    if (std::abs(count) > 2147483647.0)
        throw ScriptError(ScriptError::Overflow);
    return Value::fromLong(qint32(count));
}

/// \a rule: 1 the week of 1 January, 2 the first with four days, 3 the first whole week.
int weekOfYear(double date, int first, int rule)
{
    const int year = partsOfDate(date).year;
    const auto firstWeek = [&](int ofYear) {
        const double newYear = dateFromParts({ofYear, 1, 1, 0, 0, 0});
        const int weekday = weekdayFrom(newYear, first);
        const double start = newYear - weekday + 1;
        const int daysInYear = 8 - weekday;
        return rule == 1 || daysInYear >= (rule == 2 ? 4 : 7) ? start : start + 7;
    };
    const double day = std::floor(linear(date));
    double start = firstWeek(year);
    if (day < start)
        start = firstWeek(year - 1);
    else if (rule != 1 && day >= firstWeek(year + 1))
        start = firstWeek(year + 1);
    return int((day - start) / 7) + 1;
}

Value datePart(Interpreter &, Arguments &a)
{
    const Interval interval = intervalAt(a, 0);
    const int first = firstWeekday(a, 2);
    const int rule = a.integer(3, 1);
    if (rule < 0 || rule > 3)
        throw ScriptError(ScriptError::InvalidCall);
    return onDate(a, 1, [&](double date) -> Value {
        const DateParts parts = partsOfDate(date);
        switch (interval) {
        case Interval::Year: return parts.year;
        case Interval::Quarter: return (parts.month - 1) / 3 + 1;
        case Interval::Month: return parts.month;
        case Interval::DayOfYear: return int(std::floor(linear(date)) - dateFromParts({parts.year, 1, 1, 0, 0, 0})) + 1;
        case Interval::Weekday: return weekdayFrom(date, first);
        case Interval::Week: return weekOfYear(date, first, std::max(rule, 1));
        case Interval::Hour: return parts.hour;
        case Interval::Minute: return parts.minute;
        case Interval::Second: return parts.second;
        default: return parts.day;
        }
    });
}

Value isDate(Interpreter &, Arguments &a)
{
    const Value &value = a[0];
    return value.type() == Value::Date || (value.isText() && dateFromText(value.view()));
}

constexpr Builtin functions[] = {
    {"Now", 0, 0, [](Interpreter &, Arguments &) { return Value::fromDate(now()); }},
    {"Date", 0, 0, [](Interpreter &, Arguments &) { return Value::fromDate(std::floor(now())); }},
    {"Time", 0, 0, [](Interpreter &, Arguments &) { return Value::fromDate(now() - std::floor(now())); }},
    {"Timer", 0, 0,
     [](Interpreter &, Arguments &) { return Value::fromSingle(float(QTime::currentTime().msecsSinceStartOfDay()) / 1000); }},
    {"Year", 1, 1, partOf<&DateParts::year>},
    {"Month", 1, 1, partOf<&DateParts::month>},
    {"Day", 1, 1, partOf<&DateParts::day>},
    {"Hour", 1, 1, partOf<&DateParts::hour>},
    {"Minute", 1, 1, partOf<&DateParts::minute>},
    {"Second", 1, 1, partOf<&DateParts::second>},
    {"Weekday", 1, 2, weekday},
    {"WeekdayName", 1, 3, nameOfWeekday},
    {"MonthName", 1, 2, nameOfMonth},
    {"DateSerial", 3, 3, dateSerial},
    {"TimeSerial", 3, 3, timeSerial},
    {"DateValue", 1, 1, dateValue},
    {"TimeValue", 1, 1, timeValue},
    {"DateAdd", 3, 3, dateAdd},
    {"DateDiff", 3, 5, dateDiff},
    {"DatePart", 2, 4, datePart},
    {"IsDate", 1, 1, isDate},
};

} // namespace

std::span<const Builtin> dateFunctions() { return functions; }
