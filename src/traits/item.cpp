#include "item.h"

#include "bonus.h"
#include "itemtypes.h"
#include "log.h"
#include "numbers.h"
#include "overloaded.h"
#include "solver.h"
#include "tagtext.h"
#include "tagwalk.h"
#include "texts.h"
#include "textsplitter.h"

#include <array>
#include <limits>
#include <variant>

namespace {

/// A whole number that files and scripts write as "-1" and "0".
struct FlagField
{
    int TraitValues::*member;
};

/// A tag that is a field, and what deleting it does: numbers that calculations keep stay.
struct FieldTag
{
    QStringView name;
    std::variant<QString TraitValues::*, Money TraitValues::*, int TraitValues::*, double TraitValues::*, FlagField> field;
    enum OnDelete { Stays, Resets, DeletesFreeTag } onDelete = Stays;
};

constexpr FieldTag fieldTags[] = {
    {u"parentkey", &TraitValues::ParentKey},
    {u"childkeylist", &TraitValues::ChildKeyList},
    {u"type", &TraitValues::SkillType},
    {u"basepoints", &TraitValues::BasePoints},
    {u"points", &TraitValues::Points},
    {u"baselevel", &TraitValues::BaseLevel},
    {u"level", &TraitValues::Level},
    {u"score", &TraitValues::Score},
    {u"multpoints", &TraitValues::MultPoints},
    {u"defpoints", &TraitValues::DefaultPoints},
    {u"bonuspoints", &TraitValues::BonusPoints},
    {u"syspoints", &TraitValues::SystemBonusPoints},
    {u"extrapoints", &TraitValues::ExtraPoints},
    {u"apppoints", &TraitValues::ApplicablePoints},
    {u"baseapppoints", &TraitValues::BaseApplicablePoints, FieldTag::DeletesFreeTag},
    {u"premodspoints", &TraitValues::PreModsPoints, FieldTag::DeletesFreeTag},
    {u"needscheck", FlagField{&TraitValues::needsMet}, FieldTag::Resets},
    {u"taboofailed", FlagField{&TraitValues::tabooFailed}, FieldTag::Resets},
    {u"adds", &TraitValues::adds, FieldTag::Resets},
    {u"creates", &TraitValues::creates, FieldTag::Resets},
    {u"description", &TraitValues::description, FieldTag::Resets},
    {u"notes", &TraitValues::notes, FieldTag::Resets},
};

/// False for nearly all free tags, which most look-ups are for.
bool mayBeNoFreeTag(const FreeTags::Name &name)
{
    static const FreeTags::Names others = [] {
        FreeTags::Names names;
        for (const QStringView name :
             {u"name", u"nameext", u"fullname", u"fullnametl", u"itemtype", u"bonuslist", u"conditionallist"})
            names.add(name);
        for (const FieldTag &tag : fieldTags)
            names.add(tag.name);
        return names;
    }();
    return others.mayHold(name.hash());
}

const FieldTag *fieldTag(const FreeTags::Name &name)
{
    if (!mayBeNoFreeTag(name))
        return nullptr;
    static const auto hashes = [] {
        std::array<uint, std::size(fieldTags)> result;
        std::ranges::transform(fieldTags, result.begin(), [](const FieldTag &tag) { return FreeTags::Name(tag.name).hash(); });
        return result;
    }();
    const auto found = std::ranges::find(hashes, name.hash());
    if (found == hashes.end())
        return nullptr;
    const FieldTag &tag = fieldTags[found - hashes.begin()];
    return tag.name == name.text() ? &tag : nullptr;
}

QString fieldText(const TraitValues &values, const FieldTag &tag)
{
    return std::visit(Overloaded{
                          [&](QString TraitValues::*text) { return values.*text; },
                          [&](Money TraitValues::*points) { return numberText((values.*points).toDouble()); },
                          [&](int TraitValues::*number) { return QString::number(values.*number); },
                          [&](double TraitValues::*number) { return numberText(values.*number); },
                          [&](FlagField flag) { return QString::number(values.*flag.member); },
                      },
                      tag.field);
}

double fieldNumber(const TraitValues &values, const FieldTag &tag)
{
    return std::visit(Overloaded{
                          [&](QString TraitValues::*text) { return leadingNumber(values.*text); },
                          [&](Money TraitValues::*points) { return (values.*points).toDouble(); },
                          [&](int TraitValues::*number) { return double(values.*number); },
                          [&](double TraitValues::*number) { return values.*number; },
                          [&](FlagField flag) { return double(values.*flag.member); },
                      },
                      tag.field);
}

bool fits(double number, double least, double most)
{
    number = roundHalfEven(number);
    return number >= least && number <= most;
}

/// What the user or a sheet wrote: a number, and nothing else, or nothing at all.
bool setFieldFromInput(TraitValues &values, const FieldTag &tag, const QString &text)
{
    if (const auto member = std::get_if<QString TraitValues::*>(&tag.field)) {
        values.**member = text;
        return true;
    }
    const std::optional<double> number = text.isEmpty() ? 0 : exactNumber(text);
    if (!number)
        return false;
    constexpr double largestPoints = 922'337'203'685'477;
    using Int = std::numeric_limits<int>;
    using Short = std::numeric_limits<short>;
    return std::visit(Overloaded{
                          [](QString TraitValues::*) { return false; },
                          [&](Money TraitValues::*points) {
                              if (!fits(*number, -largestPoints, largestPoints))
                                  return false;
                              values.*points = Money::fromDouble(*number);
                              return true;
                          },
                          [&](int TraitValues::*whole) {
                              if (!fits(*number, Int::min(), Int::max()))
                                  return false;
                              values.*whole = toInt(*number);
                              return true;
                          },
                          [&](double TraitValues::*score) {
                              values.*score = roundHalfEven(*number, 4);
                              return true;
                          },
                          [&](FlagField flag) {
                              if (!fits(*number, Short::min(), Short::max()))
                                  return false;
                              values.*flag.member = toInt(*number);
                              return true;
                          },
                      },
                      tag.field);
}

int levelFromFile(QStringView text)
{
    if (const std::optional<double> number = exactNumber(text))
        return toInt(*number);
    LogWrite(u"A level was no whole number: '%1'."_qs.arg(text), LogKind::Warning);
    return toInt(leadingNumber(text));
}

/// What a data file or character file says.
void setFieldFromFile(TraitValues &values, const FieldTag &tag, QStringView text)
{
    std::visit(Overloaded{
                   [&](QString TraitValues::*member) { values.*member = text.toString(); },
                   [&](Money TraitValues::*points) { values.*points = Money::fromLeadingNumber(text); },
                   [&](int TraitValues::*level) { values.*level = levelFromFile(text); },
                   [&](double TraitValues::*score) { values.*score = leadingNumber(text); },
                   [&](FlagField flag) { values.*flag.member = toInt(leadingNumber(text)); },
               },
               tag.field);
}

/// With the names in lower case, as traits keep them. After a mistake in a data file, such as "page 5), cat(Magic",
/// some are no names, and would make the character's file look damaged.
template<class Take>
void forEachLowerCaseTag(QStringView tags, Take take)
{
    forEachTag(tags, [&](QStringView name, QStringView value) {
        if (isTagName(name))
            take(FreeTags::Name(name), value);
    });
}

/// A value with a parenthesis too many would swallow the tags after it. Rich text can say it in another way;
/// returns false for any other.
bool pairParens(QString &value)
{
    if (hasPairedParens(value))
        return true;
    if (!value.startsWith(u"{\\rtf"))
        return false;
    QList<qsizetype> open;
    QList<qsizetype> single;
    for (qsizetype i = 0; i < value.size(); ++i) {
        if (value[i] == u'(')
            open += i;
        else if (value[i] == u')' && open.isEmpty())
            single += i;
        else if (value[i] == u')')
            open.removeLast();
    }
    single += open;
    std::ranges::sort(single);
    QString paired;
    qsizetype done = 0;
    for (const qsizetype position : single) {
        paired += QStringView(value).sliced(done, position - done);
        paired += value[position] == u'(' ? u"\\'28" : u"\\'29";
        done = position + 1;
    }
    paired += QStringView(value).sliced(done);
    value = paired;
    return true;
}

void appendTag(QString &tags, QStringView name, QStringView value)
{
    tags += u',';
    tags += name;
    tags += u'(';
    tags += value;
    tags += u')';
}

} // namespace

