#pragma once

#include "traitrecords.h"

#include <QString>
#include <QStringView>

#include <unordered_map>
#include <vector>

class KIVCharacter;

/// Knows which traits hold which words, so that the links of a new trait are found without reading all others.
///
/// The answers hold every trait that is asked for and may hold some more: whoever asks tests each of them.
class DependencyIndex
{
public:
    /// Numbers of traits, in no order, perhaps several times.
    using Numbers = std::vector<int>;

    /// Learns what has changed. Call it before asking.
    void update(const KIVCharacter &character);

    // Each adds to the numbers that were found before.
    /// Traits whose tags or modifiers hold these words.
    void addMentioning(QStringView lowerText, Numbers &found) const;
    void addNamed(QStringView lowerName, Numbers &found) const { addHolders(nameWord(lowerName), found); }
    void addOfSkillType(QStringView name, Numbers &found) const { addHolders(skillTypeWord(name), found); }
    void addAll(Numbers &found) const;
    /// Traits whose names or symbols may stand in a text.
    void addNamedIn(QStringView lowerText, Numbers &found) const;
    /// The same for all texts of a trait.
    void addNamedIn(const clsItem &item, Numbers &found) const;

    /// The traits themselves, each once, in the order of the character's Items.
    std::vector<clsItem *> items(const Numbers &found) const;

private:
    /// One for each trait. Small, as all of them are looked at whenever a trait is linked.
    struct Place
    {
        clsItem *item = nullptr;
        int number = -1; ///< of its record; it stays with the trait
        quint64 textsRevision = ~quint64(0);
    };
    struct Record
    {
        QStringList modifiers;   ///< their tag texts
        std::vector<int> words;  ///< under which the record was entered, sorted
    };
    struct Hash
    {
        using is_transparent = void;
        size_t operator()(QStringView word) const { return qHash(word); }
    };
    struct Word
    {
        int number = 0;
        // These never shrink, so they may hold outdated ones.
        Numbers holders; ///< records whose texts hold the word
        Numbers names;   ///< records whose name or symbol has it as its first word
    };

    // What isn't text is entered as words that no text has.
    static QString nameWord(QStringView lowerName) { return u'=' + lowerName.toString(); }
    static QString skillTypeWord(QStringView name) { return u'~' + name.toString().toLower(); }

    Word &wordFor(QStringView text);
    const Word *findWord(QStringView text) const;
    void enter(int number, const clsItem &item);
    void addHolders(QStringView word, Numbers &found) const;

    TraitRecords<Place> m_places;
    std::vector<Record> m_records;
    std::vector<int> m_positions; ///< in the order of the traits, by number of the record; -1 for those that have gone
    std::unordered_map<QString, Word, Hash, std::equal_to<>> m_words;
    Numbers m_namesWithoutLetters;
};
