#include "datacommands.h"

#include "directivearguments.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "linelog.h"
#include "needs.h"
#include "numbers.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitlines.h"

#include <algorithm>
#include <optional>

struct DataCommand
{
    KIVSystem &library;
    QStringView text; ///< behind the command word, trimmed
    QStringView line;
    LineLog &log;

    /// Says what is wrong; the line itself follows.
    bool fail(QStringView reason) const
    {
        log.write(reason.toString() + line.toString());
        return false;
    }
    void note(QStringView what) const { fail(what); }
};

/// Stands for every type.
static constexpr int anyType = 0;

struct TypeWords
{
    int type;
    QStringView words;
};

static constexpr TypeWords typeWords[] = {
    {ItemTypes::Attribute, u"|stats|attributes|st|at|st:|at:|"},
    {ItemTypes::Advantage, u"|ads|advantages|ad|ad:|"},
    {ItemTypes::Disadvantage, u"|disads|disadvantages|di|di:|"},
    {ItemTypes::Quirk, u"|quirks|qu|qu:|"},
    {ItemTypes::Perk, u"|perks|pe|pe:|"},
    {ItemTypes::Skill, u"|skills|sk|sk:|"},
    {ItemTypes::Spell, u"|spells|sp|sp:|"},
    {ItemTypes::Equipment, u"|equipment|equip|eq|eq:|"},
    {ItemTypes::Template, u"|templates|metatraits|meta-traits|te|te:|packages|pa|pa:|"},
    {anyType, u"|all|"},
};

static std::optional<int> typeFromWord(QStringView word)
{
    const QString wanted = u'|' + word.toString().toLower() + u'|';
    for (const TypeWords &type : typeWords) {
        if (!word.isEmpty() && !word.contains(u'|') && type.words.contains(wanted))
            return type.type;
    }
    return {};
}

/// "SK:Guns (Pistol)"; type 0 without a prefix.
struct TraitReference
{
    explicit TraitReference(QStringView text)
    {
        const auto [prefix, rest] = ParseItemReference(text);
        type = TypeIndexFromPrefix(prefix);
        nameAndExt = rest;
    }

    clsSystemItem *find(const KIVSystem &library) const
    {
        return library.Items.at(library.ItemPositionByNameAndExt(nameAndExt, type));
    }

    int type;
    QStringView nameAndExt;
};

/// Takes the "all " off that may stand before a reference.
static bool takeAll(QStringView &reference)
{
    if (!reference.startsWith(u"all ", Qt::CaseInsensitive))
        return false;
    reference = trimBlanks(reference.sliced(4));
    return true;
}

static bool clone(const DataCommand &command)
{
    const TextViews parts = ParseByString(command.text, u" as ", allNesting);
    if (parts.size() != 2)
        return false;
    if (trimBlanks(parts[0]).isEmpty())
        return command.fail(u"No source specified: ");
    if (trimBlanks(parts[1]).isEmpty())
        return command.fail(u"No target specified: ");

    TraitReference source(unwrapped(parts[0]));
    TraitReference target(unwrapped(parts[1]));
    if (target.type != anyType)
        source.type = target.type;
    const clsSystemItem *original = source.find(command.library);
    if (!original)
        return command.fail(u"Source not found: ");
    target.type = original->ItemType();

    QString tags = original->TagList();
    ReturnTagValueExtractingTag(tags, u"name");
    ReturnTagValueExtractingTag(tags, u"nameext");
    if (clsSystemItem *replaced = target.find(command.library))
        command.library.DeleteItem(*replaced);
    constexpr int presentVersion = 3;
    AddItemFromDataFile(command.library, target.type, u'{' + target.nameAndExt.toString() + u'}' + tags, {}, presentVersion);
    return true;
}

static bool deleteItem(const DataCommand &command)
{
    if (command.text.isEmpty())
        return command.fail(u"No target specified: ");
    clsSystemItem *item = TraitReference(unwrapped(command.text)).find(command.library);
    if (!item)
        return command.fail(u"Target not found: ");
    command.library.DeleteItem(*item);
    return true;
}

