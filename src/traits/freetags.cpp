#include "freetags.h"

#include "caseless.h"
#include "textsplitter.h"
#include "texts.h"

#include <algorithm>
#include <unordered_map>

namespace {

/// The value up to the ")" that closes it in the whole text. A value with too few of them never ends, and
/// reads as empty.
QStringView closedValue(QStringView text)
{
    const qsizetype end = MatchingParen(text);
    return end < 0 ? QStringView() : trimBlanks(text.first(end));
}

// A tag that is there must differ from a missing one, even without a value.
QString notNull(const QString &value) { return value.isNull() ? QStringLiteral("") : value; }

bool isPlainNumber(QStringView value) { return !value.isEmpty() && std::ranges::all_of(value, FreeTags::isNumberSign); }

}

FreeTags::Name::Name(QStringView name) : m_text(name), m_hash(2166136261u)
{
    bool isLower = true;
    for (const QChar c : name) {
        const char16_t lower = Caseless::lower(c);
        isLower &= lower == c.unicode();
        m_hash = (m_hash ^ lower) * 16777619u;
    }
    if (!isLower) {
        m_lowered = name.toString();
        for (QChar &c : m_lowered)
            c = Caseless::lower(c);
        m_text = m_lowered;
    }
}

int FreeTags::find(const Name &name) const
{
    const int count = int(m_hashes.size());
    for (int i = 0; i < count; ++i) {
        if (m_hashes[i] == name.hash() && Caseless::equal(m_tags[i].name, name.text()))
            return i;
    }
    return -1;
}

QString FreeTags::value(const Name &name) const
{
    if (const int found = find(name); found >= 0) {
        const QString &value = m_tags[found].value;
        if (value.contains(u'(') || value.contains(u')'))
            return closedValue(value + u')').toString();
        const QStringView trimmed = trimBlanks(value);
        return trimmed.size() == value.size() ? value : trimmed.toString();
    }
    if (!m_nestedKnown)
        findNested();
    for (const Nested &nested : std::as_const(m_nested)) {
        if (nested.hash != name.hash() || name.text() == u"group")
            continue;
        const QStringView value = m_tags[nested.tag].value;
        if (Caseless::equal(value.sliced(nested.name, nested.open - nested.name), name.text()))
            return closedValue(value.sliced(nested.open + 1)).toString();
    }
    return {};
}

bool FreeTags::mayHaveAny(const Names &names) const
{
    if (!m_nestedKnown)
        findNested();
    return std::ranges::any_of(m_hashes, [&](uint hash) { return names.mayHold(hash); })
        || std::ranges::any_of(std::as_const(m_nested), [&](const Nested &nested) { return names.mayHold(nested.hash); });
}

// Each "(" inside a value ends at most one name: that between it and the last comma before it.
void FreeTags::findNested() const
{
    m_nestedKnown = true;
    for (int tag = 0; tag < int(m_tags.size()); ++tag) {
        const QStringView value = m_tags[tag].value;
        qsizetype comma = -1;
        for (qsizetype i = 0; i < value.size(); ++i) {
            if (value[i] == u',') {
                comma = i;
            } else if (value[i] == u'(' && comma >= 0) {
                m_nested.push_back({Name(value.sliced(comma + 1, i - comma - 1)).hash(), tag, comma + 1, i});
                comma = -1;
            }
        }
    }
}

FreeTags::Change FreeTags::set(QStringView spelled, const Name &name, const QString &value)
{
    const int found = find(name);
    if (found < 0) {
        append(spelled, name, value);
        return Change::Text;
    }
    const QString &stored = m_tags.at(found).value;
    if (stored == value)
        return Change::None;
    const bool isNumber = isPlainNumber(stored) && isPlainNumber(value);
    m_tags[found].value = notNull(value);
    if (!isNumber) {
        changed();
        return Change::Text;
    }
    m_text.clear(); // no tags were within the value, nor are now
    m_lowerText.clear();
    return Change::Number;
}

/// Traits have mostly the same tags, so they share the names.
static QString sharedName(QStringView spelled, uint hash)
{
    constexpr size_t most = 1000;
    static std::unordered_map<uint, QString> names;
    const auto found = names.find(hash);
    if (found != names.end() && found->second == spelled)
        return found->second;
    const QString name = spelled.toString();
    if (names.size() < most)
        names.emplace(hash, name);
    return name;
}

void FreeTags::append(QStringView spelled, const Name &name, const QString &value)
{
    m_hashes.push_back(name.hash());
    m_tags.push_back({sharedName(spelled, name.hash()), notNull(value)});
    changed();
}

bool FreeTags::remove(const Name &name)
{
    const int position = find(name);
    if (position < 0)
        return false;
    m_hashes.removeAt(position);
    m_tags.removeAt(position);
    changed();
    return true;
}

void FreeTags::changed()
{
    m_nested = {};
    m_nestedKnown = false;
    m_text.clear();
    m_lowerText.clear();
}

const QString &FreeTags::text() const
{
    if (m_text.isEmpty()) {
        qsizetype size = 0;
        for (const Tag &tag : m_tags)
            size += tag.name.size() + tag.value.size() + 3;
        m_text.reserve(size);
        for (const Tag &tag : m_tags)
            m_text.append(u',').append(tag.name).append(u'(').append(tag.value).append(u')');
    }
    return m_text;
}

const QString &FreeTags::lowerText() const
{
    if (m_lowerText.isEmpty())
        m_lowerText = Caseless::lowered(text());
    return m_lowerText;
}
