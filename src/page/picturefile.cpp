#include "picturefile.h"

#include "textfile.h"

#include <QBuffer>
#include <QFile>
#include <QFileInfo>
#include <QImageReader>

#include <FreeImage.h>

#include <cstring>
#include <memory>

namespace {

constexpr qint64 largestFile = 512 * 1024 * 1024;
constexpr qint64 mostPixels = 100'000'000;

struct CloseBitmap
{
    void operator()(FIBITMAP *bitmap) const { FreeImage_Unload(bitmap); }
};
struct CloseMemory
{
    void operator()(FIMEMORY *memory) const { FreeImage_CloseMemory(memory); }
};
using Bitmap = std::unique_ptr<FIBITMAP, CloseBitmap>;
using Memory = std::unique_ptr<FIMEMORY, CloseMemory>;

qint64 pixels(const Bitmap &bitmap) { return qint64(FreeImage_GetWidth(bitmap.get())) * FreeImage_GetHeight(bitmap.get()); }

/// The library stores lines from the bottom up, with the bytes of a colour in Qt's order.
QImage toImage(FIBITMAP *bitmap)
{
    const int width = int(FreeImage_GetWidth(bitmap));
    const int height = int(FreeImage_GetHeight(bitmap));
    QImage image(width, height, FreeImage_IsTransparent(bitmap) ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(image.scanLine(y), FreeImage_GetScanLine(bitmap, height - 1 - y), size_t(width) * 4);
    return image;
}

QImage failed(QString *error, const QString &reason)
{
    if (error)
        *error = reason;
    return {};
}

/// Kinds that the library doesn't know, drawings first of all: they are as sharp as they are large.
QImage readOtherKind(QByteArray &data, QString *error)
{
    QBuffer buffer(&data);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    if (!reader.canRead())
        return failed(error, QStringLiteral("The file holds no picture of a known kind"));
    if (qint64(size.width()) * size.height() > mostPixels)
        return failed(error, QStringLiteral("The picture is too large"));
    constexpr QSize sharp(1200, 1200);
    if (reader.format().startsWith("svg") && !size.isEmpty())
        reader.setScaledSize(size.scaled(sharp, Qt::KeepAspectRatio));
    const QImage image = reader.read();
    return image.isNull() ? failed(error, QStringLiteral("The picture is damaged")) : image;
}

} // namespace

QImage loadPicture(const QString &fileName, QString *error)
{
    if (QFileInfo(fileName).size() > largestFile)
        return failed(error, QStringLiteral("The picture is too large"));
    std::optional<QByteArray> data = readFile(fileName, error);
    if (!data)
        return {};
    const Memory memory(FreeImage_OpenMemory(reinterpret_cast<BYTE *>(data->data()), DWORD(data->size())));
    FREE_IMAGE_FORMAT format = FreeImage_GetFileTypeFromMemory(memory.get());
    if (format == FIF_UNKNOWN) // some formats show only in the name
        format = FreeImage_GetFIFFromFilename(QFile::encodeName(fileName).constData());
    if (format == FIF_UNKNOWN || !FreeImage_FIFSupportsReading(format))
        return readOtherKind(*data, error);

    // Look at the size before making room for the pixels.
    if (FreeImage_FIFSupportsNoPixels(format)) {
        const Bitmap header(FreeImage_LoadFromMemory(format, memory.get(), FIF_LOAD_NOPIXELS));
        if (header && pixels(header) > mostPixels)
            return failed(error, QStringLiteral("The picture is too large"));
        FreeImage_SeekMemory(memory.get(), 0, SEEK_SET);
    }
    Bitmap bitmap(FreeImage_LoadFromMemory(format, memory.get(), format == FIF_JPEG ? JPEG_EXIFROTATE : 0));
    if (bitmap && pixels(bitmap) > mostPixels)
        return failed(error, QStringLiteral("The picture is too large"));
    if (bitmap) {
        const FREE_IMAGE_TYPE type = FreeImage_GetImageType(bitmap.get());
        if (type == FIT_RGBF || type == FIT_RGBAF)
            bitmap.reset(FreeImage_ToneMapping(bitmap.get(), FITMO_DRAGO03));
        else if (type != FIT_BITMAP && type != FIT_RGB16 && type != FIT_RGBA16)
            bitmap.reset(FreeImage_ConvertToStandardType(bitmap.get()));
    }
    if (bitmap && FreeImage_GetBPP(bitmap.get()) != 32) {
        const bool transparent = FreeImage_IsTransparent(bitmap.get());
        bitmap.reset(FreeImage_ConvertTo32Bits(bitmap.get()));
        if (bitmap)
            FreeImage_SetTransparent(bitmap.get(), transparent);
    }
    if (!bitmap || pixels(bitmap) == 0) // or a newer one of its kind, such as bitmaps with a colour profile
        return readOtherKind(*data, error);
    return toImage(bitmap.get());
}

PictureCache &PictureCache::instance()
{
    static PictureCache cache;
    return cache;
}

QImage PictureCache::picture(const QString &fileName, QString *error)
{
    const QDateTime changed = QFileInfo(fileName).lastModified();
    if (fileName == m_fileName && changed == m_changed && !m_image.isNull())
        return m_image;
    QImage image = loadPicture(fileName, error);
    if (!image.isNull()) {
        m_image = image;
        m_fileName = fileName;
        m_changed = changed;
    }
    return image;
}