template<bool (clsSystemItem::*change)(QStringView)>
static bool changeTags(const DataCommand &command)
{
    const TextViews clauses = clausesAfterIn(command.text);
    bool hasClause = false;
    for (const QStringView clause : clauses) {
        if (clause.isEmpty())
            continue;
        const TextViews parts = ParseByString(clause, u" with ", allNesting);
        if (clauses.size() < 2 || parts.size() != 2)
            return false;
        hasClause = true;

        QStringView wanted = trimBlanks(parts[0]);
        const bool all = takeAll(wanted);
        const QString name = unwrapped(wanted, DoubledQuotes::InQuotes);
        const TraitReference reference(name);
        QList<clsSystemItem *> items;
        if (all)
            items = command.library.GetAllItems(reference.nameAndExt, reference.type);
        else if (clsSystemItem *item = reference.find(command.library))
            items += item;

        if (items.isEmpty())
            command.note(u"Target not found: ");
        const QString tags = unwrapped(parts[1], DoubledQuotes::InQuotes);
        for (clsSystemItem *item : items) {
            if (!(item->*change)(tags))
                command.note(u"Possible error with line: ");
        }
    }
    return hasClause;
}

template<typename Collection, typename Condition>
static void removeFrom(Collection &collection, Condition condition)
{
    for (int i = collection.count() - 1; i >= 0; --i) {
        if (condition(*collection.at(i)))
            collection.removeAt(i);
    }
}

static bool deleteCat(const DataCommand &command)
{
    const QStringList parts = ParseToArray(command.text, u",", Nesting::Quotes);
    if (parts.size() != 2)
        return command.fail(u"Invalid #DeleteCat command: ");
    const std::optional<int> type = typeFromWord(StripQuotes(parts[0]));
    if (!type)
        return command.fail(u"Invalid #DeleteCat item type: ");
    removeFrom(command.library.Cats, [type, name = StripQuotes(parts[1])](const clsCategory &category) {
        return (type == anyType || category.ItemType == type) && Caseless::equal(category.Name, name);
    });
    return true;
}

static bool deleteAllCats(const DataCommand &command)
{
    const std::optional<int> type = typeFromWord(StripQuotes(command.text));
    if (!type)
        return command.fail(u"Invalid #DeleteAllCats item type: ");
    removeFrom(command.library.Cats,
               [type](const clsCategory &category) { return type == anyType || category.ItemType == type; });
    return true;
}

static bool deleteFromGroup(const DataCommand &command)
{
    const qsizetype blank = InStrTopLevel(command.text, u" ", allNesting);
    if (blank <= 0)
        return false;
    const QStringView group = ParseItemReference(StripQuotes(StripBraces(command.text.first(blank)))).rest;
    const auto isOfGroup = [group](const clsRefItem &item) { return Caseless::equal(item.Group, group); };
    if (std::ranges::none_of(command.library.Groups, isOfGroup))
        command.note(u"Group not found (a name of several words needs braces, as in {GR:Court Arts}): ");
    for (QStringView member : ParseByChars(command.text.sliced(blank), u",", allNesting)) {
        member = trimBlanks(member);
        const bool anyExt = takeAll(member);
        const TraitReference reference(StripQuotes(StripBraces(member)));
        const auto [name, nameExt] = ParseNameAndExt(reference.nameAndExt);
        removeFrom(command.library.Groups, [&, name = name, nameExt = nameExt](const clsRefItem &item) {
            return isOfGroup(item) && item.ItemType == reference.type && Caseless::equal(item.Name, name)
                && (anyExt || Caseless::equal(item.NameExt, nameExt));
        });
    }
    return true;
}

// ---- #deletebytag

static bool isNumber(QStringView text)
{
    const qsizetype length = readLeadingNumber(text).length;
    return length > 0 && length == text.size();
}

/// One of "page isempty", "points > 50" and "name contains Magic".
class TagTest
{
public:
    TagTest(const Comparison &parts, bool byNumber)
        : m_tag(trimBlanks(parts.left).toString()), m_value(parts.right.toString()), m_operator(parts.op), m_byNumber(byNumber)
    {
        m_value = trimBlanks(StripQuotes(StripBraces(m_value))).toString();
    }

    bool holds(const clsSystemItem &item) const;
    const QString &tag() const { return m_tag; }
    const QString &value() const { return m_value; }
    /// What the value is tested for, for the log.
    QString description() const;

private:
    bool takeWord(QStringView word);
    bool takeValueAfter(QStringView word);

