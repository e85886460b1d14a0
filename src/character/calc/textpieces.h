#pragma once

#include <QStringView>

#include <algorithm>
#include <array>
#include <vector>

/// Pieces of a text that is to be found in others: runs of up to three signs, as numbers.
class SoughtPieces
{
public:
    SoughtPieces() = default;
    explicit SoughtPieces(QStringView text);
    /// Those of a text that may be anywhere.
    static SoughtPieces anywhere();

private:
    friend class TextPieces;

    std::array<quint32, 8> m_pieces{}; ///< those of a short text several times
    bool m_isEmpty = true;
};

/// Which pieces some texts have, so that most texts that don't hold another one are known without reading them. All
/// scripts are alike to it, and it makes no difference where words begin or end.
class TextPieces
{
public:
    TextPieces() = default;
    /// Makes room for texts of this length together.
    explicit TextPieces(qsizetype length);

    void add(QStringView text);
    /// Never false when one of the texts holds it, unless it is empty.
    bool mayHold(const SoughtPieces &sought) const
    {
        // Each text is held against each name: two at once leave few to guess for the processor.
        const auto &pieces = sought.m_pieces;
        if (!(int(has(pieces[0])) & int(has(pieces[1]))))
            return false;
        return !sought.m_isEmpty && std::all_of(pieces.begin() + 2, pieces.end(), [this](quint32 piece) { return has(piece); });
    }

private:
    bool has(quint32 piece) const { return m_bits[(piece & m_mask) / 64] >> piece % 64 & 1; }

    std::vector<quint64> m_bits{1}; ///< several pieces may share one; piece 0 is always there
    quint32 m_mask = 63;
};