void clsItem::setNames(const QString &name, const QString &nameExt)
{
    QString newName = trimBlanks(name).toString();
    QString newExt = trimBlanks(nameExt).toString();
    if (newName == m_name && newExt == m_nameExt)
        return;
    if (!pairParens(newName) || !pairParens(newExt)) {
        LogWrite(u"'%1' can't be named '%2' '%3': the parentheses do not match."_qs.arg(FullName(), newName, newExt),
                 LogKind::Warning);
        return;
    }
    m_name = newName;
    m_nameExt = newExt;
    m_lowerName = newName.toLower();
    m_lowerNameExt = newExt.toLower();
    textsChanged();
    if (m_owner)
        m_owner->traitRenamed(*this);
}

QString clsItem::FullName() const { return withExtension(m_name, m_nameExt); }

QString clsItem::FullNameTL() const
{
    const QString techLevel = TagItem(u"tl");
    return withExtension(techLevel.isEmpty() ? m_name : m_name + u"/TL"_qs + techLevel, m_nameExt);
}

QString clsItem::ExpandedModCaptions(bool includeValue) const
{
    if (Mods.isEmpty())
        return {};
    QStringList captions;
    for (const clsMod &modifier : Mods)
        captions += modifier.CaptionExpanded(includeValue);
    return u" ("_qs + captions.join(u"; "_qs) + u')';
}