    QString m_tag;
    QString m_value;
    NeedOperator m_operator;
    bool m_byNumber;
    // Each takes its word out of the tag, in this order.
    const bool m_isEmpty = takeWord(u"isempty");
    const bool m_isNotEmpty = takeWord(u"isnotempty");
    const bool m_isNumeric = takeWord(u"isnumeric");
    const bool m_isNotNumeric = takeWord(u"isnotnumeric");
    const bool m_hasInList = takeValueAfter(u" hasinlist");
    const bool m_contains = takeValueAfter(u" contains");
};

bool TagTest::takeWord(QStringView word)
{
    if (!m_tag.contains(word, Qt::CaseInsensitive))
        return false;
    ReplaceNoCase(m_tag, word, {});
    m_tag = trimBlanks(m_tag).toString();
    return true;
}

bool TagTest::takeValueAfter(QStringView word)
{
    const qsizetype found = m_tag.indexOf(word, 0, Qt::CaseInsensitive);
    if (found < 0)
        return false;
    m_value = m_tag.sliced(found + word.size());
    m_tag = trimBlanks(QStringView(m_tag).first(found)).toString();
    return true;
}

bool TagTest::holds(const clsSystemItem &item) const
{
    const QString have = item.TagItem(m_tag);
    if (m_byNumber)
        return CompareNeedValues(leadingNumber(m_value), leadingNumber(have), m_operator);
    if (m_operator != NeedOperator::None)
        return CompareNeedValues(m_value, have, m_operator);
    return (m_isEmpty ? have.isEmpty() : m_isNotEmpty && !have.isEmpty())
        || (m_isNumeric ? isNumber(have) : m_isNotNumeric && !isNumber(have)) || (m_hasInList && IsInList(m_value, have))
        || (m_contains && have.contains(m_value));
}

QString TagTest::description() const
{
    if (m_isEmpty)
        return u"IsEmpty"_qs;
    if (m_isNotEmpty)
        return u"IsNotEmpty"_qs;
    if (m_hasInList)
        return u"HasInList '%1'"_qs.arg(m_value);
    if (m_contains)
        return u"Contains '%1'"_qs.arg(m_value);
    if (m_isNumeric)
        return u"IsNumeric"_qs;
    if (m_isNotNumeric)
        return u"IsNotNumeric"_qs;
    return ComparisonOperatorText(m_operator == NeedOperator::None ? NeedOperator::AtLeast : m_operator) + m_value;
}

struct KindWord
{
    QStringView name;
    bool byNumber;
};

static constexpr KindWord kindWords[] = {
    {u"number", true}, {u"numeric", true}, {u"num", true}, {u"#", true}, {u"text", false}, {u"string", false}, {u"$", false},
};

/// "echolog" writes what the command does, "echologshort" only what it deletes.
enum class Echo { None, Short, Full };

static Echo takeEcho(const DataCommand &command, QString &text)
{
    Echo echo = Echo::None;
    for (const auto &[word, mode] : {std::pair(u"echologshort"_qs, Echo::Short), std::pair(u"echolog"_qs, Echo::Full)}) {
        if (!text.contains(word, Qt::CaseInsensitive))
            continue;
        command.note(u"Executing #DeleteByTag: ");
        ReplaceNoCase(text, word, {});
        echo = mode;
    }
    return echo;
}

static bool takeIgnoreEmpty(QString &kind)
{
    const qsizetype before = kind.size();
    ReplaceNoCase(kind, u"ignoreempty", u" ");
    ReplaceNoCase(kind, u"ignore empty", u" ");
    const bool found = kind.size() != before;
    kind = trimBlanks(kind).toString();
    return found;
}

