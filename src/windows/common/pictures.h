#pragma once

#include <QIcon>
#include <QString>

/// A picture of the program by its name, such as "flag_p". Sharp at any size, and in the colours of the user's theme. Null
/// for a name that nobody has drawn.
///
/// Each is a file in pictures/, drawn on a grid of 16 by 16, with "currentColor" for lines that are to have the colour of
/// text.
QIcon picture(const QString &name);
