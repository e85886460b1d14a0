#include "modifier.h"

#include "itemtypes.h"
#include "log.h"
#include "numbers.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

ModifierHolder::~ModifierHolder()
{
    for (clsMod &modifier : Mods) // one that somebody else keeps has no owner any more
        modifier.setOwner(nullptr);
}

void ModifierHolder::textsChanged()
{
    numberChanged();
    m_wordsRevision = m_textsRevision;
}

void ModifierHolder::numberChanged()
{
    static quint64 changes = 0;
    m_textsRevision = ++changes;
}

const SolverItem *ModifierHolder::mod(int index) const { return Mods.at(index); }

bool ModifierHolder::mayHaveModifiers() const
{
    constexpr int deepest = 100;
    int depth = 0;
    for (const SolverItem *holder = this; holder && depth <= deepest; holder = holder->Owner())
        ++depth;
    return depth <= deepest;
}

bool ModifierHolder::addModifier(std::shared_ptr<clsMod> modifier, const ModifierOrder &order, bool isSaved)
{
    const QString key = u'k' + QString::number(modifier->IDKey());
    if (Mods.contains(key) || !mayHaveModifiers())
        return false;
    modifier->setOwner(this);
    return isSaved ? Mods.addSaved(std::move(modifier), key, order) : Mods.add(std::move(modifier), key, order);
}

QString clsMod::FullName() const { return withExtension(m_name, m_nameExt); }

QString clsMod::SysCollectionKey() const { return (m_group + FullName()).toLower(); }

void clsMod::readNames()
{
    const auto read = [this](QStringView tag) { return trimBlanks(tagValue(m_tags, tag)).toString(); };
    m_name = read(u"name");
    m_nameExt = read(u"nameext");
    m_group = read(u"group");
}

void clsMod::setTagList(const QString &tags)
{
    m_tags = tags;
    textsChanged();
    readNames();
}

void clsMod::NewTagList(QStringView tags)
{
    QString text;
    for (const Tag &tag : ReturnTagItems(tags)) {
        if (isTagName(tag.name))
            text += u',' + tag.name + u'(' + tag.value + u')';
    }
    setTagList(text);
}

QString clsMod::TagItem(QStringView tag) const
{
    if (equalsNoCase(tag, u"name"))
        return m_name;
    if (equalsNoCase(tag, u"nameext"))
        return m_nameExt;
    if (equalsNoCase(tag, u"group"))
        return m_group;
    if (equalsNoCase(tag, u"fullname"))
        return FullName();
    return trimBlanks(tagValue(m_tags, tag)).toString();
}

void clsMod::setTagItem(QStringView tag, QStringView value)
{
    value = trimBlanks(value);
    if (!isTagName(tag) || !hasPairedParens(value)) {
        LogWrite(u"The value '%1' for '%2' of modifier '%3' was refused: its parentheses do not match, or the name has some."_qs
                     .arg(value, tag, FullName()));
        return;
    }
    QString tags = m_tags;
    setTag(tags, tag, value);
    if (tags == m_tags) // as with most results of a calculation
        return;
    m_tags = tags;
    textsChanged();
    if (equalsNoCase(tag, u"name") || equalsNoCase(tag, u"nameext") || equalsNoCase(tag, u"group"))
        readNames();
}

void clsMod::DeleteTag(QStringView tag)
{
    if (equalsNoCase(tag, u"name") || equalsNoCase(tag, u"nameext") || equalsNoCase(tag, u"fullname"))
        return;
    if (DeleteTagFromTagString(m_tags, tag))
        textsChanged();
}

static int levelOf(const clsMod &modifier) { return toInt(leadingNumber(modifier.TagItem(u"level"))); }

void clsMod::step(int by)
{
    setTagItem(u"level", QString::number(levelOf(*this) + by));
    Calculate();
}

QString nameOfLevel(QStringView names, int level, ClosingQuote closing)
{
    const auto withoutQuotes = [closing](QStringView name) {
        name = trimBlanks(name);
        if (closing == ClosingQuote::AtEnd)
            return StripQuotes(name);
        return name.startsWith(u'"') ? trimBlanks(ParseByChars(name, u"\"", Nesting::Parens)[1]) : name;
    };
    constexpr Nesting nesting = Nesting::Quotes | Nesting::Parens; // a name in quotes may hold a comma
    QStringView none = u"none";
    if (names.startsWith(u'[')) {
        const qsizetype end = ParseByChars(names, u",", nesting)[0].size();
        none = withoutQuotes(ParseByChars(names.first(end), u"[]", nesting)[1]);
        names = trimBlanks(names.mid(end + 1));
    }
    if (level <= 0)
        return none.toString();
    const TextViews parts = ParseByChars(names, u",", nesting);
    const int count = int(parts.size());
    const QString name = withoutQuotes(parts[std::min(level, count) - 1]).toString();
    return level <= count ? name : name + u'+' + QString::number(level - count);
}

QString clsMod::LevelName() const
{
    const QString names = TagItem(u"levelnames");
    if (!names.isEmpty())
        return nameOfLevel(names, levelOf(*this));
    if (SingleLevel || !TagItem(u"cost").contains(u'/'))
        return {};
    return u'+' + QString::number(levelOf(*this));
}

QString clsMod::LevelCaption() const
{
    const QString names = TagItem(u"shortlevelnames");
    return names.isEmpty() ? LevelName() : nameOfLevel(names, levelOf(*this));
}

QString clsMod::ownCaption() const
{
    const QString shortName = TagItem(u"shortname");
    const QString level = LevelCaption();
    return (shortName.isEmpty() ? FullName() : shortName) + (level.isEmpty() ? QString() : u" ("_qs + level + u')');
}

QString clsMod::captionsOfMods(bool includeValue, QStringView separator) const
{
    if (Mods.isEmpty())
        return {};
    QStringList captions;
    for (const clsMod &modifier : Mods)
        captions += modifier.CaptionExpanded(includeValue);
    return u" ("_qs + (includeValue ? TagItem(u"premodsvalue") + u"; "_qs : QString()) + captions.join(separator.toString())
        + u')';
}

QString clsMod::Caption(bool includeValue) const
{
    return ownCaption() + (includeValue ? u", "_qs + TagItem(u"value") : QString());
}

QString clsMod::CaptionExpanded(bool includeValue) const
{
    return ownCaption() + captionsOfMods(includeValue, u", ") + (includeValue ? u", "_qs + TagItem(u"value") : QString());
}

QString clsMod::FullNameExpanded(bool includeValue) const { return FullName() + captionsOfMods(includeValue, u"; "); }

QString clsMod::ValueType() const
{
    const QString value = TagItem(u"value");
    const QChar first = value.isEmpty() ? QChar() : value.front();
    if (value.endsWith(u'%'))
        return first == u'-' ? u"%-"_qs : u"%+"_qs;
    if (first == u'/' || first == u'x' || first == u'*')
        return u"**"_qs;
    return first == u'-' ? u"--"_qs : u"++"_qs;
}

void clsMod::UpdateMyBonuses() { updateBonusesOf(*this); }

void clsMod::UpdateMyConditionals() { updateConditionalsOf(*this); }

void clsMod::updateBonusesOf(clsMod &modifier)
{
    if (m_owner)
        m_owner->updateBonusesOf(modifier);
}

void clsMod::updateConditionalsOf(clsMod &modifier)
{
    if (m_owner)
        m_owner->updateConditionalsOf(modifier);
}
