#pragma once

#include <QColor>
#include <QImage>
#include <QRectF>
#include <QStringList>

#include <array>
#include <vector>

class QPainter;

/// Pictures for sheets are measured in dots of a screen, 96 to the inch, and drawn finer than that.
constexpr QSize bodyPictureSize(300, 450);
constexpr QSize bodyBoxSize(77, 48);
constexpr QSize shieldPictureSize(145, 145);

/// A human figure.
QImage bodyFigure(double scale = 1);

/// A line from the middle of a hit location's box to its place on the figure, if it has one there.
void drawLineToFigure(QPainter &painter, QStringView location, QPointF middleOfBox);

/// Paints one of the drawings that come with the program: "body", "missing".
void paintPictureResource(QPainter &painter, const QString &name, const QRectF &place);

/// The box of one hit location on the body picture.
struct BodyBox
{
    QString caption;
    QStringList lines;
    QPoint position;
    QRgb boxColor = qRgb(0, 0, 0);
    QRgb fillColor = qRgb(255, 255, 255);
    QRgb captionFillColor = qRgb(204, 204, 204);
    QRgb captionColor = qRgb(0, 0, 0);
    QRgb textColor = qRgb(0, 0, 0);
};

struct PictureFont
{
    QString name = QStringLiteral("Arial");
    int size = 10; ///< points
};

struct BodyPicture
{
    PictureFont font;
    std::vector<BodyBox> boxes;

    QImage draw() const;
};

/// The hex of a character and the six around it, those that the shield covers in a colour of their own. The sides
/// are numbered clockwise from the lower left.
struct ShieldPicture
{
    PictureFont font;
    QString mask = QStringLiteral("------"); ///< "+" for a covered side
    std::array<int, 6> defenses{};
    bool showsDefenses = true;
    bool boxesText = true;
    bool shadesText = true;
    QRgb textColor = qRgb(0, 0, 0);
    QRgb boxColor = qRgb(0, 0, 0);
    QRgb shadeColor = qRgb(255, 255, 255);
    QRgb activeColor = qRgb(255, 198, 198);
    QRgb inactiveColor = qRgb(255, 255, 255);

    /// Shields cover certain sides only; for other masks there is no picture.
    bool exists() const;
    /// Into a rectangle of shieldPictureSize; what lies around the hexes stays as it is.
    void paint(QPainter &painter) const;
    QImage draw() const;
};
