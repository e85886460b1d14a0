#include "traitblock.h"

#include "charactercells.h"
#include "config.h"
#include "numbers.h"
#include "tagtext.h"

namespace {

/// Goes down a list at one font size, and draws it or only looks whether it fits.
class BlockPass
{
public:
    BlockPass(const TraitBlock &block, PageDrawing &page, int fontSize, double top, double bottom, bool draws)
        : m_block(block), m_page(page), m_fontSize(fontSize), m_line(page.setFontSize(fontSize)), m_y(top), m_bottom(bottom),
          m_draws(draws)
    {
    }

    /// False where the room ends before the list does.
    bool run()
    {
        if (!m_block.mayStandAlone && !fits(m_line))
            return false;
        title();
        for (const BlockSection &section : m_block.sections) {
            m_isShaded = m_block.isShaded && m_page.config.QuickViewShadeAltLines;
            if (!heading(section))
                return false;
            for (const BlockRow &each : section.rows) {
                if (!row(each))
                    return false;
                m_isShaded = !m_isShaded && m_block.isShaded && m_page.config.QuickViewShadeAltLines;
            }
        }
        return true;
    }

    double end() const { return m_y; }

private:
    bool fits(double height) const { return m_y + height <= m_bottom; }
    double textLeft() const { return m_block.textLeft(); }
    double textWidth() const { return m_block.textWidth - PageDrawing::columnGap; }

    void title()
    {
        const double top = m_y;
        const double headingsTop = top + m_block.headingsTop * m_line;
        m_y = m_block.headings.empty() ? top + 1.5 * m_line : headingsTop + m_line;
        if (!m_draws)
            return;
        m_page.printAtLeft(m_block.title.toUpper(), textLeft(), top);
        const QRectF button(QPointF(m_block.left, top), QPointF(m_block.right, top + 1.5 * m_line));
        m_page.addField(button, PageField::AddButton, m_block.word).caption = m_block.title;
        for (const TraitBlock::Heading &column : m_block.headings)
            m_page.printAtLeft(column.text, column.left, headingsTop);
        if (!m_block.tallHeading.isEmpty()) {
            m_page.printWrapped(m_block.tallHeading, {m_block.tallHeadingLeft, headingsTop - m_line, 900, 3 * m_line});
        }
    }

    bool heading(const BlockSection &section)
    {
        if (section.heading.isEmpty())
            return true;
        if (!fits(m_block.linesForHeading * m_line))
            return false;
        if (m_draws) {
            m_page.drawRule(textLeft(), m_block.right, m_y);
            m_page.printAtLeft(section.heading, textLeft(), m_y);
        }
        m_y += m_line;
        return true;
    }

    /// What doesn't fit as a whole isn't drawn; a row stays when only its small print has no room.
    bool row(const BlockRow &row)
    {
        const double height = m_page.heightOf(row.text, textWidth());
        if (!fits(height))
            return false;
        if (m_draws)
            drawRow(row, height);
        m_y += height;
        if (row.details.isEmpty())
            return true;
        m_page.paper.FontSize = PageDrawing::detailSize(m_fontSize);
        const bool isWhole = std::ranges::all_of(row.details, [this](const QString &text) { return detail(text); });
        m_page.paper.FontSize = m_fontSize;
        return isWhole;
    }

    void drawRow(const BlockRow &row, double height)
    {
        const QRectF box(QPointF(m_block.left, m_y), QPointF(m_block.right, m_y + height));
        m_page.addField(box, PageField::Row, m_block.rowTag, row.item);
        shade(height);
        m_page.drawFlag(*row.item, m_block.left, m_y, m_line);
        m_page.printWrapped(row.text, {textLeft(), m_y, textWidth(), height}, PageDrawing::blue);
        for (size_t i = 0; i < row.values.size(); ++i) {
            const double right = i + 1 < row.values.size() ? row.values[i + 1].left
                : m_block.hasPoints                        ? m_block.pointsLeft()
                                                           : m_block.right;
            m_page.printBetween(regionalText(row.values[i].text), row.values[i].left, right - PageDrawing::columnGap, m_y,
                                PageDrawing::blue);
        }
        if (m_block.hasPoints)
            m_page.printPoints(row.points, m_block.pointsLeft(), m_block.right, m_y, PageDrawing::blue);
    }

    bool detail(const QString &text)
    {
        const double height = m_page.heightOf(text, m_block.detailWidth);
        if (!fits(height))
            return false;
        if (m_draws) {
            shade(height);
            m_page.printWrapped(text, {textLeft(), m_y, m_block.detailWidth, height});
        }
        m_y += height;
        return true;
    }

