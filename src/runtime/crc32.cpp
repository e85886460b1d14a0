#include "crc32.h"

#include "textfile.h"

#include <array>

static constexpr std::array<quint32, 256> table = [] {
    std::array<quint32, 256> entries{};
    for (quint32 i = 0; i < entries.size(); ++i) {
        quint32 entry = i;
        for (int bit = 0; bit < 8; ++bit)
            entry = (entry >> 1) ^ (entry & 1 ? 0xEDB88320 : 0);
        entries[i] = entry;
    }
    return entries;
}();

qint32 GetByteArrayCrc32(QByteArrayView bytes)
{
    quint32 crc = 0xFFFFFFFF;
    for (const char byte : bytes)
        crc = table[(crc ^ quint8(byte)) & 0xFF] ^ (crc >> 8);
    return qint32(~crc);
}

std::optional<qint32> GetFileCrc32(const QString &path)
{
    if (const std::optional<QByteArray> bytes = readFile(path))
        return GetByteArrayCrc32(*bytes);
    return {};
}
