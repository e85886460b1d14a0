#include "dependencyindex.h"

#include "caseless.h"
#include "character.h"

#include <algorithm>

namespace {

/// Changes with the words of the trait and of its modifiers, and when one comes or goes.
quint64 revisionOf(const clsItem &item)
{
    quint64 revision = item.wordsRevision();
    forEachModifier(item, [&](const clsMod &modifier) { revision = revision * 0x9E3779B97F4A7C15u + modifier.wordsRevision(); });
    return revision;
}

/// What lies in a plain number, or reaches into one as "guns (9" does, may be in any text: the numbers that calculations
/// write change without a new revision.
SoughtPieces soughtPieces(QStringView text)
{
    bool isNumber = !text.isEmpty();
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!FreeTags::isNumberSign(text[i]))
            isNumber = false;
        else if ((i > 0 && text[i - 1] == u'(') || (i + 1 < text.size() && text[i + 1] == u')'))
            return SoughtPieces::anywhere();
    }
    return isNumber ? SoughtPieces::anywhere() : SoughtPieces(text);
}

TextPieces piecesOf(const clsItem &item)
{
    qsizetype length = item.lowerFreeTags().size();
    forEachModifier(item, [&](const clsMod &modifier) { length += modifier.TagList().size(); });
    TextPieces pieces(length);
    pieces.add(item.lowerFreeTags());
    forEachModifier(item, [&](const clsMod &modifier) { pieces.add(modifier.TagList().toLower()); });
    return pieces;
}

}

void DependencyIndex::update(const KIVCharacter &character)
{
    m_places.follow(character.Items);
    m_names.resize(size_t(m_places.count()));
    m_nameHashes.resize(size_t(m_places.count()));
    m_attributes.clear();
    for (int i = 0; i < m_places.count(); ++i) {
        Place &place = m_places[i];
        if (place.item->ItemType() == ItemTypes::Attribute)
            m_attributes.push_back(i);
        if (const quint64 revision = revisionOf(*place.item); place.revision != revision) {
            place.revision = revision;
            enter(place);
        }
        m_names[size_t(i)] = place.name;
        m_nameHashes[size_t(i)] = place.nameHash;
    }
}

void DependencyIndex::enter(Place &place)
{
    const clsItem &item = *place.item;
    place.nameHash = qHash(item.lowerName());
    place.name = soughtPieces(item.lowerName());
    place.symbol = soughtPieces(item.TagItem(u"symbol").toLower());
    place.skillTypeHash = Caseless::hash(item.SkillType);
    place.texts = piecesOf(item);
}

std::vector<clsItem *> DependencyIndex::items(Positions found) const
{
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    std::vector<clsItem *> items(found.size());
    std::ranges::transform(found, items.begin(), [this](int position) { return m_places[position].item; });
    return items;
}

void DependencyIndex::addMentioning(QStringView lowerText, Positions &found) const
{
    const SoughtPieces sought = soughtPieces(lowerText);
    for (int i = 0; i < m_places.count(); ++i) {
        if (m_places[i].texts.mayHold(sought))
            found.push_back(i);
    }
}

void DependencyIndex::addNamed(QStringView lowerName, Positions &found) const
{
    const size_t hash = qHash(lowerName);
    for (int i = 0; i < m_places.count(); ++i) {
        if (m_nameHashes[size_t(i)] == hash)
            found.push_back(i);
    }
}

void DependencyIndex::addOfSkillType(QStringView name, Positions &found) const
{
    const size_t hash = Caseless::hash(name);
    for (int i = 0; i < m_places.count(); ++i) {
        if (m_places[i].skillTypeHash == hash)
            found.push_back(i);
    }
}

void DependencyIndex::addAll(Positions &found) const
{
    for (int i = 0; i < m_places.count(); ++i)
        found.push_back(i);
}

void DependencyIndex::addNamedIn(QStringView lowerText, Positions &found) const
{
    TextPieces texts(lowerText.size());
    texts.add(lowerText);
    addNamedIn(texts, found);
}

void DependencyIndex::addNamedIn(const TextPieces &texts, Positions &found) const
{
    for (int i = 0; i < m_places.count(); ++i) {
        if (texts.mayHold(m_names[size_t(i)]))
            found.push_back(i);
    }
    for (const int i : m_attributes) {
        if (texts.mayHold(m_places[i].symbol))
            found.push_back(i);
    }
}

void DependencyIndex::addSources(const clsItem &item, Positions &found) const
{
    addNamedIn(piecesOf(item), found);
    addNamed(item.lowerName(), found);
}
