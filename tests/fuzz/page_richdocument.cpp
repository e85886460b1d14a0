#include "richdocument.h"

#include <QGuiApplication>
#include <QTextDocument>

/// Texts are pasted from any program. Whatever the editor makes of them, it can read again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    static int count = 1;
    static char name[] = "fuzz", *arguments[] = {name, nullptr};
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static QGuiApplication application(count, arguments);
    QString text = QString::fromLatin1(reinterpret_cast<const char *>(data), qsizetype(size));
    for (int round = 0; round < 2; ++round) {
        QTextDocument document;
        readIntoDocument(text, document);
        text = rtfFromDocument(document);
    }
    return 0;
}
