#include "fontchoice.h"

#include <QFontInfo>

#include <cmath>

FontChoice::FontChoice(const QFont &font) : present(font), shown(font) { shown.setFamily(QFontInfo(font).family()); }

QFont FontChoice::result(QFont chosen) const
{
    if (chosen.family() == shown.family())
        chosen.setFamily(present.family());
    if (chosen.pointSizeF() == std::round(present.pointSizeF()))
        chosen.setPointSizeF(present.pointSizeF());
    return chosen;
}
