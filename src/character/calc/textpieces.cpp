#include "textpieces.h"

#include <bit>
#include <utility>

static constexpr qsizetype longestPiece = 3;

static quint32 numberOf(char16_t first, char16_t second = 0, char16_t third = 0)
{
    return quint32((first | quint64(second) << 16 | quint64(third) << 32) * 0x9E3779B97F4A7C15u >> 32);
}

static quint32 numberOf(QStringView piece)
{
    const auto at = [piece](qsizetype i) { return i < piece.size() ? piece[i].unicode() : char16_t(0); };
    return numberOf(at(0), at(1), at(2));
}

SoughtPieces::SoughtPieces(QStringView text) : m_isEmpty(text.isEmpty())
{
    if (m_isEmpty)
        return;
    const qsizetype length = std::min(text.size(), longestPiece);
    const qsizetype last = text.size() - length;
    for (size_t i = 0; i < m_pieces.size(); ++i) // spread over the text
        m_pieces[i] = numberOf(text.sliced(last * qsizetype(i) / qsizetype(m_pieces.size() - 1), length));
    std::swap(m_pieces[1], m_pieces.back()); // names are most often alike at one end
}

SoughtPieces SoughtPieces::anywhere()
{
    SoughtPieces pieces; // all of them 0
    pieces.m_isEmpty = false;
    return pieces;
}

TextPieces::TextPieces(qsizetype length)
{
    constexpr size_t bitsForSign = 4; // leaves most of them unset
    constexpr size_t most = size_t(1) << 31;
    const size_t bits = std::bit_ceil(std::clamp(size_t(length) * bitsForSign, size_t(64), most));
    m_bits.resize(bits / 64);
    m_mask = quint32(bits - 1);
}

void TextPieces::add(QStringView text)
{
    const auto mark = [this](quint32 piece) { m_bits[(piece & m_mask) / 64] |= quint64(1) << piece % 64; };
    char16_t before = 0;
    char16_t beforeThat = 0;
    for (const QChar c : text) {
        const char16_t unit = c.unicode();
        mark(numberOf(unit));
        mark(numberOf(before, unit));
        mark(numberOf(beforeThat, before, unit));
        beforeThat = std::exchange(before, unit);
    }
}
