#pragma once

#include "itemtypes.h"
#include "money.h"
#include "traitrecords.h"

#include <array>

class KIVCharacter;

/// What all traits of a character add up to. Tags are read again only for traits that have changed.
class TraitTotals
{
public:
    enum Defence { Parry, Block };

    struct Sums
    {
        std::array<int, ItemTypes::Count> Count{};
        std::array<Money, ItemTypes::Count> Cost{};
        Money TotalWeight;
        Money CurrentLoad;
        Money AgainstDisadLimit;
        std::array<int, 2> defendingSkills{}; ///< by Defence: key of the first skill that can, 0 for none
        std::array<int, 2> defenders{};       ///< the same for any trait, children too

        bool operator==(const Sums &) const = default;
    };
    Sums sum(const KIVCharacter &character);

private:
    struct Record
    {
        clsItem *item = nullptr;
        quint64 textsRevision = ~quint64(0);
        bool isOwned = false;
        std::array<bool, 2> defends{}; ///< by Defence
        Money cost; ///< of equipment, as is the weight
        Money weight;
        bool isCarried = false; ///< in the current load-out
        QString disadLimitTest; ///< tag "ndl": not 0 takes the trait out of the limit
    };
    void read(Record &record) const;

    TraitRecords<Record> m_records;
    QString m_loadout; ///< that the records were read with
};
