#include "pageexport.h"

#include "textfile.h"
#include "twips.h"

#include <QBuffer>

bool exportPages(const PageDocument &document, const QString &fileName, ExportKind kind, QString *error)
{
    const bool rtf = kind == ExportKind::Rtf || kind == ExportKind::PagedRtf;
    const QByteArray content = (rtf ? rtfFromPages(document, kind) : htmlFromPages(document, kind)).toUtf8();
    return writeFile(fileName, content, error);
}

ExportedPicture exportedPicture(const PlacedPicture &picture)
{
    constexpr double dotsPerInch = 200; // enough for paper
    const QSize shown = (picture.box.size() * dotsPerInch / twipsPerInch).toSize().expandedTo({1, 1});
    const QSize size = picture.image.size().boundedTo(shown);
    ExportedPicture exported{size, {}};
    QBuffer buffer(&exported.png);
    picture.image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).save(&buffer, "PNG");
    return exported;
}
