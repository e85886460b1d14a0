#include "rowpictures.h"

#include <QFile>

static void loadResource() // outside all namespaces, as the macro wants it
{
    Q_INIT_RESOURCE(rowpictures);
}

QByteArray rowPictureDrawing(const QString &name)
{
    static const bool isLoaded = (loadResource(), true);
    Q_UNUSED(isLoaded)
    QFile file(u":/lists/pictures/"_qs + name + u".svg"_qs);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}
