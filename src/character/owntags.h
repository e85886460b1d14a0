#pragma once

#include <QStringList>

/// What is done with the tags that say something of this character, and not of the trait as such.
enum OwnTagUse {
    KeptByRefresh = 1, ///< when the trait gets the tags of its library anew
    NotInDataFiles = 2,
    NotInCopies = 4,
    NotInFreeCopies = 8, ///< of a trait that others keep
};

// clang-format off
inline constexpr struct { int uses; const char *names; } ownTagTable[] = {
    {KeptByRefresh, "tl skip gms ndl childprofile bonuslevels familiarities"},
    {KeptByRefresh | NotInDataFiles,
     "count load basedon isparent inactive frozenlevel frozencost pausedlevel shieldarc highlight "
     "tabootext deflevel deffrom deffromid childrencosts childrenweights"}, // results that not every calculation writes again
    {KeptByRefresh | NotInDataFiles | NotInFreeCopies, "owned locked hide keep"},
    {KeptByRefresh | NotInDataFiles | NotInCopies, "pkids"},
    {NotInDataFiles | NotInCopies, "aa"}, // see refreshTrait()
    {NotInCopies, "control_upto control_downto"}, // it is being selected
    {NotInDataFiles,
     "name nameext cat x initmods childkeylist parentkey combokeys "
     "needscheck taboofailed score basescore basepoints points baselevel level multpoints apppoints premodspoints sd pointmult "
     "extralevels levelmult childpoints stepoff step premodscost ocount syslevels bonuslist parrylevel blocklevel chardamage "
     "chardamtype charrangehalfdam charrangemax charreach characc charradius chardr chardb charparry charrof charshots charrcl "
     "chararmordivisor charskillscore charskillused charparryscore charminst chareffectivest parryatbonus parryatmult "
     "baseapppoints defpoints extrapoints syspoints precountcost precountweight dmg charbreak mitigated"},
};
// clang-format on

inline QStringList ownTags(OwnTagUse use)
{
    QStringList names;
    for (const auto &row : ownTagTable) {
        if (row.uses & use)
            names += QString::fromLatin1(row.names).split(u' ');
    }
    return names;
}
