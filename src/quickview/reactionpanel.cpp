#include "reactionpanel.h"

#include "numbers.h"
#include "pagedrawing.h"
#include "richtext.h"

namespace {

QString withSign(const QString &value) { return leadingNumber(value) < 0 ? value : u'+' + value; }

/// Names of traits and bonuses stand among the codes that make parts of a line bold.
QString escapedTag(const clsItem &item, QStringView tag) { return rtfEscaped(item.TagItem(tag)); }

class ReactionPanel
{
public:
    ReactionPanel(PageDrawing &page, double top) : m_page(page), m_top(top), m_y(top) { }

    double draw()
    {
        const double line = m_page.setFontSize(PageDrawing::usualSize);
        m_page.paper.FontBold = true;
        m_page.printCentered(u"Reaction Modifiers"_qs, left, right(), m_top);
        m_page.paper.FontBold = false;
        m_y += 1.5 * line;

        const clsItem *unappealing = attribute(u"Unappealing");
        const clsItem *appealing = attribute(u"Appealing");
        print(u"{{\\b Appearance: }"_qs + appearance(unappealing, appealing) + u'}');
        m_page.paper.FontSize = PageDrawing::detailSize(PageDrawing::usualSize);
        printSources(u"Unappealing"_qs, unappealing);
        printSources(u"Appealing"_qs, appealing);
        m_page.paper.FontSize = PageDrawing::usualSize;
        printScore(u"Status"_qs, attribute(u"Status"));
        printScore(u"Other"_qs, attribute(u"Reaction"));
        m_page.drawPanel(QRectF(QPointF(left, m_top), QPointF(right(), m_y)));
        return m_y;
    }

private:
    static constexpr double left = 6300;
    double right() const { return m_page.right() - 90; }

    const clsItem *attribute(QStringView name) const { return m_page.character.findItem(name, ItemTypes::Attribute); }

    void print(const QString &text)
    {
        const double textLeft = left + 90, width = right() - textLeft;
        const double height = m_page.heightOf(text, width);
        m_page.printWrapped(text, {textLeft, m_y, width, height});
        m_y += height;
    }

    static QString appearance(const clsItem *unappealing, const clsItem *appealing)
    {
        const auto counts = [](const clsItem *item) { return item && !item->BonusListItems.isEmpty(); };
        QString value;
        if (counts(unappealing))
            value = withSign(escapedTag(*unappealing, u"syslevels"));
        if (counts(appealing))
            value += u'/' + withSign(escapedTag(*appealing, u"syslevels"));
        return value;
    }

    void printSources(const QString &name, const clsItem *item)
    {
        if (!item)
            return;
        const QString bonuses = escapedTag(*item, u"bonuslist"), conditions = escapedTag(*item, u"conditionallist");
        QString text;
        if (!bonuses.isEmpty())
            text = u"{\\i %1 Includes: }"_qs.arg(name) + bonuses;
        if (!conditions.isEmpty())
            text += (text.isEmpty() ? u"{\\i %1 Conditional: }"_qs.arg(name) : u". {\\i Conditional: }"_qs) + conditions;
        if (!text.isEmpty())
            print(u'{' + text + u'}');
    }

    void printScore(const QString &caption, const clsItem *item)
    {
        if (!item)
            return;
        QString text = u"{{\\b %1: }"_qs.arg(caption) + withSign(escapedTag(*item, u"score"));
        if (const QString bonuses = escapedTag(*item, u"bonuslist"); !bonuses.isEmpty())
            text += u"; {\\i Includes: }"_qs + bonuses;
        print(text + u'}');
        if (const QString conditions = item->TagItem(u"conditionallist"); !conditions.isEmpty()) {
            m_page.paper.FontSize = PageDrawing::detailSize(PageDrawing::usualSize);
            print(u"Conditional: "_qs + conditions);
            m_page.paper.FontSize = PageDrawing::usualSize;
        }
    }

    PageDrawing &m_page;
    double m_top;
    double m_y;
};

} // namespace

double drawReactions(PageDrawing &page, double top) { return ReactionPanel(page, top).draw(); }
