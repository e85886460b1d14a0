#pragma once

#include "money.h"

#include <QList>
#include <QString>

struct Config;

/// One dated entry of the campaign log. It may award points.
struct clsLogEntry
{
    /// An entry of today.
    clsLogEntry();

    QString EntryDate; ///< as it was typed
    QString CampaignDate;
    Money CharPoints;
    QString Caption;
    QString Notes;     ///< rich text
    int Flag = 0;      ///< 8: to be selected when the log window shows it; never saved

    /// "20240131" for sorting; a text that is no date comes back unchanged, from both.
    QString SortDate() const;
    QString DateMedium() const;

    /// Whether both say the same; the mark doesn't count.
    bool operator==(const clsLogEntry &other) const;
};

/// The campaign that a character belongs to: point budget, limits, and the log of what was earned in play.
class clsCampaignInfo
{
public:
    clsCampaignInfo() = default;
    /// Starts from the user's options.
    explicit clsCampaignInfo(const Config &config) { Clear(config); }

    /// All but the name back to the user's options.
    void Clear(const Config &config);
    /// Sums the log. Run it after changing the log.
    void Calculate();

    QList<clsLogEntry> Log;
    QString Name;
    Money BasePoints = Money::fromWhole(150);
    Money DisadLimit = Money::fromWhole(-75);
    Money QuirkLimit = Money::fromWhole(-5);
    int BaseTL = 3;
    Money TotalPoints; ///< OtherPoints and the logged ones, as last calculated or read

    Money LoggedPoints() const { return m_loggedPoints; }
    Money OtherPoints() const { return m_otherPoints; }
    /// Calculates.
    void setOtherPoints(Money points);

    bool operator==(const clsCampaignInfo &) const = default;

private:
    Money m_loggedPoints;
    Money m_otherPoints;
};
