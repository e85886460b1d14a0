#pragma once

#include <QString>

/// The program's version, as files and sheets see it. Data files compare it as text.
inline QString VersionText()
{
    return QStringLiteral("4.0.419");
}
