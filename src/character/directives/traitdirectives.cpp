#include "traitdirectives.h"

#include "character.h"
#include "textdirectives.h"

TraitDirectives::TraitDirectives(KIVCharacter &character) : m_character(character), m_lastKeyBefore(character.LastKey) { }

bool TraitDirectives::HandleSpecialDirectives(QString &tags, const QStringList &protectedWords)
{
    m_character.answersGiven.clear();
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
