// Directives that turn a source of names into one text, "Fire, Ice", and "#message(".

#include "calc/tagcondition.h"
#include "character.h"
#include "directivearguments.h"
#include "kivsystem.h"
#include "log.h"
#include "textdirectives.h"
#include "texts.h"
#include "traitprompts.h"

namespace {

/// How the entries of a list are written.
struct EntryForm
{
    bool quotes = false;
    bool doubledQuotes = false;
    bool parens = false;
    bool braces = false;
    bool outerQuotes = false;
    bool outerBraces = false;
    bool noPrefix = false;
    QString before{};
    QString after{};

    void readFlags(QStringView flags);
    QString entry(QString text) const;
};

struct Flag
{
    QStringView word;
    bool EntryForm::*member;
    bool value = true;
};

constexpr Flag flagWords[] = {
    {u"quotes", &EntryForm::quotes},
    {u"inquotes", &EntryForm::quotes},
    {u"noquotes", &EntryForm::quotes, false},
    {u"indoublequotes", &EntryForm::doubledQuotes},
    {u"indoubledquotes", &EntryForm::doubledQuotes},
    {u"parens", &EntryForm::parens},
    {u"parenit", &EntryForm::parens},
    {u"inparens", &EntryForm::parens},
    {u"inbraces", &EntryForm::braces},
    {u"masterquotes", &EntryForm::outerQuotes},
    {u"masterbraces", &EntryForm::outerBraces},
    {u"noprefix", &EntryForm::noPrefix},
};

void EntryForm::readFlags(QStringView flags)
{
    for (const QString &word : ParseToArray(flags, u",", Nesting::None)) {
        for (const Flag &flag : flagWords) {
            if (equalsNoCase(word, flag.word))
                this->*flag.member = flag.value;
        }
    }
}

QString EntryForm::entry(QString text) const
{
    const auto enclose = [&text](bool wanted, const QString &open, const QString &close) {
        if (wanted)
            text = open + text + close;
    };
    enclose(quotes, u"\""_qs, u"\""_qs);
    enclose(doubledQuotes, u"\"\""_qs, u"\"\""_qs);
    enclose(parens, u"("_qs, u")"_qs);
    enclose(braces, u"{"_qs, u"}"_qs);
    enclose(true, before, after);
    enclose(outerQuotes, u"\""_qs, u"\""_qs);
    enclose(outerBraces, u"{"_qs, u"}"_qs);
    return text;
}

/// "Colours, prepend(very ), flags(quotes)"
struct NamedList
{
    explicit NamedList(QStringView arguments);

    QString name;
    EntryForm form;
};

NamedList::NamedList(QStringView arguments)
{
    QStringList parts = ParseToArray(arguments, u",", Nesting::Quotes);
    for (QString &part : parts)
        part = StripQuotes(part).toString();
    const QString first = trimBlanks(parts.takeFirst()).toString();
    const ItemReference reference = ParseItemReference(first);
    name = reference.prefix.isEmpty() ? first : trimBlanks(reference.rest).toString();
    for (const Tag &item : ReturnTagItems(parts.join(u','))) {
        if (item.name == u"prepend")
            form.before = item.value;
        else if (item.name == u"append")
            form.after = item.value;
        else if (item.name == u"flags")
            form.readFlags(item.value);
    }
}

} // namespace

std::optional<QString> TextDirectives::buildList(Call &call)
{
    QStringList items;
    EntryForm form;
    for (const Tag &argument : ReturnTagItems(call.arguments)) {
        if (argument.name == u"list") {
            items = ParseToArray(argument.value, u",", Nesting::Quotes | Nesting::Braces);
        } else if (argument.name == u"flags") {
            form.readFlags(argument.value);
        } else if (argument.name == u"template") {
            static constexpr QStringView variable = u"%listitem%";
            if (const qsizetype at = argument.value.indexOf(variable, 0, Qt::CaseInsensitive); at >= 0) {
                form.before = argument.value.first(at);
                form.after = argument.value.sliced(at + variable.size());
            }
        }
    }
    for (QString &item : items)
        item = form.entry(unwrapped(item, DoubledQuotes::Anywhere));
    return call.before + items.join(u", ") + call.after;
}

std::optional<QString> TextDirectives::libraryList(Call &call)
{
    const NamedList list(call.arguments);
    QStringList entries;
    for (const clsRefItem &entry : m_character.library().Lists) {
        if (Caseless::equal(entry.Group, list.name))
            entries += list.form.entry(entry.Name);
    }
    return call.before + entries.join(u", ") + call.after;
}

std::optional<QString> TextDirectives::groupList(Call &call)
{
    const NamedList group(call.arguments);
    QStringList entries;
    for (const clsRefItem &member : m_character.library().Groups) {
        if (!Caseless::equal(member.Group, group.name))
            continue;
        const QString prefix = group.form.noPrefix ? QString() : PrefixFromType(member.ItemType) + u':';
        entries += group.form.entry(prefix + withExtension(member.Name, member.NameExt));
    }
    return call.before + entries.join(u", ") + call.after;
}

/// "skills where cat is combat, template(SK:%ListItem%)"
std::optional<QString> TextDirectives::characterList(Call &call)
{
    QStringList parts = ParseToArray(call.arguments, u",", allNesting);
    for (QString &part : parts)
        part = StripQuotes(part).toString();
    const QString condition = trimBlanks(parts.takeFirst()).toString().toLower();
    const TagCondition isWanted(condition);
    if (!isWanted.isWellFormed()) {
        const QString name = call.word == u"#buildselectlist(" ? u"#BuildSelectList"_qs : u"#BuildCharItemList"_qs;
        call.leftSome = true;
        LogWrite(u"%1 should be in this format: %1( <Type> where <tag> [ is | isnot | includes | excludes | listincludes | "
                 "listexcludes ] <tagvalue> , template( [some text]%ListItem%[more text] ))"_qs.replace(u"%1"_qs, name));
        LogWrite(u"This "_qs + name + u" was improperly defined, and could not be used: "_qs + call.asText());
        return call.before + call.asText() + call.after;
    }

    QString form = u"%ListItem%"_qs;
    for (const Tag &argument : ReturnTagItems(parts.join(u','))) {
        if (argument.name == u"template")
            form = argument.value;
    }
    QStringList entries;
    for (const clsItem &item : m_character.Items) {
        if (!isWanted.isMetBy(item))
            continue;
        QString entry = form;
        replaceVariable(entry, u"%ListItem%"_qs, item.FullName());
        entries += entry;
    }
    return call.before + entries.join(u", ") + call.after;
}

/// "#message(text, heading)". A copy that does nothing more stays in the text.
std::optional<QString> TextDirectives::message(Call &call)
{
    QStringList arguments = ParseToArray(call.arguments, u",", Nesting::Quotes);
    for (QString &argument : arguments) {
        argument = StripQuotes(argument).toString();
        UnescapeQuotes(argument);
    }
    ParagraphMarksToCRLF(arguments[0]);
    if (arguments.size() > 1)
        m_character.prompts().showMessage({{}, arguments[1], arguments[0]});
    else
        m_character.prompts().report(Prompts::Severity::Information, arguments[0]);
    return call.before + u"%%message%%("_qs + call.written + u')' + call.after;
}
