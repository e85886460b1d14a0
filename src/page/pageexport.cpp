#include "pageexport.h"
QString htmlFromPages(const PageDocument &, ExportKind) { return {}; }
QString rtfFromPages(const PageDocument &, ExportKind) { return {}; }
bool exportPages(const PageDocument &, const QString &, ExportKind, QString *) { return true; }
