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
    if (m_recordOfNumber.size() > 2 * size_t(character.Items.count()) + roomForChanges)
        *this = {}; // mostly outdated

    m_records.follow(character.Items);
    std::ranges::fill(m_recordOfNumber, nullptr);
    QStringList modifiers;
    for (int i = 0; i < m_records.count(); ++i) {
        Record &record = m_records[i];
        const clsItem &item = *record.item;
        if (record.number < 0) {
            record.number = int(m_recordOfNumber.size());
            m_recordOfNumber.push_back(nullptr);
        }
        record.position = i;
        m_recordOfNumber[record.number] = &record;

        modifiers.clear();
        if (!item.Mods.isEmpty())
            appendModifierTexts(item, modifiers);
        if (record.tagsRevision != item.tagsRevision() || record.name != item.lowerName()
            || record.skillType != item.SkillType || record.modifiers != modifiers) {
            record.tagsRevision = item.tagsRevision();
            record.name = item.lowerName();
            record.skillType = item.SkillType;
            record.modifiers = modifiers;
            enter(record);
        }
    }
}

void DependencyIndex::enter(Record &record)
{
    std::vector<int> added;
    const auto add = [&](QStringView text) {
        Word &word = wordFor(text);
        if (std::ranges::binary_search(record.words, word.number) || std::ranges::find(added, word.number) != added.end())
            return;
        added.push_back(word.number);
        word.holders.push_back(record.number);
    };
    const clsItem &item = *record.item;
    forEachWord(item.lowerFreeTags(), add);
    for (const QString &modifier : record.modifiers)
        forEachWord(modifier.toLower(), add);
    add(nameWord(record.name));
    add(skillTypeWord(record.skillType));
    if (item.ItemType() == ItemTypes::Attribute)
        add(attributeWord);
    record.words.insert(record.words.end(), added.begin(), added.end());
    std::ranges::sort(record.words);

    const QString symbol = item.ItemType() == ItemTypes::Attribute ? item.TagItem(u"symbol").toLower() : QString();
    for (const QStringView name : {QStringView(record.name), QStringView(symbol)}) {
        if (name.isEmpty())
            continue;
        const QStringView word = firstWord(name);
        Numbers &names = word.isEmpty() ? m_namesWithoutLetters : wordFor(word).names;
        if (std::ranges::find(names, record.number) == names.end())
            names.push_back(record.number);
    }
}

std::vector<clsItem *> DependencyIndex::items(const Numbers &found) const
{
    std::vector<const Record *> records;
    records.reserve(found.size());
    for (const int number : found) {
        if (const Record *record = m_recordOfNumber[number])
            records.push_back(record);
    }
    std::ranges::sort(records, {}, &Record::position);
    records.erase(std::ranges::unique(records).begin(), records.end());
    std::vector<clsItem *> items(records.size());
    std::ranges::transform(records, items.begin(), &Record::item);
    return items;
}

void DependencyIndex::addHolders(QStringView word, Numbers &found) const
{
    if (const Word *known = findWord(word))
        found.insert(found.end(), known->holders.begin(), known->holders.end());
}

void DependencyIndex::addAll(Numbers &found) const
{
    for (int i = 0; i < m_records.count(); ++i)
        found.push_back(m_records[i].number);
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
