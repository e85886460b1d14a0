#include "pointsbar.h"

#include "answerdialog.h"
#include "character.h"
#include "numbers.h"
#include "pictures.h"

#include <QLabel>

namespace {

struct PointsItem
{
    QStringView name;
    QStringView label;
    int list; ///< 0 for the total
};

constexpr PointsItem items[] = {
    {u"STATS", u"Attributes", ItemTypes::Attribute}, {u"ADS", u"Advantages", ItemTypes::Advantage},
    {u"PERKS", u"Perks", ItemTypes::Perk},           {u"DISADS", u"Disadvantages", ItemTypes::Disadvantage},
    {u"QUIRKS", u"Quirks", ItemTypes::Quirk},        {u"SKILLS", u"Skills", ItemTypes::Skill},
    {u"SPELLS", u"Spells", ItemTypes::Spell},        {u"TOTAL", u"Total", 0},
    {u"COST", u"$", ItemTypes::Equipment},
};

QString amount(Money money) { return regionalText(money.toDouble()); }

/// Many type a limit without its minus.
Money limitOf(Money typed) { return std::min(typed, -typed); }

/// The limit that an amount has passed, in words; empty while it keeps within.
QString passedLimit(const KIVCharacter &character, const PointsItem &item)
{
    const clsCampaignInfo &campaign = character.Campaign;
    const auto limit = [](Money most) { return u"limit: "_qs + amount(most); };
    switch (item.list) {
    case 0: {
        const Money all = campaign.BasePoints + campaign.TotalPoints;
        return character.TotalCost > all ? limit(all) : QString();
    }
    case ItemTypes::Disadvantage: {
        const Money most = limitOf(campaign.DisadLimit);
        return character.AgainstDisadLimit < most ? limit(most) : QString();
    }
    case ItemTypes::Quirk: {
        const Money most = limitOf(campaign.QuirkLimit);
        return character.Cost[ItemTypes::Quirk] < most ? limit(most) : QString();
    }
    case ItemTypes::Equipment: {
        const clsItem *funds = character.findItem(u"Remaining Funds", ItemTypes::Attribute);
        const QString left = funds ? funds->TagItem(u"score") : QString();
        return leadingNumber(left) < 0 ? u"remaining funds: "_qs + regionalText(left) : QString();
    }
    default: return {};
    }
}

} // namespace

PointsBar::PointsBar(QWidget *parent)
    : QStatusBar(parent), m_busy(named(u"WORKBUG"_qs, new QLabel)), m_text(named(u"TEXTPANEL"_qs, new QLabel))
{
    addWidget(m_busy);
    for (const PointsItem &item : items) {
        auto *label = named(item.name.toString(), new QLabel);
        label->setTextFormat(Qt::PlainText);
        m_points += label;
        addWidget(label);
    }
    m_text->setTextFormat(Qt::PlainText);
    addWidget(m_text, 1);
    showBusyPicture(0);
    showPoints(nullptr);
}

void PointsBar::showPoints(const KIVCharacter *character)
{
    m_notice = character ? QString() : u"Create a character with File, New, or open one."_qs;
    m_text->setText(m_notice);
    QStringList all;
    for (int i = 0; i < m_points.size(); ++i) {
        QLabel *label = m_points[i];
        label->setVisible(character);
        if (!character)
            continue;
        const PointsItem &item = items[i];
        QString text = u" %1: %2"_qs.arg(item.label, amount(item.list ? character->Cost[item.list] : character->TotalCost));
        if (item.list == ItemTypes::Disadvantage)
            text += u" (%1)"_qs.arg(amount(character->AgainstDisadLimit));
        label->setText(text);
        const QString limit = passedLimit(*character, item);
        showAsWrong(*label, !limit.isEmpty());
        all += text.trimmed() + (limit.isEmpty() ? limit : u", "_qs + limit);
    }
    setToolTip(all.join(u'\n')); // very large letters may leave no room for the last ones
    fitPoints();
}

/// With smaller letters where there is little room.
void PointsBar::fitPoints()
{
    constexpr int between = 8;
    QFont small = font();
    const double smallest = small.pointSizeF() * 2 / 3;
    const auto needed = [&] {
        int sum = m_busy->sizeHint().width() + 2 * between;
        for (const QLabel *label : std::as_const(m_points))
            sum += QFontMetrics(small).horizontalAdvance(label->text()) + between;
        return sum;
    };
    while (needed() > width() && small.pointSizeF() > smallest)
        small.setPointSizeF(small.pointSizeF() - 0.5);
    for (QLabel *label : std::as_const(m_points))
        label->setFont(small);
}

void PointsBar::resizeEvent(QResizeEvent *event)
{
    QStatusBar::resizeEvent(event);
    fitPoints();
}

void PointsBar::showText(const QString &text)
{
    m_text->setText(text.isEmpty() ? m_notice : text);
    m_text->repaint();
}

void PointsBar::showBusyPicture(int frame)
{
    const QString name = frame == 0 ? u"idle"_qs : u"busy_%1"_qs.arg(frame);
    m_busy->setPixmap(picture(name).pixmap(QSize(16, 16), devicePixelRatioF()));
}