QString clsItem::FullNameExpanded(bool includeValue) const { return FullName() + ExpandedModCaptions(includeValue); }

QString clsItem::FullNameTLExpanded(bool includeValue) const { return FullNameTL() + ExpandedModCaptions(includeValue); }

ModifierRules clsItem::modifierRules() const { return m_owner ? m_owner->modifierRules() : ModifierRules(); }

void clsItem::updateBonusesOf(clsMod &modifier)
{
    if (m_owner)
        m_owner->updateBonusesOf(modifier);
}

void clsItem::updateConditionalsOf(clsMod &modifier)
{
    if (m_owner)
        m_owner->updateConditionalsOf(modifier);
}

QString clsItem::rawTagItem(QStringView tag) const
{
    const FreeTags::Name name(tag);
    if (!mayBeNoFreeTag(name))
        return m_free.value(name);
    if (const FieldTag *field = fieldTag(name))
        return fieldText(*this, *field);
    const QStringView text = name.text();
    if (text == u"name")
        return m_name;
    if (text == u"nameext")
        return m_nameExt;
    if (text == u"fullname")
        return FullName();
    if (text == u"fullnametl")
        return FullNameTL();
    if (text == u"itemtype")
        return ListNameFromType(m_itemType);
    if (text == u"bonuslist")
        return BonusListItems.join(u", "_qs);
    if (text == u"conditionallist")
        return ConditionalListItems.join(u", "_qs);
    return m_free.value(name);
}

QString clsItem::TagItem(QStringView tag) const
{
    const QString value = rawTagItem(tag);
    // Only a missing tag gives a null text; one that is there but empty is still a formula.
    if (value.isNull() || !(tag.endsWith(u'$') || tag.endsWith(u'#')))
        return value;
    return tag.endsWith(u'$') ? TextFunctionSolver(value, *this) : NumToText4(Solver(value, *this));
}

double clsItem::tagNumber(QStringView tag) const
{
    const FieldTag *field = fieldTag(FreeTags::Name(tag));
    return field ? fieldNumber(*this, *field) : leadingNumber(TagItem(tag));
}

