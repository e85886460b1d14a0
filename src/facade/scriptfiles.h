#pragma once

#include <QString>

/// Sheets come from other people, and some run by themselves: they may write new files among the user's own, and no
/// others. Returns the real path, or throws error 70 and writes to the log.
QString newFileForScript(const QString &name);