    void shade(double height)
    {
        if (m_isShaded)
            m_page.shade(QRectF(QPointF(textLeft(), m_y), QPointF(m_block.right, m_y + height)));
    }

    const TraitBlock &m_block;
    PageDrawing &m_page;
    int m_fontSize;
    double m_line;
    double m_y;
    double m_bottom;
    bool m_draws;
    bool m_isShaded = false;
};

/// In the gap below the list, so that it takes no room from the rows.
void noteTruncation(PageDrawing &page, const TraitBlock &block, double top)
{
    page.paper.FontSize = 6;
    page.paper.FontItalic = true;
    page.printAtLeft(u"(%1 listing truncated for space.)"_qs.arg(block.title), block.textLeft(), top);
    page.paper.FontItalic = false;
}

} // namespace

double TraitBlock::draw(PageDrawing &page, double top, double bottom) const
{
    int size = PageDrawing::usualSize;
    while (size > PageDrawing::smallestSize && !BlockPass(*this, page, size, top, bottom, false).run())
        --size;
    BlockPass drawing(*this, page, size, top, bottom, true);
    const bool isEmpty = std::ranges::all_of(sections, [](const BlockSection &section) { return section.rows.empty(); });
    if (!drawing.run() && !isEmpty)
        noteTruncation(page, *this, drawing.end());
    page.setFontSize(PageDrawing::usualSize);
    return drawing.end();
}

namespace {

using enum ItemTypes::Type;

constexpr double leftColumnEnd = 5940;
constexpr double rightColumn = 6300;

bool isShown(const clsItem &item) { return item.TagItem(u"hide").isEmpty(); }

QStringList detailsOf(const clsItem &item)
{
    QStringList details;
    const auto add = [&](QStringView tag, const QString &prefix) {
        if (const QString list = item.TagItem(tag); !list.isEmpty())
            details += prefix + list;
    };
    add(u"bonuslist", u"Includes: "_qs);
    add(u"conditionallist", u"Conditional: "_qs);
    return details;
}

/// Those after the first have a heading, and are left out when nothing stands below it.
std::vector<BlockSection> sectionsOf(const BlockSection &first, std::initializer_list<BlockSection> others)
{
    std::vector<BlockSection> sections{first};
    std::ranges::copy_if(others, std::back_inserter(sections), [](const BlockSection &section) { return !section.rows.empty(); });
    return sections;
}

TraitBlock leftBlock(PageDrawing &page, const QString &title, const QString &word, const QString &rowTag)
{
    TraitBlock block{.title = title, .word = word, .rowTag = rowTag, .left = page.left(), .right = leftColumnEnd};
    block.textWidth = block.detailWidth = block.pointsLeft() - block.textLeft();
    return block;
}

template<class MakeRow>
std::vector<BlockRow> rowsOf(PageDrawing &page, int type, MakeRow makeRow)
{
    std::vector<BlockRow> rows;
    for (clsItem &item : page.character.ItemsByType[size_t(type)]) {
        if (isShown(item))
            rows.push_back(makeRow(item));
    }
    return rows;
}

TraitBlock namesBlock(PageDrawing &page, const QString &title, const QString &word, const QString &rowTag, int type)
{
    TraitBlock block = leftBlock(page, title, word, rowTag);
    block.mayStandAlone = false;
    block.sections = {
        {{}, rowsOf(page, type, [](clsItem &item) { return BlockRow{&item, item.FullName(), {}, item.Points.toText()}; })}};
    return block;
}

} // namespace

QString nameWithLevel(KIVCharacter &character, clsItem &item)
{
    return item.FullName() + levelAfterName(character, item) + item.ExpandedModCaptions();
}

TraitBlock advantagesBlock(PageDrawing &page)
{
    TraitBlock block = leftBlock(page, u"Advantages"_qs, u"ads"_qs, u"*ad"_qs);
    block.linesForHeading = 2;
    BlockSection others, languages{u"Languages"_qs, {}}, cultures{u"Cultural Familiarities"_qs, {}};
    for (clsItem &item : page.character.ItemsByType[Advantage]) {
        if (!isShown(item))
            continue;
        const QString categories = item.TagItem(u"cat");
        BlockSection &section = IsInList(u"language", categories) ? languages
            : IsInList(u"cultural familiarity", categories)       ? cultures
                                                                  : others;
        section.rows.push_back({&item, nameWithLevel(page.character, item), {}, item.Points.toText(), detailsOf(item)});
    }
    block.sections = sectionsOf(others, {languages, cultures});
    return block;
}