bool clsItem::setTagItem(QStringView tag, const QString &newValue)
{
    const QStringView trimmed = trimBlanks(newValue);
    QString value = trimmed.size() == newValue.size() ? newValue : trimmed.toString();
    if (!isTagName(tag) || !pairParens(value)) {
        LogWrite(u"'%1': the value for '%2' was refused, as its parentheses do not match, or the name has some: %3"_qs.arg(
                     FullName(), tag, value),
                 LogKind::Warning);
        return false;
    }
    const FreeTags::Name name(tag);
    if (const FieldTag *field = fieldTag(name)) {
        if (setFieldFromInput(*this, *field, value)) {
            if (name.text() == u"type")
                textsChanged();
            return true;
        }
        LogWrite(u"'%1': '%2' takes a number, not '%3'."_qs.arg(FullName(), tag, value), LogKind::Warning);
        return false;
    }
    if (name.text() == u"name")
        setName(value);
    else if (name.text() == u"nameext")
        setNameExt(value);
    else if (name.text() != u"bonuslist" && name.text() != u"conditionallist") {
        const FreeTags::Change change = m_free.set(tag, name, value);
        if (change == FreeTags::Change::Number)
            numberChanged();
        else if (change == FreeTags::Change::Text)
            textsChanged();
    }
    return true;
}

void clsItem::DeleteTag(QStringView tag)
{
    const FreeTags::Name name(tag);
    const FieldTag *field = fieldTag(name);
    const bool isFree = field ? field->onDelete == FieldTag::DeletesFreeTag
                              : name.text() != u"name" && name.text() != u"nameext" && name.text() != u"fullname";
    if (field && field->onDelete == FieldTag::Resets)
        setFieldFromInput(*this, *field, {});
    else if (isFree && m_free.remove(name))
        textsChanged();
}

void clsItem::setOrDeleteTag(QStringView tag, const QString &value)
{
    if (value.isEmpty())
        DeleteTag(tag);
    else
        setTagItem(tag, value);
}

bool clsItem::isField(QStringView tag) { return fieldTag(FreeTags::Name(tag)); }

QString clsItem::allTags(bool forSaving) const
{
    QString tags;
    appendTag(tags, u"name", m_name);
    if (!m_nameExt.isEmpty())
        appendTag(tags, u"nameext", m_nameExt);
    if (!SkillType.isEmpty())
        appendTag(tags, u"type", SkillType);
    tags += m_free.text();

    for (const FieldTag &tag : fieldTags) {
        const bool isLink = tag.name == u"parentkey" || tag.name == u"childkeylist";
        if (tag.name == u"type" || (forSaving && (isLink || tag.name == u"baseapppoints")))
            continue;
        if (const FlagField *flag = std::get_if<FlagField>(&tag.field)) {
            appendTag(tags, tag.name, this->*flag->member ? u"-1" : u"0");
            continue;
        }
        const bool isText = std::holds_alternative<QString TraitValues::*>(tag.field);
        const bool isWhole = std::holds_alternative<int TraitValues::*>(tag.field);
        const double number = isText ? 0 : fieldNumber(*this, tag);
        const QString text = !isText && !isWhole && forSaving ? NumToText1(number) : fieldText(*this, tag);
        if (isText ? !text.isEmpty() : number != 0)
            appendTag(tags, tag.name, text);
    }
    return tags;
}

QString clsItem::TagList() const { return allTags(false); }

QString clsItem::TagListForSaving() const { return allTags(true); }

void clsItem::NewTagList(QStringView tags)
{
    QString name = m_name;
    QString nameExt = m_nameExt;
    m_free.clear();
    m_free.reserve(16); // as most traits have
    forEachLowerCaseTag(tags, [&](const FreeTags::Name &tag, QStringView value) {
        if (const FieldTag *field = fieldTag(tag))
            setFieldFromFile(*this, *field, value);
        else if (tag.text() == u"name")
            name = value.toString();
        else if (tag.text() == u"nameext")
            nameExt = value.toString();
        else
            m_free.append(tag.text(), tag, value.toString());
    });
    textsChanged();
    setNames(name, nameExt);

    for (const QStringView shown : {u"yes", u"-1"}) {
        if (equalsNoCase(TagItem(u"display"), shown))
            DeleteTag(u"display");
    }
}

