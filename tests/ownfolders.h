#pragma once

#include "folders.h"

#include <QTemporaryDir>

/// While it lives, the program finds what ships, and settings and documents of its own that are gone afterwards.
struct OwnFolders : QTemporaryDir
{
    OwnFolders()
    {
        folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), filePath(QStringLiteral("settings")),
                                   filePath(QStringLiteral("documents")));
    }
    ~OwnFolders() { folders() = Folders::under(); }
    Q_DISABLE_COPY_MOVE(OwnFolders)
};
