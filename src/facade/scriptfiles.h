#pragma once

#include <QString>

/// Sheets come from other people, and some run by themselves: they may write new files among the user's own, and no
/// others: one of the program's settings could let them write anywhere at the next start. Returns the real path, or throws error 70 and writes to the log.
QString newFileForScript(const QString &name);
