#include "weapontables.h"

#include "numbers.h"
#include "pagedrawing.h"

#include <algorithm>
#include <span>

namespace {

QString inParentheses(const QString &text) { return u" ("_qs + text + u')'; }

QString levelAndParry(const clsItem &item, int mode)
{
    return item.DamageModeTagItem(mode, u"charskillscore") + inParentheses(item.DamageModeTagItem(mode, u"charparryscore"));
}

struct Column
{
    QStringView heading;
    double width; ///< 0: the heading's and a little more
    bool wraps;
    QStringView tag; ///< or
    QString (*text)(const clsItem &item, int mode) = nullptr;
};

struct WeaponTable
{
    QString title;
    QString truncated;
    QStringView modeTag; ///< what a mode must have to be listed
    std::span<const Column> columns; ///< after the weapon's name
};

// The name takes what the others leave.
constexpr Column handColumns[] = {
    {u"Damage", 1080, true, {}, attackDamage},
    {u"Reach", 0, false, u"charreach"},
    {u"Level (Parry)", 0, false, {}, levelAndParry},
    {u"ST", 0, false, u"charminst"},
    {u"Notes", 720, true, u"notes"},
};

constexpr Column rangedColumns[] = {
    {u"Damage", 1800, true, {}, attackDamage},
    {u"Acc", 0, false, u"characc"},
    {u"Range", 1440, true, {}, attackRange},
    {u"RoF", 0, false, u"charrof"},
    {u"Shots", 900, false, u"charshots"},
    {u"Level", 540, false, u"charskillscore"},
    {u"ST", 540, false, u"charminst"},
    {u"Bulk", 0, false, u"bulk"},
    {u"Rcl", 0, false, u"charrcl"},
    {u"LC", 0, false, u"lc"},
    {u"Notes", 720, true, u"notes"},
};

class TableDrawing
{
public:
    TableDrawing(PageDrawing &page, const WeaponTable &table, double top, double bottom)
        : m_page(page), m_table(table), m_line(lineHeight()), m_y(top), m_bottom(bottom)
    {
        constexpr double gap = PageDrawing::columnGap;
        double right = page.right();
        for (qsizetype i = qsizetype(table.columns.size()) - 1; i >= 0; --i) {
            const Column &column = table.columns[size_t(i)];
            const double width = column.width > 0 ? column.width : page.textWidth(column.heading.toString()) + 90;
            m_cells.prepend({right - width, m_cells.isEmpty() ? width : width - gap});
            right -= width;
        }
        m_cells.prepend({page.left(), right - page.left() - gap});
    }

    double draw()
    {
        m_page.paper.FontBold = true;
        m_page.printCentered(m_table.title, m_page.left(), m_page.right(), m_y);
        m_page.paper.FontBold = false;
        m_y += m_line;
        m_page.paper.FontUnderline = true;
        m_page.printAtLeft(u"Weapon"_qs, m_cells[0].left, m_y);
        for (size_t i = 0; i < m_table.columns.size(); ++i)
            m_page.printAtLeft(m_table.columns[i].heading.toString(), m_cells[qsizetype(i) + 1].left, m_y);
        m_page.paper.FontUnderline = false;
        m_y += m_line;
        if (!rows())
            noteTruncation();
        return m_y;
    }

private:
    struct Cell
    {
        double left, width;
    };

    double lineHeight()
    {
        m_page.paper.FontSize = PageDrawing::usualSize;
        return m_page.paper.TextHeight(u"DX"_qs);
    }

    /// False where the room ends. The modes of one trait stay together, even below that.
    bool rows()
    {
        for (const clsItem &item : m_page.character.Items) {
            if (m_y + m_line > m_bottom)
                return false;
            const int count = item.DamageModeTagItemCount(m_table.modeTag);
            const bool mayHide = item.ItemType() == ItemTypes::Equipment || item.ItemType() == ItemTypes::Attribute;
            if (count == 0 || (mayHide && !item.TagItem(u"hide").isEmpty()))
                continue;
            for (int mode = item.DamageModeTagItemAt(m_table.modeTag); mode > 0;
                 mode = item.DamageModeTagItemAt(m_table.modeTag, mode + 1)) {
                const QString name = item.FullNameTL();
                row(item, mode, count == 1 ? name : name + u": "_qs + item.DamageModeName(mode));
            }
        }
        return true;
    }

    void row(const clsItem &item, int mode, const QString &name)
    {
        QStringList texts{name};
        double height = m_page.heightOf(name, m_cells[0].width);
        for (size_t i = 0; i < m_table.columns.size(); ++i) {
            const Column &column = m_table.columns[i];
            texts += regionalText(column.text ? column.text(item, mode) : item.DamageModeTagItem(mode, column.tag));
            if (column.wraps)
                height = std::max(height, m_page.heightOf(texts.last(), m_cells[qsizetype(i) + 1].width));
        }
        if (m_isShaded)
            m_page.shade({m_page.left(), m_y, m_page.right() - m_page.left(), height});
        m_isShaded = !m_isShaded;
        for (qsizetype i = 0; i < texts.size(); ++i) {
            if (i == 0 || m_table.columns[size_t(i) - 1].wraps)
                m_page.printWrapped(texts[i], {m_cells[i].left, m_y, m_cells[i].width, height});
            else
                m_page.printBetween(texts[i], m_cells[i].left, m_cells[i].left + m_cells[i].width, m_y);
        }
        m_y += height;
    }

    void noteTruncation()
    {
        m_page.paper.FontSize = 8;
        m_page.paper.FontItalic = true;
        m_page.printAtLeft(m_table.truncated, m_page.left(), m_y);
        m_y += m_page.paper.TextHeight(m_table.truncated);
        m_page.paper.FontItalic = false;
        m_page.paper.FontSize = PageDrawing::usualSize;
    }

    PageDrawing &m_page;
    const WeaponTable &m_table;
    double m_line;
    double m_y;
    double m_bottom;
    QList<Cell> m_cells;
    bool m_isShaded = true;
};

} // namespace

QString attackDamage(const clsItem &item, int mode)
{
    const auto value = [&](QStringView tag) { return item.DamageModeTagItem(mode, tag); };
    QString text = value(u"chardamage");
    if (const QString divisor = value(u"chararmordivisor"); !divisor.isEmpty())
        text += inParentheses(divisor == u"!" ? QString(QChar(0x221E)) : divisor); // ignores armour
    text += u' ' + value(u"chardamtype");
    if (const QString radius = value(u"charradius"); !radius.isEmpty())
        text += inParentheses(radius);
    return text;
}

QString attackRange(const clsItem &item, int mode)
{
    const QString half = item.DamageModeTagItem(mode, u"charrangehalfdam");
    return (half.isEmpty() ? QString() : half + u" / "_qs) + item.DamageModeTagItem(mode, u"charrangemax");
}

double drawHandWeapons(PageDrawing &page, double top)
{
    constexpr double end = 10080; // what remains is for the ranged weapons
    const WeaponTable table{u"Hand Weapons"_qs, u"(Hand Weapon Modes listing truncated for space.)"_qs, u"charreach",
                            handColumns};
    return TableDrawing(page, table, top, end).draw() + page.paper.TextHeight(u"DX"_qs);
}

double drawRangedWeapons(PageDrawing &page, double top)
{
    const WeaponTable table{u"Ranged Weapons"_qs, u"(Ranged Weapon Modes listing truncated for space.)"_qs, u"charrangemax",
                            rangedColumns};
    if (top + page.paper.TextHeight(u"DX"_qs) > page.bottom())
        return top;
    return TableDrawing(page, table, top, page.bottom()).draw();
}