void clsItem::AppendToTagList(QStringView tags)
{
    forEachLowerCaseTag(tags, [this](const FreeTags::Name &tag, QStringView value) {
        m_free.append(tag.text(), tag, value.toString());
    });
    textsChanged();
}

void clsItem::addTags(QStringView tags)
{
    forEachLowerCaseTag(tags, [&](const FreeTags::Name &tag, QStringView value) {
        const QString present = rawTagItem(tag.text());
        const bool isEmpty = fieldTag(tag) ? present.isEmpty() || present == u"0" : m_free.contains(tag) && present.isEmpty();
        if (!isEmpty || !setTagItem(tag.text(), value.toString()))
            m_free.append(tag.text(), tag, value.toString());
    });
    textsChanged();
}

bool clsItem::TagListSegmentReplace(QStringView segment, QString &oldSegment) { return changeTags(segment, oldSegment, false); }

bool clsItem::TagListSegmentInsert(QStringView segment, QString &oldSegment) { return changeTags(segment, oldSegment, true); }

bool clsItem::changeTags(QStringView segment, QString &oldSegment, bool insert)
{
    bool allDone = true;
    QStringList old;
    for (const Tag &tag : ReturnTagItems(segment)) {
        if (tag.name == u"name" || tag.name == u"nameext") {
            LogWrite((insert ? u"Request to insert into Name or NameExt of item '%1' refused."_qs
                             : u"Request to replace Name or NameExt of item '%1' refused."_qs)
                         .arg(FullName()));
            old += tag.name + u"()"_qs;
            allDone = false;
            continue;
        }
        const QString oldValue = rawTagItem(tag.name);
        old += tag.name + u'(' + oldValue + u')';
        QString value = tag.value;
        if (insert) {
            value = oldValue;
            insertIntoTag(tag.name, tag.value, value);
        }
        allDone &= setTagItem(tag.name, value);
    }
    oldSegment = old.join(u',');
    return allDone;
}

void clsItem::restore(const Snapshot &snapshot)
{
    static_cast<TraitValues &>(*this) = snapshot.values;
    m_free = snapshot.free;
    textsChanged();
    setNames(snapshot.name, snapshot.nameExt);
}

bool clsItem::hasTagsOf(const Snapshot &snapshot) const
{
    return static_cast<const TraitValues &>(*this) == snapshot.values && m_name == snapshot.name && m_nameExt == snapshot.nameExt
        && m_free == snapshot.free;
}

bool clsItem::addChildKey(const QString &childKey)
{
    if (childKey.isEmpty()) {
        LogWrite(u"Bad child key given"_qs, LogKind::Warning);
        return false;
    }
    if (trimBlanks(ChildKeyList).isEmpty())
        ChildKeyList = childKey;
    else if (!(trimBlanks(ChildKeyList).toString() + u',').contains(childKey + u','))
        ChildKeyList += u',' + childKey;
    return true;
}

void clsItem::RemoveChild(QStringView childKey)
{
    QStringList keys = ParseToArray(ChildKeyList, u",", Nesting::None);
    if (const qsizetype found = keys.indexOf(childKey); found >= 0) {
        keys.removeAt(found);
        ChildKeyList = keys.join(u',');
    }
}

void clsItem::Clear()
{
    m_owner = nullptr;
    setIDKey(0);
    m_itemType = 0;
    TraitState state;
    state.leaving = leaving;
    static_cast<TraitState &>(*this) = state;
    Snapshot empty;
    empty.values.SkillType = SkillType;
    restore(empty);
    for (clsMod &modifier : Mods) // somebody may still hold one
        modifier.setOwner(nullptr);
    Mods.clear();
}
