#include "pagedocument.h"
#include "pageexport.h"
#include "pagepainter.h"

#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>

/// Damaged page files are refused, or can be shown and exported.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    static int count = 1;
    static char name[] = "fuzz", *arguments[] = {name, nullptr};
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static QGuiApplication application(count, arguments);
    static const QTemporaryDir folder;
    const QString path = folder.filePath(u"pages"_qs);
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return 0;
    file.write(reinterpret_cast<const char *>(data), qint64(size));
    file.close();

    PageDocument document;
    if (!document.load(path))
        return 0;
    pageImage(document, 1, 10);
    htmlFromPages(document, ExportKind::DynamicHtml);
    rtfFromPages(document, ExportKind::Rtf);
    return 0;
}
