#pragma once

#include <QString>

#include <optional>

/// Dates as scripts keep them: days since 30 December 1899, the time of day as the fraction. Before
/// that day the fraction still counts forward: -1.25 is 29 December, 6 o'clock.
struct DateParts
{
    int year = 1899;
    int month = 12;
    int day = 30;
    int hour = 0;
    int minute = 0;
    int second = 0;
};

constexpr int secondsOfDay = 86400;
constexpr double firstDate = -657434; ///< 1 January 100
constexpr double lastDate = 2958466;  ///< the end of the year 9999

DateParts partsOfDate(double date);
/// Months, days, hours and so on may lie outside their range and carry over.
double dateFromParts(const DateParts &parts);
int daysInMonth(int year, int month);
/// 1 is Sunday.
int weekdayOf(double date);

/// "1/2/2003", "2003-01-02 14:05", "Jan 2, 2003", "3:04 PM": the month goes first when both orders
/// are possible.
std::optional<double> dateFromText(QStringView text);
/// "1/2/2003 2:05:00 PM". Midnight shows no time, day zero no date.
QString textFromDate(double date);
QString shortDate(double date);
QString longDate(double date);
QString longTime(double date);
QString shortTime(double date);

QStringView monthName(int month, bool abbreviated = false);   ///< from 1
QStringView weekdayName(int weekday, bool abbreviated = false); ///< 1 is Sunday
