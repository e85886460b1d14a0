#include "traitdirectives.h"

#include "character.h"
#include "textdirectives.h"

#include <algorithm>

TraitDirectives::TraitDirectives(KIVCharacter &character) : m_character(character), m_lastKeyBefore(character.LastKey) { }

bool TraitDirectives::HandleSpecialDirectives(QString &tags, const QStringList &protectedWords)
{
    TextDirectives directives(m_character, protectedWords);
    directives.runInputs(tags);
    return !directives.isCancelled();
}

bool TraitDirectives::HandleDirectives(QString &tags, const QStringList &protectedWords)
{
    TextDirectives directives(m_character, protectedWords);
    directives.run(tags);
    return !directives.isCancelled();
}

clsItem *TraitDirectives::itemMeant(QStringView reference) const
{
    clsItem *first = m_character.itemMeant(reference);
    if (!first || first->IDKey() > m_lastKeyBefore)
        return first;
    const QList<clsItem *> twins = m_character.itemsNamed(first->FullName(), first->ItemType());
    const auto brought = std::ranges::find_if(twins, [this](const clsItem *twin) { return twin->IDKey() > m_lastKeyBefore; });
    return brought != twins.end() ? *brought : first;
}
