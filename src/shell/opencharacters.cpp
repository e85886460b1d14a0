#include "opencharacters.h"

#include "folders.h"
#include "texts.h"

#include <QFile>

QString nameInLists(const KIVCharacter &character)
{
    QString name = character.Name;
    name.replace(u'\r', u' ').replace(u'\n', u' ');
    return trimBlanks(name).isEmpty() ? u"<no name given>"_qs : name;
}

QList<KIVCharacter *> OpenCharacters::all() const
{
    QList<KIVCharacter *> characters;
    for (const auto &character : m_characters)
        characters.append(character.get());
    return characters;
}

const KIVCharacter *OpenCharacters::withFile(const QString &path, const KIVCharacter *exception) const
{
    for (const auto &other : m_characters) {
        if (other.get() != exception && !other->FileName.isEmpty()
            && (other->FileName == path || isSameFile(other->FileName, path)))
            return other.get();
    }
    return nullptr;
}

void OpenCharacters::setCurrentPosition(int position)
{
    if (position == m_current || position >= count())
        return;
    m_current = position;
    Q_EMIT currentChanged(current());
}

KIVCharacter &OpenCharacters::CharacterAddNew()
{
    m_characters.push_back(std::make_unique<KIVCharacter>(m_services));
    setCurrentPosition(count() - 1);
    return *m_characters.back();
}

void OpenCharacters::closeCurrent()
{
    if (m_current < 0)
        return;
    const std::unique_ptr<KIVCharacter> closing = std::move(m_characters[size_t(m_current)]);
    m_characters.erase(m_characters.begin() + m_current);
    m_current = m_characters.empty() ? -1 : 0;
    Q_EMIT currentChanged(current());
    const QString backup = closing->TempBackupFileName;
    closing->TerminateItems();
    if (!backup.isEmpty())
        QFile::remove(backup);
}

void OpenCharacters::setLibrary(KIVSystem *library)
{
    m_services.library = library;
    for (const auto &character : m_characters)
        character->setLibrary(library);
    Q_EMIT libraryChanged();
}
