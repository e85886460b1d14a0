#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// The checksum that zip and PNG use, as a signed number: that is how files store it.
qint32 GetByteArrayCrc32(QByteArrayView bytes);
/// Nothing, and a log line, when the file can't be read.
std::optional<qint32> GetFileCrc32(const QString &path);
