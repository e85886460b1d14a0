#pragma once

#include <QList>
#include <QString>
#include <QStringView>

#include <bitset>

/// The tags of a trait that have no field of their own, such as ",cat(Combat),upto(4)". Order, repeated
/// names and letter case stay as they were given; of several tags with one name the first one counts.
///
/// Calculations read many tags that most traits don't have, so a look-up compares numbers before texts.
class FreeTags
{
public:
    /// A tag name made ready for looking up: lower case, with its hash. It may refer to the text that it was made from.
    class Name
    {
    public:
        explicit Name(QStringView name);
        Name(const Name &) = delete;
        QStringView text() const { return m_text; }
        uint hash() const { return m_hash; }

    private:
        QString m_lowered; // only for names that aren't in lower case
        QStringView m_text;
        uint m_hash;
    };

    /// Tag names to be looked for all at once.
    class Names
    {
    public:
        void add(QStringView name) { m_hashes.set(Name(name).hash() % m_hashes.size()); }
        /// Never false for one of them, and very rarely true for others.
        bool mayHold(uint hash) const { return m_hashes[hash % m_hashes.size()]; }

    private:
        std::bitset<65536> m_hashes;
    };

    /// Without surrounding blanks; empty when there is no such tag. When only the value of another tag
    /// holds ",name(...)", that one is read, except for "group", which modifiers in a value have too.
    QString value(const Name &name) const;
    bool contains(const Name &name) const { return find(name) >= 0; }
    /// When false, none of the tags is there, nor has any a value within another one. Very rarely true without cause.
    bool mayHaveAny(const Names &names) const;
    /// Plain numbers have no other signs.
    static constexpr bool isNumberSign(QChar c) { return (c >= u'0' && c <= u'9') || c == u'.' || c == u'-'; }
    enum class Change { None, Number, Text }; ///< Number: from one plain number to another
    /// Replaces the first tag of that name, else appends one with the name as it is spelled.
    Change set(QStringView spelled, const Name &name, const QString &value);
    void append(QStringView spelled, const Name &name, const QString &value);
    bool remove(const Name &name);
    void clear() { *this = {}; }
    /// Makes room for so many tags.
    void reserve(qsizetype count)
    {
        m_hashes.reserve(count);
        m_tags.reserve(count);
    }

    /// All tags as one text.
    const QString &text() const;
    /// The text in lower case, where dependencies are looked for.
    const QString &lowerText() const;

    bool operator==(const FreeTags &other) const { return m_tags == other.m_tags; }

private:
    struct Tag
    {
        QString name; // as it was spelled
        QString value;
        bool operator==(const Tag &) const = default;
    };
    /// Where a value holds ",name(...)". Only places: tags within tags would else be copied again and again.
    struct Nested
    {
        uint hash;
        int tag;
        qsizetype name;
        qsizetype open; // its "("
    };

    int find(const Name &name) const;
    void findNested() const;
    void changed();

    // A copy, such as that before each calculation, shares these until they change.
    QList<uint> m_hashes; // of the lower-cased names, beside m_tags
    QList<Tag> m_tags;
    // Made when first asked for.
    mutable QList<Nested> m_nested;
    mutable bool m_nestedKnown = false;
    mutable QString m_text;
    mutable QString m_lowerText;
};
