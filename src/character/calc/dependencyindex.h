#pragma once

#include "textpieces.h"
#include "traitrecords.h"

#include <QString>
#include <QStringView>

#include <vector>

class KIVCharacter;

/// Knows what may stand in the texts of which traits, so that the links of a trait are found without reading all others.
///
/// The answers hold every trait that is asked for and may hold some more: whoever asks tests each of them.
class DependencyIndex
{
public:
    /// Positions in the character's Items, in no order, perhaps several times.
    using Positions = std::vector<int>;

    /// Learns what has changed. Call it before asking.
    void update(const KIVCharacter &character);

    // Each adds to the positions that were found before.
    /// Traits whose tags or modifiers hold this text.
    void addMentioning(QStringView lowerText, Positions &found) const;
    void addNamed(QStringView lowerName, Positions &found) const;
    void addOfSkillType(QStringView name, Positions &found) const;
    void addAll(Positions &found) const;
    /// Traits whose names or symbols may stand in a text.
    void addNamedIn(QStringView lowerText, Positions &found) const;
    /// What this trait may depend on: the same for all of its texts, and its namesakes.
    void addSources(const clsItem &item, Positions &found) const;
    template<class Test>
    void addAttributes(Test test, Positions &found) const
    {
        for (const int position : m_attributes) {
            if (test(*m_places[position].item))
                found.push_back(position);
        }
    }

    /// The traits themselves, each once, in the order of the character's Items.
    std::vector<clsItem *> items(Positions found) const;

private:
    struct Place
    {
        clsItem *item = nullptr;
        quint64 revision = 0; ///< of its words, those of modifiers included
        SoughtPieces name;
        SoughtPieces symbol; ///< of an attribute
        size_t nameHash = 0;
        size_t skillTypeHash = 0;
        TextPieces texts;
    };

    static void enter(Place &place);
    void addNamedIn(const TextPieces &texts, Positions &found) const;

    TraitRecords<Place> m_places;
    // By position. Each new link looks at all of them, so they stand close together.
    std::vector<SoughtPieces> m_names;
    std::vector<size_t> m_nameHashes;
    Positions m_attributes;
};
