#include "richtext.h"

#include <cstdlib>

/// Any text can reach the reader: descriptions come from character files of other people.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    const QString text = QString::fromUtf8(reinterpret_cast<const char *>(data), qsizetype(size));
    isRichText(text);
    for (const RichParagraph &paragraph : readRichText(text, {})) {
        if (paragraph.runs.empty())
            std::abort();
    }

    // What was escaped comes back as it was.
    QString plain = text;
    plain.remove(u'\r').remove(u'\n').remove(QChar(0));
    if (plainTextFromRtf(u"{\\rtf1 "_qs + rtfEscaped(plain) + u"}"_qs) != plain)
        std::abort();
    return 0;
}
