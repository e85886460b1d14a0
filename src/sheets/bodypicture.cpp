#include "bodypicture.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QSvgRenderer>

#include <algorithm>
#include <cmath>

static void loadPictures()
{
    Q_INIT_RESOURCE(pictures); // a static library's resources wait to be asked for
}

namespace {

constexpr double fineness = 3; // so that printers, too, show sharp text

QFont fontOf(const PictureFont &look)
{
    QFont font(look.name);
    font.setPixelSize(std::clamp(qRound(look.size * 96 / 72.0), 1, 1000));
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setKerning(false);
    return font;
}

void text(QPainter &painter, double x, double y, const QString &text, QRgb color)
{
    painter.setPen(QColor::fromRgb(color));
    painter.drawText(QPointF(x, y + QFontMetricsF(painter.font()).ascent()), text);
}

/// A rectangle of whole dots, both corners included.
void box(QPainter &painter, QPointF from, QPointF to, QRgb color, bool filled)
{
    const QRectF rectangle(from, to);
    if (filled) {
        painter.fillRect(rectangle.adjusted(0, 0, 1, 1), QColor::fromRgb(color));
        return;
    }
    painter.setPen(QPen(QColor::fromRgb(color), 1, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(rectangle.translated(0.5, 0.5));
}

constexpr QStringView knownMasks[] = {u"------", u"-----+", u"-+++--", u"-++++-", u"-+++++",
                                      u"++++--", u"++++-+", u"+++++-", u"++++++"};

constexpr QPointF middle(70, 70);
constexpr QPointF sides[] = {{30, 93}, {30, 47}, {70, 25}, {110, 47}, {110, 93}, {70, 115}};

QPolygonF hex(QPointF center)
{
    constexpr double across = 80 / 3.0, half = across / 2, up = 22.75;
    QPolygonF points{{-across, 0}, {-half, -up}, {half, -up}, {across, 0}, {half, up}, {-half, up}};
    return points.translated(center);
}

} // namespace

void paintPictureResource(QPainter &painter, const QString &name, const QRectF &place)
{
    loadPictures();
    QSvgRenderer(QStringLiteral(":/pictures/%1.svg").arg(name)).render(&painter, place);
}

QImage bodyFigure(double scale)
{
    QImage image(QSizeF(bodyPictureSize * scale).toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    paintPictureResource(painter, QStringLiteral("body"), image.rect());
    return image;
}

void drawLineToFigure(QPainter &painter, QStringView location, QPointF middleOfBox)
{
    constexpr std::pair<QStringView, QPointF> places[] = {
        {u"Head", {134, 20}},   {u"Skull", {134, 20}},  {u"Eyes", {116, 41}},   {u"Face", {130, 52}},
        {u"Neck", {116, 76}},   {u"Torso", {112, 140}}, {u"Groin", {126, 224}}, {u"Arms", {160, 150}},
        {u"Hands", {174, 224}}, {u"Legs", {140, 340}},  {u"Feet", {144, 415}},
    };
    const auto place = std::ranges::find(places, location, &std::pair<QStringView, QPointF>::first);
    if (place == std::end(places))
        return;
    const QColor colour(0x30, 0x30, 0x30);
    painter.setPen(QPen(colour, 0.8));
    painter.drawLine(middleOfBox, place->second);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    painter.drawEllipse(place->second, 1.6, 1.6);
}

QImage BodyPicture::draw() const
{
    constexpr int width = bodyBoxSize.width(), height = bodyBoxSize.height();
    static const QImage figure = bodyFigure(fineness);
    QImage image = figure;
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    painter.scale(fineness, fineness);
    painter.setFont(fontOf(font));
    const int line = qRound(QFontMetricsF(painter.font()).height());
    for (const BodyBox &part : boxes)
        drawLineToFigure(painter, part.caption, part.position + QPointF(width, height) / 2);
    for (const BodyBox &part : boxes) {
        const QPoint at = part.position;
        box(painter, at, at + QPoint(width, height), part.fillColor, true);
        box(painter, at + QPoint(1, 1), at + QPoint(width - 1, line), part.captionFillColor, true);
        box(painter, at, at + QPoint(width, height), part.boxColor, false);
        text(painter, at.x() + 2, at.y(), part.caption, part.captionColor);
        int y = at.y();
        for (const QString &value : part.lines)
            text(painter, at.x() + 2, y += line, value, part.textColor);
    }
    return image;
}

bool ShieldPicture::exists() const { return std::ranges::find(knownMasks, QStringView(mask)) != std::end(knownMasks); }

void ShieldPicture::paint(QPainter &painter) const
{
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    const QPen outline(QColor(128, 128, 128), 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    const auto drawHex = [&](QPointF center, QRgb color) {
        painter.setPen(outline);
        painter.setBrush(QColor::fromRgb(color));
        painter.drawPolygon(hex(center));
    };
    drawHex(middle, qRgb(148, 148, 148));
    for (int side = 0; side < 6; ++side)
        drawHex(sides[side], mask[side] == u'+' ? activeColor : inactiveColor);
    if (!showsDefenses)
        return;

    painter.setFont(fontOf(font));
    const QFontMetricsF metrics(painter.font());
    const double height = std::round(metrics.height());
    for (int side = 0; side < 6; ++side) {
        // A place for the sign, so that the numbers stand below each other.
        const int value = defenses[size_t(side)];
        const QString shown = (value < 0 ? QString() : QStringLiteral(" ")) + QString::number(value);
        const double width = std::round(metrics.horizontalAdvance(shown));
        const QPointF from(std::nearbyint(sides[side].x() - width / 2), std::nearbyint(sides[side].y() - height / 2));
        const QPointF to = from + QPointF(width + 4, height + 4);
        if (shadesText)
            box(painter, from, to, shadeColor, true);
        if (boxesText)
            box(painter, from, to, boxColor, false);
        text(painter, from.x() + 1, from.y() + 2, shown, textColor);
    }
}

QImage ShieldPicture::draw() const
{
    QImage image(shieldPictureSize * fineness, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(fineness, fineness);
    paint(painter);
    return image;
}
