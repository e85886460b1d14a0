#pragma once

#include <QByteArray>
#include <QString>

/// The SVG drawing of a picture that stands before a trait, such as "flag_p"; empty for other names. Lines that are to have
/// the colour of text say "currentColor".
QByteArray rowPictureDrawing(const QString &name);
