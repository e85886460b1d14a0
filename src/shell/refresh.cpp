#include "refresh.h"

#include "calc/settledneeds.h"
#include "opencharacters.h"

#include <algorithm>

bool Refresh::Due::any() const { return everything || page || std::ranges::any_of(lists, std::identity()); }

Refresh::Refresh(OpenCharacters &characters) : m_characters(characters)
{
    connect(&characters, &OpenCharacters::currentChanged, this, &Refresh::hear);
    connect(&characters, &OpenCharacters::libraryChanged, this, &Refresh::everything);
    hear(characters.current());
}

void Refresh::hear(KIVCharacter *character)
{
    if (m_heard)
        m_heard->disconnect(this);
    m_heard = character;
    if (character) {
        connect(character, &KIVCharacter::listChanged, this, &Refresh::mark);
        connect(character, &KIVCharacter::valuesChanged, this, [this] {
            if (m_drawing == 0)
                page();
        });
    }
    everything();
}

void Refresh::mark(int type)
{
    m_due.lists[size_t(type)] = true;
    m_due.page |= m_drawing == 0;
    queue();
}

void Refresh::page()
{
    m_due.page = true;
    queue();
}

void Refresh::everything()
{
    m_due.everything = m_due.page = true;
    queue();
}

void Refresh::queue()
{
    if (m_holds > 0 || m_isQueued)
        return;
    m_isQueued = true;
    QMetaObject::invokeMethod(this, &Refresh::now, Qt::QueuedConnection);
}

void Refresh::now()
{
    m_isQueued = false;
    if (m_holds > 0 || !m_due.any())
        return;
    KIVCharacter *character = m_characters.current();
    if (character) {
        character->CalcPointCosts(); // may change traits that use a total
        if (std::ranges::any_of(m_due.lists, std::identity()))
            settleNeeds(*character);
    }
    const Due due = std::exchange(m_due, {});
    if (character) {
        for (int type = 1; type < ItemTypes::Count; ++type) {
            if (due.list(type))
                character->listShown(type);
        }
    }
    const KIVCharacter::ShowingAll round(character);
    Q_EMIT this->due(due);
}