static bool deleteByTag(const DataCommand &command)
{
    static constexpr QStringView invalid = u"Invalid #DeleteByTag command: ";
    QString text = command.text.toString();
    const Echo echo = takeEcho(command, text);
    const auto say = [&](const QString &what) {
        if (echo == Echo::Full)
            command.log.tell(what);
    };

    QStringList parts = ParseToArray(text, u",", Nesting::Quotes | Nesting::Braces);
    if (parts.size() != 3)
        return command.fail(invalid);
    say(u"TraitType$ = "_qs + parts[0]);
    say(u"ComparisonText$ = "_qs + parts[2]);
    const std::optional<int> type = typeFromWord(parts[0]);
    if (!type)
        return command.fail(invalid);

    const bool ignoreEmpty = takeIgnoreEmpty(parts[1]);
    say(u"ByNum$ = "_qs + parts[1]);
    const KindWord *kind = findNamed(kindWords, parts[1]);
    if (!kind)
        return command.fail(invalid);

    QStringView comparison = parts[2];
    std::optional<TagTest> unless;
    QStringView unlessText;
    if (const qsizetype found = InStrTopLevel(comparison, u" unless ", allNesting); found >= 0) {
        unlessText = trimBlanks(comparison.sliced(found + 8));
        comparison = trimBlanks(comparison.first(found));
        say(u"UnlessText = '%1'"_qs.arg(unlessText));
        bool byNumber = kind->byNumber;
        const auto own = std::ranges::find_if(kindWords, [&](const KindWord &k) {
            return unlessText.startsWith(k.name, Qt::CaseInsensitive);
        });
        if (own != std::end(kindWords)) {
            byNumber = own->byNumber;
            unlessText = trimBlanks(unlessText.sliced(own->name.size()));
        }
        unlessText = StripQuotes(StripBraces(unlessText));
        say(u"UnlessByNumber = "_qs + (byNumber ? u"True"_qs : u"False"_qs));
        say(u"UnlessText = '%1'"_qs.arg(unlessText));
        unless.emplace(GetAbsoluteComparisonValues(unlessText), byNumber);
    }
    comparison = StripQuotes(StripBraces(comparison));
    say(u"ComparisonText = '%1'"_qs.arg(comparison));
    const TagTest test(GetAbsoluteComparisonValues(comparison), kind->byNumber);
    say(u"TagName$ = '%1'"_qs.arg(test.tag()));
    say(u"TagValue$ = '%1'"_qs.arg(test.value()));
    if (unless) {
        say(u"UnlessTagName$ = '%1'"_qs.arg(unless->tag()));
        say(u"UnlessTagValue$ = '%1'"_qs.arg(unless->value()));
    }

    const auto holds = [&](const TagTest &wanted, const clsSystemItem &item) {
        if (ignoreEmpty && item.TagItem(wanted.tag()).isEmpty()) {
            say(u"Ignoring empty tag, will NOT delete."_qs);
            return false;
        }
        return wanted.holds(item);
    };
    command.library.Items.removeIf([&](const clsSystemItem &item) {
        if (type != anyType && item.ItemType() != type)
            return false;
        if (echo == Echo::Full)
            say(item.FullName() + u"::"_qs + test.tag() + u'(' + item.TagItem(test.tag()) + u") <--> "_qs + test.description());
        if (!holds(test, item))
            return false;
        if (unless) {
            say(u"Will be Deleted Unless "_qs + unlessText.toString());
            if (holds(*unless, item)) {
                say(u"Saved From Deleting"_qs);
                return false;
            }
        }
        if (echo != Echo::None)
            command.log.tell(u"Deleting "_qs + item.FullName());
        return true;
    });
    return true;
}

struct CommandWord
{
    QStringView name;
    bool (*run)(const DataCommand &command);
};

static constexpr CommandWord commandWords[] = {
    {u"#clone", clone},
    {u"#delete", deleteItem},
    {u"#replacetags", changeTags<&clsSystemItem::TagListSegmentReplace>},
    {u"#mergetags", changeTags<&clsSystemItem::TagListSegmentInsert>},
    {u"#deletebytag", deleteByTag},
    {u"#deletecat", deleteCat},
    {u"#deleteallcats", deleteAllCats},
    {u"#deletefromgroup", deleteFromGroup},
};

void DoCommand(KIVSystem &library, QStringView line, LineLog &log)
{
    const qsizetype blank = line.indexOf(u' ');
    if (blank < 0)
        return;
    const CommandWord *known = findNamed(commandWords, line.first(blank));
    if (!known)
        return;
    const DataCommand command{library, trimBlanks(line.sliced(blank)), line, log};
    if (!known->run(command))
        log.write(u"Bad Command: "_qs + line.toString());
}
