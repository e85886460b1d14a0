#pragma once

#include "numbers.h"

#include <QString>

#include <optional>

/// Numbers and texts as scripts turn them into each other: "1,234.5", "$5", "(3)", "&HFF" and "1E3"
/// are numbers, and 15 digits are shown.

std::optional<double> numberFromText(QStringView text);
/// Exact to four decimals, where a Double would already round.
std::optional<qint64> currencyFromText(QStringView text);

QString textFromDouble(double number);
QString textFromSingle(double number);
QString textFromCurrency(qint64 units);
