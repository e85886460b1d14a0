#include "dependencyindex.h"

#include "character.h"

#include <algorithm>

namespace {

constexpr bool isLetter(QChar c)
{
    return c >= u'a' && c <= u'z';
}

/// Words are made of the letters a to z; everything else separates them.
template <class Take>
void forEachWord(QStringView text, Take take)
{
    const QChar *at = text.begin();
    while ((at = std::find_if(at, text.end(), isLetter)) != text.end()) {
        const QChar *end = std::find_if_not(at, text.end(), isLetter);
        take(QStringView(at, end));
        at = end;
    }
}

QStringView firstWord(QStringView text)
{
    const QChar *begin = std::find_if(text.begin(), text.end(), isLetter);
    return QStringView(begin, std::find_if_not(begin, text.end(), isLetter));
}

void appendModifierTexts(const ModifierHolder &holder, QStringList &texts)
{
    for (const clsMod &modifier : holder.Mods) {
        texts += modifier.TagList();
        appendModifierTexts(modifier, texts);
    }
}

}

DependencyIndex::Word &DependencyIndex::wordFor(QStringView text)
{
    const auto found = m_words.find(text);
    if (found != m_words.end())
        return found->second;
    return m_words.emplace(text.toString(), Word{int(m_words.size()), {}, {}}).first->second;
}

const DependencyIndex::Word *DependencyIndex::findWord(QStringView text) const
{
    const auto found = m_words.find(text);
    return found == m_words.end() ? nullptr : &found->second;
}

void DependencyIndex::update(const KIVCharacter &character)
{
    constexpr size_t roomForChanges = 1000;
    if (m_records.size() > 2 * size_t(character.Items.count()) + roomForChanges)
        *this = {}; // mostly outdated

    m_places.follow(character.Items);
    std::ranges::fill(m_positions, -1);
    QStringList modifiers;
    for (int i = 0; i < m_places.count(); ++i) {
        Place &place = m_places[i];
        const clsItem &item = *place.item;
        if (place.number < 0) {
            place.number = int(m_records.size());
            m_records.emplace_back();
            m_positions.push_back(i);
        }
        m_positions[place.number] = i;

        bool isChanged = place.textsRevision != item.textsRevision();
        if (!item.Mods.isEmpty()) {
            modifiers.clear();
            appendModifierTexts(item, modifiers);
            isChanged |= modifiers != m_records[place.number].modifiers;
            m_records[place.number].modifiers = modifiers;
        }
        if (isChanged) {
            place.textsRevision = item.textsRevision();
            enter(place.number, item);
        }
    }
}

void DependencyIndex::enter(int number, const clsItem &item)
{
    Record &record = m_records[number];
    std::vector<int> added;
    const auto add = [&](QStringView text) {
        Word &word = wordFor(text);
        if (std::ranges::binary_search(record.words, word.number) || std::ranges::find(added, word.number) != added.end())
            return;
        added.push_back(word.number);
        word.holders.push_back(number);
    };
    forEachWord(item.lowerFreeTags(), add);
    for (const QString &modifier : record.modifiers)
        forEachWord(modifier.toLower(), add);
    add(nameWord(item.lowerName()));
    add(skillTypeWord(item.SkillType));
    record.words.insert(record.words.end(), added.begin(), added.end());
    std::ranges::sort(record.words);

    const QString symbol = item.ItemType() == ItemTypes::Attribute ? item.TagItem(u"symbol").toLower() : QString();
    for (const QStringView name : {QStringView(item.lowerName()), QStringView(symbol)}) {
        if (name.isEmpty())
            continue;
        const QStringView word = firstWord(name);
        Numbers &names = word.isEmpty() ? m_namesWithoutLetters : wordFor(word).names;
        if (std::ranges::find(names, number) == names.end())
            names.push_back(number);
    }
}

std::vector<clsItem *> DependencyIndex::items(const Numbers &found) const
{
    std::vector<int> positions;
    positions.reserve(found.size());
    for (const int number : found) {
        if (m_positions[number] >= 0)
            positions.push_back(m_positions[number]);
    }
    std::ranges::sort(positions);
    positions.erase(std::unique(positions.begin(), positions.end()), positions.end());
    std::vector<clsItem *> items(positions.size());
    std::ranges::transform(positions, items.begin(), [this](int position) { return m_places[position].item; });
    return items;
}

void DependencyIndex::addHolders(QStringView word, Numbers &found) const
{
    if (const Word *known = findWord(word))
        found.insert(found.end(), known->holders.begin(), known->holders.end());
}

void DependencyIndex::addAll(Numbers &found) const
{
    for (int i = 0; i < m_places.count(); ++i)
        found.push_back(m_places[i].number);
}

void DependencyIndex::addMentioning(QStringView lowerText, Numbers &found) const
{
    // Every word must be there, so the rarest one leaves the fewest to test.
    const Word *rarest = nullptr;
    bool hasWords = false;
    bool isKnown = true;
    forEachWord(lowerText, [&](QStringView text) {
        hasWords = true;
        const Word *word = findWord(text);
        isKnown &= word != nullptr;
        if (word && (!rarest || word->holders.size() < rarest->holders.size()))
            rarest = word;
    });
    if (!hasWords && !lowerText.isEmpty())
        addAll(found);
    else if (hasWords && isKnown)
        found.insert(found.end(), rarest->holders.begin(), rarest->holders.end());
}

void DependencyIndex::addNamedIn(QStringView lowerText, Numbers &found) const
{
    found.insert(found.end(), m_namesWithoutLetters.begin(), m_namesWithoutLetters.end());
    forEachWord(lowerText, [&](QStringView text) {
        if (const Word *word = findWord(text))
            found.insert(found.end(), word->names.begin(), word->names.end());
    });
}

void DependencyIndex::addNamedIn(const clsItem &item, Numbers &found) const
{
    addNamedIn(item.lowerFreeTags(), found);
    QStringList modifiers;
    appendModifierTexts(item, modifiers);
    for (const QString &modifier : modifiers)
        addNamedIn(modifier.toLower(), found);
}
