#include "editbarformats.h"

#include "numbers.h"
#include "pageerror.h"
#include "scripterror.h"
#include "textsplitter.h"

#include <QStringList>

namespace {

float numberAfter(QStringView part, qsizetype mark) { return float(leadingNumber(part.mid(mark + 1))); }

float quotient(float dividend, float divisor)
{
    if (divisor == 0)
        throw PageError{ScriptError::DivisionByZero, errorText(ScriptError::DivisionByZero)};
    return dividend / divisor;
}

} // namespace

EditBarFormats EditBarFormats::defaults()
{
    return {QStringLiteral("<Name%78|UpDown%4.6|>Points%12.4"),
            QStringLiteral("<Name%54|<Level%12.2|UpDown%4.6|^RelLevel%12|>Points%11.4"),
            QStringLiteral("<Name%54|<Count%12.2|UpDown%4.6|^Cost%12|>Weight%11.4")};
}

EditBarFormats &editBarFormats()
{
    static EditBarFormats formats;
    return formats;
}

QString fittedEditBarFormat(const QString &format, int unitFactor, bool forSkills)
{
    QStringView cells = format;
    int width = EditBarFormats::usualWidth;
    const qsizetype given = format.indexOf(u"barwidth=", 0, Qt::CaseInsensitive);
    if (const qsizetype end = given < 0 ? -1 : format.indexOf(u'|', given); end >= 0) {
        width = toInt(double(unitFactor) * toInt(numberAfter(cells, cells.indexOf(u'='))));
        cells = cells.mid(end + 1);
    }

    QStringList parts = ParseToArray(cells, u"|", Nesting::None);
    float fixed = 0, percents = 0;
    for (const QString &part : parts) {
        const qsizetype plus = part.lastIndexOf(u'+'), percent = part.lastIndexOf(u'%');
        if (part.contains(u"updown", Qt::CaseInsensitive)) {
            fixed += EditBarFormats::upDownWidth;
            continue;
        }
        if (plus >= 0)
            fixed += float(unitFactor) * numberAfter(part, plus);
        if (percent >= 0)
            percents += numberAfter(part, percent);
    }
    if (fixed > 0 && percents <= 0)
        width = toInt(fixed);

    for (QString &part : parts) {
        const qsizetype plus = part.lastIndexOf(u'+'), percent = part.lastIndexOf(u'%');
        if (plus >= 0) {
            const float twips = float(unitFactor) * numberAfter(part, plus);
            part = part.left(plus)
                + (forSkills ? u'+' + NumToText1(twips) : u'%' + NumToText1(quotient(twips, float(width)) * 100));
        } else if (percent >= 0) {
            const float share = quotient(numberAfter(part, percent), percents);
            part = part.left(percent) + u'%' + NumToText1(quotient(share * (float(width) - fixed), float(width)) * 100);
        }
    }
    const QString result = parts.join(u'|');
    return forSkills ? QStringLiteral("barwidth=%1|").arg(width) + result : result;
}
