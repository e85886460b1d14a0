#include "campaign.h"

#include "config.h"
#include "dates.h"

#include <QDate>
#include <QLocale>

#include <optional>

/// The user's short form, always with the whole year.
static QString shortDateFormat()
{
    QString format = QLocale().dateFormat(QLocale::ShortFormat);
    return format.contains(u"yyyy") ? format : format.replace(u"yy"_qs, u"yyyy"_qs);
}

static std::optional<QDate> readDate(const QString &text)
{
    if (const QDate date = QLocale().toDate(text, shortDateFormat()); date.isValid())
        return date;
    QString usual = text;
    if (!FixDate(usual))
        return {};
    return QDate::fromString(usual, u"MM/dd/yyyy"_qs);
}

clsLogEntry::clsLogEntry()
    : EntryDate(QLocale().toString(QDate::currentDate(), shortDateFormat()))
{
}

QString clsLogEntry::SortDate() const
{
    const std::optional<QDate> date = readDate(EntryDate);
    return date ? date->toString(u"yyyyMMdd"_qs) : EntryDate;
}

QString clsLogEntry::DateMedium() const
{
    const std::optional<QDate> date = readDate(EntryDate);
    return date ? QLocale().toString(*date, u"dd-MMM-yy"_qs) : EntryDate;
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
