#include "builtinpages.h"

#include "numbers.h"
#include "pagedrawing.h"
#include "reactionpanel.h"
#include "traitblock.h"
#include "weapontables.h"

#include <algorithm>
#include <array>
#include <span>

namespace {

constexpr double middleColumn = 3600, rightColumn = 6300;
constexpr double gap = 180; ///< between lists

/// How the score of an attribute looks.
struct ScoreLook
{
    bool boldCaption = true;
    bool hasPoints = true;
    bool isFixed = false; ///< follows from others: neither a box nor a field
};

class PageOne
{
public:
    explicit PageOne(PageDrawing &page)
        : m_page(page), m_character(page.character), m_line(page.setFontSize(PageDrawing::usualSize)),
          m_captionWidth(2 * page.textWidth(u"DX"_qs, true)), m_left(page.left())
    {
    }

    void draw()
    {
        person();
        attributes();
        movement();
        double y = templatesBlock(m_page).draw(m_page, listsTop(), 1e9) + gap;
        leftLists(y);

        y = attributesTop();
        score(u"Tech Level", u"TL"_qs, rightColumn + 90, rightColumn + m_captionWidth, 720, y);
        y = drawReactions(m_page, y + m_line + 90);
        skillsBlock(m_page).draw(m_page, y + gap, m_page.bottom());
    }

private:
    QRectF lineBox(double left, double width, double top) const { return {left, top, width, m_line}; }

    void value(const QString &caption, double captionLeft, double left, double width, double top, const QString &tag)
    {
        const QRectF box = lineBox(left, width, top);
        m_page.printAtLeft(caption, captionLeft, top);
        m_page.addField(box, PageField::Line, tag);
        m_page.drawValueBox(box);
        m_page.printBetween(m_character.TagItem(tag), left + 90, box.right() - PageDrawing::columnGap, top, PageDrawing::blue);
    }

    void total(const QString &caption, Money points, double top)
    {
        m_page.printAtRight(caption, m_page.right() - 720, top);
        const QString text = regionalText(points.toText());
        const double left = m_page.right() - std::min(m_page.textWidth(text), 660.0);
        m_page.printBetween(text, left, m_page.right() + 1, top);
    }

    /// A character that lacks the attribute has an empty line there.
    void score(QStringView name, const QString &caption, double captionLeft, double left, double width, double top,
               const ScoreLook &look = {})
    {
        const clsItem *item = m_character.findItem(name, ItemTypes::Attribute);
        if (!item)
            return;
        const QRectF box = lineBox(left, width, top);
        if (!look.isFixed) {
            m_page.addField(box, PageField::Row, u"score"_qs, item);
            m_page.drawValueBox(box);
        }
        m_page.paper.FontBold = look.boldCaption;
        m_page.printAtLeft(caption, captionLeft, top);
        m_page.paper.FontBold = false;
        m_page.printCentered(regionalText(item->TagItem(u"score")), box.left(), box.right(), top,
                             look.isFixed ? PageDrawing::black : PageDrawing::blue);
        if (look.hasPoints)
            m_page.printPoints(item->TagItem(u"points"), box.right() + 90, box.right() + 720, top, PageDrawing::black);
    }

    void person()
    {
        double y = m_page.top();
        value(u"Name "_qs, m_left, m_left + 720, 3600, y, u"name"_qs);
        value(u"Player "_qs, m_left + 5040, m_left + 5760, 2880, y, u"player"_qs);
        total(u"Point Total"_qs, m_character.TotalCost, y);

        y += m_line + 90;
        value(u"Height"_qs, m_left, m_left + 720, 1080, y, u"height"_qs);
        value(u"Weight "_qs, m_left + 2520, m_left + 3240, 1080, y, u"weight"_qs);
        score(u"Size Modifier", u"Size Modifier"_qs, m_left + 5040, m_left + 6480, 540, y, {false, false});
        value(u"Age "_qs, m_left + 7200, m_left + 7920, 720, y, u"age"_qs);
        total(u"Unspent Pts"_qs, m_character.UnspentPoints, y);

        y += m_line + 90;
        value(u"Appearance"_qs, m_left, m_left + 1440, 7200, y, u"appearance"_qs);
    }

