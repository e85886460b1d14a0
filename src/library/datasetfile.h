#pragma once

#include <QStringList>

// A data set file lists data files in load order: files("core.qdf", "%user%\house rules.qdf").

/// The entries as they stand there. Of several lists the last one counts.
QStringList ReadDataSetFiles(const QString &path);
/// Leaves out empty entries. Returns false, and leaves the old file, when that fails.
bool WriteDataSetFile(const QString &path, const QStringList &files);

/// What a data file says about itself before its first section.
QString GetQDFDescription(const QString &path);
