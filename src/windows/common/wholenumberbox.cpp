#include "wholenumberbox.h"

#include "numbers.h"

#include <algorithm>

int typedWhole(const QString &text, int least, int most)
{
    return int(std::clamp<double>(roundHalfEven(typedNumber(text).value_or(leadingNumber(text))), least, most));
}
