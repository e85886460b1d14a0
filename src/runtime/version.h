#pragma once

#include <QString>

/// The program's version, as files and sheets see it. Data files compare it as text.
inline QString VersionText() { return QStringLiteral("4.0.419"); }

/// What character files and their XML say about the program's owners.
inline QString rightsNotice() { return QStringLiteral("Copyright Hollin Games. All rights reserved."); }
