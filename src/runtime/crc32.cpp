#include "crc32.h"

#include "textfile.h"

#include <QtEndian>

#include <array>

/// tables[0] takes one byte further, tables[n] a byte that n more follow. So eight bytes go in one step.
static constexpr auto tables = [] {
    std::array<std::array<quint32, 256>, 8> all{};
    for (quint32 i = 0; i < 256; ++i) {
        quint32 entry = i;
        for (int bit = 0; bit < 8; ++bit)
            entry = (entry >> 1) ^ (entry & 1 ? 0xEDB88320 : 0);
        all[0][i] = entry;
    }
    for (std::size_t n = 1; n < all.size(); ++n) {
        for (std::size_t i = 0; i < 256; ++i)
            all[n][i] = (all[n - 1][i] >> 8) ^ all[0][all[n - 1][i] & 0xFF];
    }
    return all;
}();

qint32 GetByteArrayCrc32(QByteArrayView bytes)
{
    quint32 crc = 0xFFFFFFFF;
    while (bytes.size() >= 8) {
        const quint32 low = crc ^ qFromLittleEndian<quint32>(bytes.data());
        const quint32 high = qFromLittleEndian<quint32>(bytes.data() + 4);
        crc = 0;
        for (int i = 0; i < 4; ++i) {
            crc ^= tables[7 - i][(low >> (8 * i)) & 0xFF];
            crc ^= tables[3 - i][(high >> (8 * i)) & 0xFF];
        }
        bytes = bytes.sliced(8);
    }
    for (const char byte : bytes)
        crc = tables[0][(crc ^ quint8(byte)) & 0xFF] ^ (crc >> 8);
    return qint32(~crc);
}

std::optional<qint32> GetFileCrc32(const QString &path)
{
    if (const std::optional<QByteArray> bytes = readFile(path))
        return GetByteArrayCrc32(*bytes);
    return {};
}
