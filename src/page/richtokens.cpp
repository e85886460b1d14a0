#include "richtokens.h"

namespace RichTokens {

qsizetype endOfGroup(QStringView text, qsizetype from)
{
    int depth = 0;
    for (qsizetype i = from; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        if (c == u'\\') {
            ++i;
            if (text.sliced(i).startsWith(u"bin") && i + 3 < text.size() && isDigit(text[i + 3])) {
                qint64 length = 0;
                for (i += 3; i < text.size() && isDigit(text[i]); ++i)
                    length = std::min<qint64>(length * 10 + text[i].digitValue(), INT_MAX);
                i += length;
            }
        } else if (c == u'{') {
            ++depth;
        } else if (c == u'}' && --depth == 0) {
            return i + 1;
        }
    }
    return text.size();
}

} // namespace RichTokens
