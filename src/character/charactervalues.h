#pragma once

#include "itemtypes.h"
#include "config.h"
#include "money.h"

#include <QString>
#include <QStringList>

#include <array>

/// What the user says about a character. A change of any of these is a change to be saved.
struct CharacterValues
{
    QString Name;
    QString Player;
    QString DateCreated;
    QString Portrait;
    QString Race = QStringLiteral("Human");
    QString BodyType = QStringLiteral("Humanoid");
    QString Description;
    QString Notes;
    QString Height;
    QString Weight;
    QString Age;
    QString Appearance;
    QString FlexFile; ///< the sheet to print with
    QStringList AltFlexFiles;
    QString QuickView;
    QString QuickViewPath;
    RuleSwitches Rules;
    bool inPlay = false;
    QString CurrentLoadout;
    std::array<int, 6> ShieldFacingDB{}; ///< one for each hex side
    QString ShieldFacingHexMask = QStringLiteral("------");
    QString OtherPD; ///< also called OtherDB
    QString OtherDR;

    bool operator==(const CharacterValues &) const = default;
};

/// What follows from the traits. Lists by type have no use for their entry 0.
struct CharacterTotals
{
    std::array<int, ItemTypes::Count> Count{};
    std::array<Money, ItemTypes::Count> Cost{}; ///< that of equipment is money
    Money TotalCost;
    Money UnspentPoints;
    Money AgainstDisadLimit;
    Money TotalWeight;
    Money CurrentLoad;
    int EncumbranceLevel = 0;

    QString BaseTH; ///< "1d-1"
    QString BaseSW;
    int BaseTHDice = 0;
    int BaseTHAdds = 0;
    int BaseSwDice = 0;
    int BaseSwAdds = 0;

    int ParryIDKey = 0; ///< the trait to parry with: the user's choice, or the first that can
    QString ParryUsing;
    int ParryScore = 0;
    int BlockIDKey = 0;
    QString BlockUsing;
    int BlockScore = 0;

    /// Head, body, arms, legs, hands, feet.
    std::array<QString, 6> PD; ///< also called DB
    std::array<QString, 6> DR;
};
