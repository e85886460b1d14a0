#pragma once

#include <QString>

#include <optional>

// Every form in which numbers are read and written, each under one name:
//
//   form            12       0.5     -0.25    1e15     for
//   formulaText     "12"     ".5"    "-.25"   "1E+15"  texts of formulas; point always "."
//   numberText      "12"     "0.5"   "-0.25"  "1E+15"  values that formulas put into texts and tags
//   regionalText    "12"     "0.5"   "-0.25"  "1E+15"  what the user sees; the user's point
//   NumToText4      "12"     "0.5"   "-0.25"           files; up to four decimals
//   NumToText1      "12.0"   "0.5"   "-0.25"           files; one to four decimals

/// To the nearest whole number, halves to the even neighbour.
double roundHalfEven(double number);
/// The same for the given number of decimals.
double roundHalfEven(double number, int decimals);
/// The same as an integer. What does not fit gives the nearest that does, what is no number gives 0.
int toInt(double number);

struct LeadingNumber
{
    double value = 0;     ///< 0 when there is none; infinite when it is too large
    qsizetype length = 0; ///< characters that belong to the number, blanks before it included
};

/// The number that \a text begins with. Blanks, tabs and line feeds are skipped wherever they stand, the point
/// is ".", and only upper-case "E" and "D" begin an exponent: "1 000" is 1000, "2.5 each" 2.5 and "2d6" 2.
LeadingNumber readLeadingNumber(QStringView text);
/// Its value alone; 0 when there is none or it is too large.
double leadingNumber(QStringView text);

/// Reads a text that is a number as a whole, with blanks around it at most. The point is ".", whatever the user's is.
std::optional<double> exactNumber(QStringView text);

/// What the user typed into any window: "1.5", "1,5", "1 500", "1.500,25", "$40" and digits of every script. One "." or ","
/// before three digits separates thousands where the user's numbers have it there, and decimals elsewhere.
std::optional<double> typedNumber(QStringView text);
/// The same for a number with words after it, such as "1,500 points" or "14 pt".
std::optional<double> typedLeadingNumber(QStringView text);
/// Every digit as one of 0 to 9, and no signs that only tell in which direction to write.
QString withPlainDigits(QStringView text);

/// At most 15 significant digits, no zero before the point.
QString formulaText(double number);
/// The same with a blank before what is not negative, as formulas and settings files have it.
QString formulaTextWithSign(double number);
QString numberText(double number);
QString regionalText(double number);
/// The same for a text from a tag. What isn't a number stays as it is.
QString regionalText(const QString &text);
QString NumToText4(double number);
QString NumToText1(double number);

/// The index of the first character that does not continue a whole number with its sign: 0 when the text does
/// not begin with one, -1 when it is nothing else.
qsizetype LeadingNumberEnd(QStringView text);
