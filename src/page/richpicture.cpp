#include "richproperties.h"
#include "richtext.h"
#include "richtokens.h"

#include <QBuffer>
#include <QImageReader>

#include <array>

using namespace RichTokens;

constexpr QSize pageSize(600, 800);      // in pixels, as the editor shows it
constexpr QSize mostPoints(1200, 1600); // twice as fine, for paper

/// Hexadecimal digits, in lines or not. A photograph has ten million.
static QByteArray bytesOfDigits(QStringView digits)
{
    constexpr auto values = [] {
        std::array<qint8, 128> table{};
        table.fill(-1);
        for (int i = 0; i < 16; ++i)
            table[size_t("0123456789abcdef"[i])] = table[size_t("0123456789ABCDEF"[i])] = qint8(i);
        return table;
    }();
    QByteArray bytes(digits.size() / 2, Qt::Uninitialized);
    char *out = bytes.data();
    int high = -1;
    for (const QChar digit : digits) {
        const int value = digit.unicode() < values.size() ? values[digit.unicode()] : -1;
        if (value < 0)
            continue;
        if (high >= 0)
            *out++ = char(high << 4 | value);
        high = high >= 0 ? -1 : value;
    }
    bytes.truncate(out - bytes.constData());
    return bytes;
}

RichPicture readPicture(QStringView group)
{
    RichPicture picture;
    QSizeF scale(1, 1);
    Tokenizer tokens(group);
    bool isPicture = false;
    for (Token token = tokens.next(); token.kind != Token::End; token = tokens.next()) {
        const qsizetype at = tokens.position();
        const QStringView word = token.word;
        if (token.kind == Token::Open) {
            if (isPicture) // a name or a number of the picture
                tokens.goTo(endOfGroup(group, at - 1));
        } else if (token.kind == Token::Character && isPicture) {
            const qsizetype end = group.indexOf(u'}', at);
            picture.data = bytesOfDigits(group.sliced(at - 1, (end < 0 ? group.size() : end) - at + 1));
            break;
        } else if (word == u"pict") {
            isPicture = true;
        } else if (word == u"bin" && isPicture) {
            picture.data = group.sliced(at, std::clamp<qsizetype>(token.number, 0, group.size() - at)).toLatin1();
            break;
        } else if (word == u"picwgoal") {
            picture.size.setWidth(token.number);
        } else if (word == u"pichgoal") {
            picture.size.setHeight(token.number);
        } else if (word == u"picscalex") {
            scale.setWidth(token.number / 100.0);
        } else if (word == u"picscaley") {
            scale.setHeight(token.number / 100.0);
        }
    }
    picture.size = {picture.size.width() * scale.width(), picture.size.height() * scale.height()};
    return picture;
}

static bool isOnPage(QSize size) { return size.width() <= mostPoints.width() && size.height() <= mostPoints.height(); }

static QString group(const QByteArray &file, QSize points, QSizeF size)
{
    if (size.width() <= 0 && size.height() <= 0)
        size = points;
    else if (size.width() <= 0)
        size.setWidth(size.height() * points.width() / points.height());
    else if (size.height() <= 0)
        size.setHeight(size.width() * points.height() / points.width());
    if (size.width() > pageSize.width() || size.height() > pageSize.height())
        size.scale(pageSize, Qt::KeepAspectRatio);
    return u"{\\pict%1\\picw%2\\pich%3\\picwgoal%4\\pichgoal%5 "_qs
               .arg(file.startsWith("\xFF\xD8") ? u"\\jpegblip"_qs : u"\\pngblip"_qs)
               .arg(points.width())
               .arg(points.height())
               .arg(qRound(size.width() / pixelsPerTwip))
               .arg(qRound(size.height() / pixelsPerTwip))
        + QString::fromLatin1(file.toHex()) + u'}';
}

QString pictureGroup(QByteArray file, QSizeF size)
{
    QBuffer buffer(&file);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true); // photographs are stored as the camera was held
    const QSize points = reader.size();
    const bool isUsual = reader.format() == "jpeg" || reader.format() == "png";
    if (isUsual && !points.isEmpty() && isOnPage(points) && reader.transformation() == QImageIOHandler::TransformationNone)
        return group(file, points, size);
    if (!isOnPage(points))
        reader.setScaledSize(points.scaled(mostPoints, Qt::KeepAspectRatio));
    return pictureGroup(reader.read(), size);
}

QString pictureGroup(const QImage &image, QSizeF size)
{
    if (image.isNull())
        return {};
    const QImage fitting = isOnPage(image.size()) ? image
                                                  : image.scaled(mostPoints, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    const auto file = [&fitting](const char *format) {
        QByteArray bytes;
        QBuffer buffer(&bytes);
        fitting.save(&buffer, format, format == QLatin1String("JPEG") ? 90 : -1);
        return bytes;
    };
    QByteArray bytes = file("PNG");
    constexpr qsizetype large = 100'000;
    if (bytes.size() > large && !fitting.hasAlphaChannel()) {
        // A photograph takes a fraction of the room as JPEG. Lines and letters don't, and would blur.
        if (const QByteArray photograph = file("JPEG"); photograph.size() < bytes.size() / 3)
            bytes = photograph;
    }
    return group(bytes, fitting.size(), size);
}
