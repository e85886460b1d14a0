#pragma once

#include <QByteArray>

/// The checksum that zip and PNG use, as a signed number: that is how files store it.
qint32 GetByteArrayCrc32(QByteArrayView bytes);
