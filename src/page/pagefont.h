#pragma once

#include "pagedocument.h"

#include <QFont>
#include <QStringView>

#include <array>

/// The font that pages, and browsers, take where the one asked for isn't installed.
QString substituteFont(const QString &asked);

/// A font as pages measure and draw it: one pixel of it is one twip, so its design metrics hold whatever
/// the device. Without kerning and ligatures, as sheets have always counted their columns.
class PageFont
{
public:
    /// The font for a format. It lives as long as the program.
    static const PageFont &of(const TextFormat &format);

    explicit PageFont(const TextFormat &format);

    /// Arabic and its like need shaping, which other text goes without. Where no italic font has its letters, it stands upright.
    const QFont &fontFor(QStringView text) const;
    double ascent() const { return m_ascent; }
    /// From one base line to the next.
    double lineHeight() const { return m_lineHeight; }
    /// Without line breaks or tabs.
    double width(QStringView text) const;

private:
    double characterWidth(char16_t character) const;

    QFont m_font;
    QFont m_shapingFont;
    QFont m_uprightFont;
    double m_ascent = 0;
    double m_lineHeight = 0;
    mutable std::array<float, 0x250> m_latin;
    mutable QHash<char16_t, float> m_others;
};
