#pragma once

#include <QString>

/// The real path of a file that a sheet wants to write. Sheets come from other people, and some run by themselves, so they may
/// write new files among the user's own and no others: a changed settings file could let them write anywhere at the next start.
/// Throws PermissionDenied and writes to the log.
QString newFileForScript(const QString &name);
