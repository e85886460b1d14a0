#include "pageexport.h"

#include <QSaveFile>

bool exportPages(const PageDocument &document, const QString &fileName, ExportKind kind, QString *error)
{
    const bool rtf = kind == ExportKind::Rtf || kind == ExportKind::PagedRtf;
    const QByteArray content = (rtf ? rtfFromPages(document, kind) : htmlFromPages(document, kind)).toUtf8();
    QSaveFile file(fileName);
    if (file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.commit())
        return true;
    if (error)
        *error = file.errorString();
    return false;
}
