#include "pageexport.h"

#include "textfile.h"

bool exportPages(const PageDocument &document, const QString &fileName, ExportKind kind, QString *error)
{
    const bool rtf = kind == ExportKind::Rtf || kind == ExportKind::PagedRtf;
    const QByteArray content = (rtf ? rtfFromPages(document, kind) : htmlFromPages(document, kind)).toUtf8();
    return writeFile(fileName, content, error);
}