TraitBlock disadvantagesBlock(PageDrawing &page)
{
    TraitBlock block = leftBlock(page, u"Disadvantages"_qs, u"disads"_qs, u"*disad"_qs);
    block.mayStandAlone = false;
    block.sections = {{{}, rowsOf(page, Disadvantage, [&](clsItem &item) {
                           return BlockRow{&item, nameWithLevel(page.character, item), {}, item.Points.toText(), detailsOf(item)};
                       })}};
    return block;
}

TraitBlock perksBlock(PageDrawing &page) { return namesBlock(page, u"Perks"_qs, u"perks"_qs, u"*perk"_qs, Perk); }

TraitBlock quirksBlock(PageDrawing &page) { return namesBlock(page, u"Quirks"_qs, u"quirks"_qs, u"*quirk"_qs, Quirk); }

TraitBlock templatesBlock(PageDrawing &page)
{
    TraitBlock block = leftBlock(page, u"Templates"_qs, u"templates"_qs, u"*template"_qs);
    block.isShaded = false;
    block.sections = {{{}, rowsOf(page, Template, [](clsItem &item) {
                           return BlockRow{&item, item.FullName() + item.ExpandedModCaptions(), {}, item.TagItem(u"points")};
                       })}};
    return block;
}

TraitBlock skillsBlock(PageDrawing &page)
{
    TraitBlock block{
        .title = u"Skills"_qs, .word = u"skills"_qs, .rowTag = u"*skill"_qs, .left = rightColumn, .right = page.right()};
    const double levelLeft = block.textLeft() + 2880 - TraitBlock::indent;
    const double relativeLeft = levelLeft + 900;
    block.textWidth = levelLeft - block.textLeft();
    block.detailWidth = block.pointsLeft() - block.textLeft();
    block.headings = {{block.textLeft(), u"Name"_qs}, {levelLeft, u"Level"_qs}};
    block.headingsTop = 2.5;
    block.tallHeading = u"Relative Level"_qs;
    block.tallHeadingLeft = relativeLeft;

    BlockSection skills, combinations{u"Combinations"_qs, {}}, techniques{u"Techniques"_qs, {}};
    for (clsItem &item : page.character.ItemsByType[Skill]) {
        if (!isShown(item))
            continue;
        const double kind = leadingNumber(item.TagItem(u"sd"));
        BlockRow row{&item, item.FullNameTL(), {}, item.Points.toText(), detailsOf(item)};
        const QString level = kind > 0 && kind != 1 ? item.TagItem(u"combolevel") : QString::number(item.Level);
        row.values = {{levelLeft, level}};
        if (kind <= 0)
            row.values.push_back({relativeLeft, item.TagItem(u"stepoff") + item.TagItem(u"step")});
        (kind == 2 ? combinations : kind > 0 ? techniques : skills).rows.push_back(row);
    }
    block.sections = sectionsOf(skills, {combinations, techniques});
    return block;
}

TraitBlock spellsBlock(PageDrawing &page)
{
    TraitBlock block = leftBlock(page, u"Spells"_qs, u"spells"_qs, u"*spell"_qs);
    const double levelLeft = block.textLeft() + 3600;
    block.textWidth = 3600;
    block.headings = {{block.textLeft(), u"Name"_qs}, {levelLeft, u"Level"_qs}};
    block.sections = {
        {{}, rowsOf(page, Spell, [&](clsItem &item) {
             return BlockRow{&item, item.FullNameTL(), {{levelLeft, QString::number(item.Level)}}, item.Points.toText()};
         })}};
    return block;
}

TraitBlock equipmentBlock(PageDrawing &page)
{
    TraitBlock block{.title = u"Equipment"_qs,
                     .word = u"equipment"_qs,
                     .rowTag = u"*equipment"_qs,
                     .left = rightColumn,
                     .right = page.right(),
                     .hasPoints = false};
    const double countLeft = block.right - 2160, costLeft = block.right - 1440, weightLeft = block.right - 720;
    block.textWidth = countLeft - block.textLeft();
    block.headings = {{block.textLeft(), u"Item"_qs}, {countLeft, u"Qty"_qs}, {costLeft, u"Cost"_qs}, {weightLeft, u"Weight"_qs}};
    block.sections = {{{}, rowsOf(page, Equipment, [&](clsItem &item) {
                           return BlockRow{&item,
                                           item.FullNameTL() + item.ExpandedModCaptions(),
                                           {{countLeft, item.TagItem(u"count")},
                                            {costLeft, item.TagItem(u"cost")},
                                            {weightLeft, item.TagItem(u"weight")}},
                                           {}};
                       })}};
    return block;
}
