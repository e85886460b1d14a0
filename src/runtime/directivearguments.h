#pragma once

#include "tagtext.h"
#include "textsplitter.h"

enum class DoubledQuotes {
    Stay,
    InQuotes, ///< become single ones in a text that was enclosed in quotes
    Anywhere, ///< become single ones, unless the text was enclosed in braces
};

/// "{a, b}" and "\"a, b\"" without what encloses them.
inline QString unwrapped(QStringView text, DoubledQuotes doubled)
{
    if (IsBraced(text))
        return StripBraces(text).toString();
    QString result = StripQuotes(text).toString();
    if (doubled == DoubledQuotes::Anywhere || (doubled == DoubledQuotes::InQuotes && IsQuoted(text)))
        UnescapeQuotes(result);
    return result;
}
