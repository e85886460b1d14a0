#include "campaign.h"

#include "config.h"
#include "dates.h"

#include <QLocale>

#include <tuple>

/// The user's short form, always with the whole year.
static QString shortDateFormat()
{
    QString format = QLocale().dateFormat(QLocale::ShortFormat);
    return format.contains(u"yyyy") ? format : format.replace(u"yy"_qs, u"yyyy"_qs);
}

clsLogEntry::clsLogEntry() : EntryDate(QLocale().toString(QDate::currentDate(), shortDateFormat())) { }

bool clsLogEntry::operator==(const clsLogEntry &other) const
{
    const auto texts = [](const clsLogEntry &e) {
        return std::tie(e.EntryDate, e.CampaignDate, e.CharPoints, e.Caption, e.Notes);
    };
    return texts(*this) == texts(other);
}

QString clsLogEntry::SortDate() const
{
    const QDate date = typedDate(EntryDate);
    return date.isValid() ? date.toString(u"yyyyMMdd"_qs) : EntryDate;
}

QString clsLogEntry::DateMedium() const
{
    const QDate date = typedDate(EntryDate);
    return date.isValid() ? QLocale().toString(date, u"dd-MMM-yy"_qs) : EntryDate;
}

void clsCampaignInfo::Clear(const Config &config)
{
    const QString name = Name;
    *this = clsCampaignInfo();
    Name = name;
    BasePoints = Money::fromWhole(config.BasePoints);
    DisadLimit = Money::fromWhole(config.DisadLimit);
    QuirkLimit = Money::fromWhole(config.QuirkLimit);
    BaseTL = config.DefaultTL;
}

void clsCampaignInfo::Calculate()
{
    m_loggedPoints = {};
    for (const clsLogEntry &entry : Log)
        m_loggedPoints += entry.CharPoints;
    TotalPoints = m_otherPoints + m_loggedPoints;
}

void clsCampaignInfo::setOtherPoints(Money points)
{
    m_otherPoints = points;
    Calculate();
}