    void attributes()
    {
        struct Line
        {
            QStringView name;
            QString caption;
        };
        const Line first[] = {{u"ST", u"ST"_qs}, {u"DX", u"DX"_qs}, {u"IQ", u"IQ"_qs}, {u"HT", u"HT"_qs}};
        const Line second[] = {{u"Hit Points", u"HP"_qs},
                               {u"Will", u"Will"_qs},
                               {u"Perception", u"Per"_qs},
                               {u"Fatigue Points", u"FP"_qs}};
        const auto column = [this](std::span<const Line> lines, double captionLeft, double left) {
            double y = attributesTop();
            for (const Line &line : lines) {
                score(line.name, line.caption, captionLeft, left, 720, y);
                y += m_line;
            }
        };
        column(first, m_left, m_left + 720);
        column(second, middleColumn, middleColumn + m_captionWidth);
    }

    double attributesTop() const { return m_page.top() + 1170; }
    double movementTop() const { return attributesTop() + 5 * m_line; }
    double listsTop() const { return movementTop() + 4 * m_line; }

    void movement()
    {
        const double y = movementTop(), left = m_left + 1260;
        score(u"Basic Lift", u"Basic Lift"_qs, m_left, left, 720, y, {false, false, true});
        score(u"Basic Speed", u"Basic Speed"_qs, m_left, left, 720, y + m_line, {false});
        score(u"Basic Move", u"Basic Move"_qs, m_left, left, 720, y + 2 * m_line, {false});

        m_page.printAtCenter(u"DAMAGE"_qs, m_left + 3960, y);
        damage(u"Thr "_qs, u"baseth", y + m_line);
        damage(u"Sw "_qs, u"basesw", y + 2 * m_line);
    }

    void damage(const QString &caption, QStringView tag, double top)
    {
        m_page.printAtRight(caption, m_left + 3960, top);
        m_page.printBetween(m_character.TagItem(tag), m_left + 3960, m_left + 4680, top);
    }

    /// Shares the room below the templates by the number of traits. What a list doesn't need goes to the next.
    void leftLists(double top)
    {
        struct List
        {
            int type;
            TraitBlock (*make)(PageDrawing &page);
        };
        constexpr std::array<List, 4> lists{{{ItemTypes::Advantage, advantagesBlock},
                                             {ItemTypes::Perk, perksBlock},
                                             {ItemTypes::Disadvantage, disadvantagesBlock},
                                             {ItemTypes::Quirk, quirksBlock}}};
        int all = 0;
        for (const List &list : lists)
            all += m_character.Count[size_t(list.type)];
        const double least = std::max(roundHalfEven(all / 10.0), 1.0);
        const auto weight = [&](const List &list) {
            const int count = m_character.Count[size_t(list.type)];
            return count < all / 10.0 || count == 0 ? least : double(count);
        };
        double weights = 0;
        for (const List &list : lists)
            weights += weight(list);

        const double room = m_page.bottom() - top - 3 * gap;
        double limit = top - gap; // planned before anything is drawn
        for (const List &list : lists) {
            limit += gap + weight(list) / weights * room;
            top = list.make(m_page).draw(m_page, top, limit) + gap;
        }
    }

    PageDrawing &m_page;
    KIVCharacter &m_character;
    double m_line;
    double m_captionWidth;
    double m_left;
};

} // namespace

BuiltInPage drawBuiltInPage(KIVCharacter &character, int number)
{
    character.CalcPointCosts();
    PageDrawing page(character);
    switch (number) {
    case 1: PageOne(page).draw(); break;
    case 2:
        spellsBlock(page).draw(page, page.top(), page.bottom());
        equipmentBlock(page).draw(page, page.top(), page.bottom());
        break;
    case 3: drawRangedWeapons(page, drawHandWeapons(page, page.top())); break;
    }
    page.paper.EndDoc();
    return {page.paper.document(), page.fields};
}
