// "#choice(list(Fire=5, Ice=5), name(element))": the user ticks entries, and variables such as "%element%" all over
// the text take what was ticked.

#include "character.h"
#include "chooseitems.h"
#include "directivearguments.h"
#include "log.h"
#include "textdirectives.h"
#include "traitprompts.h"

#include <functional>

namespace {

using Entry = ChooseItems::Entry;

struct ChoiceArguments
{
    explicit ChoiceArguments(const QString &text);

    ChooseItems question;
    QString name{};

private:
    void readKeys(const QString &text);
    void readEntries(QStringView list, Nesting nesting, bool bracesToo);
    void readMethod(QStringView word);

    QList<Entry> m_entries;
    bool m_haveCosts = false;
};

ChoiceArguments::ChoiceArguments(const QString &text)
{
    question.number = {};
    if (text.contains(u"list(", Qt::CaseInsensitive))
        readKeys(text);
    else
        readEntries(text, Nesting::Quotes | Nesting::Parens, false);
    if (question.number.least == 0 && question.number.most == 0)
        question.number = {1, 1};
    if (name.isEmpty())
        name = u"choice"_qs;
}

void ChoiceArguments::readEntries(QStringView list, Nesting nesting, bool bracesToo)
{
    m_entries.clear();
    m_haveCosts = false;
    for (const QString &part : ParseToArray(list, u",", nesting)) {
        const QStringList textAndCost = ParseToArray(part, u"=", nesting);
        Entry entry;
        if (bracesToo) {
            entry.text = unwrapped(textAndCost[0], DoubledQuotes::Anywhere);
        } else {
            entry.text = StripQuotes(textAndCost[0]).toString();
            UnescapeQuotes(entry.text);
        }
        if (textAndCost.size() > 1) {
            entry.cost = Money::fromLeadingNumber(textAndCost[1]);
            m_haveCosts = true;
        }
        m_entries += entry;
    }
    question.setEntries(m_entries, m_haveCosts);
}

void ChoiceArguments::readMethod(QStringView word)
{
    static constexpr struct
    {
        QStringView word;
        bool number;
        bool cost;
    } methods[] = {
        {u"bynumber", true, false}, {u"bynum", true, false}, {u"num", true, false},    {u"number", true, false},
        {u"bycount", true, false},  {u"count", true, false}, {u"bycost", false, true}, {u"cost", false, true},
        {u"byboth", true, true},    {u"both", true, true},
    };
    for (const auto &method : methods) {
        if (word.compare(method.word, Qt::CaseInsensitive) == 0) {
            question.testsNumber = method.number;
            question.testsCost = method.cost;
        }
    }
}

void ChoiceArguments::readKeys(const QString &text)
{
    QStringList aliases;
    std::array<QStringList, 5> alternates;
    QList<int> ticked;
    for (const Tag &key : ReturnTagItems(text)) {
        const auto texts = [&key] {
            QStringList list = ParseToArray(key.value, u",", allNesting);
            for (QString &entry : list)
                entry = unwrapped(entry, DoubledQuotes::Anywhere);
            return list;
        };
        if (key.name == u"list") {
            readEntries(key.value, allNesting, true);
        } else if (key.name == u"aliaslist") {
            aliases = texts();
        } else if (key.name.size() == 8 && key.name.startsWith(u"alt") && key.name.endsWith(u"list") && key.name[3] >= u'1'
                   && key.name[3] <= u'5') {
            alternates[key.name[3].unicode() - u'1'] = texts();
        } else if (key.name == u"default") {
            ticked.clear();
            for (const QString &number : ParseToArray(key.value, u",", Nesting::Quotes | Nesting::Parens))
                ticked += toInt(leadingNumber(number));
        } else if (key.name == u"picksallowed") {
            question.number.read(key.value);
        } else if (key.name == u"totalcost") {
            question.cost.read(key.value);
        } else if (key.name == u"method") {
            readMethod(key.value);
        } else if (key.name == u"name") {
            name = key.value.toLower();
        } else if (key.name == u"title" && !key.value.isEmpty()) {
            question.title = key.value;
        } else if (key.name == u"text" && !key.value.isEmpty()) {
            question.text = key.value;
        }
    }
    for (int i = 0; i < m_entries.size(); ++i) {
        m_entries[i].alias = aliases.value(i);
        for (int j = 0; j < 5; ++j)
            m_entries[i].alternates[j] = alternates[j].value(i);
    }
    question.setEntries(m_entries, m_haveCosts);
    question.tickEntries(ticked);
}

QStringList textsOf(const QList<Entry> &entries, const std::function<QString(const Entry &)> &text)
{
    QStringList result;
    for (const Entry &entry : entries)
        result += text(entry);
    return result;
}

} // namespace

std::optional<QString> TextDirectives::choice(Call &call)
{
    ChoiceArguments arguments(call.arguments);
    ChooseItems &question = arguments.question;
    if (m_character.ResponseCount() > 0) {
        // A prepared answer counts whatever the limits are.
        const QString response = m_character.PopResponse();
        QList<int> numbers;
        for (const QString &number : ParseToArray(response, u",", Nesting::None))
            numbers += toInt(leadingNumber(number));
        question.tickEntries(numbers);
    } else {
        if (question.rows().isEmpty())
            LogWrite(u"There is nothing to choose from: "_qs + call.asText(), LogKind::Warning);
        else if (question.testsNumber && question.number.least > question.rows().size() && !question.number.accepts(0))
            LogWrite(u"There are fewer entries than must be chosen: "_qs + call.asText(), LogKind::Warning);
        if (!m_character.prompts().chooseItems(question) || !question.canAccept()) {
            m_isCancelled = true;
            return {};
        }
    }
    QStringList numbers;
    for (const ChooseItems::Row &row : question.rows()) {
        if (row.isTicked)
            numbers += QString::number(row.entry);
    }
    m_character.answersGiven += numbers.join(u',');

    const QList<Entry> ticked = question.entries(true);
    const QList<Entry> others = question.entries(false);
    const auto text = [](const Entry &entry) { return entry.text; };
    const auto alias = [](const Entry &entry) { return entry.alias; };
    const auto cost = [](const Entry &entry) { return entry.cost.toText(); };
    const auto alternate = [](int i) { return [i](const Entry &entry) { return entry.alternates[i]; }; };
    const QStringList texts = textsOf(ticked, text);
    const QStringList aliases = textsOf(ticked, alias);
    const QStringList costs = textsOf(ticked, cost);

    QString result = call.remaining();
    const auto fill = [&](const QString &variable, const QString &value) {
        replaceVariable(result, u'%' + arguments.name + variable + u'%', value);
    };
    // "%element2alias%", but "%elementcost2%"
    const auto fillNumbered = [&](const QStringList &values, const QString &before, const QString &after) {
        for (int i = 0; i < values.size(); ++i)
            fill(before + QString::number(i + 1) + after, values[i]);
    };
    const auto clearNumbered = [&](const QString &before, const QString &after) {
        for (int i = int(ticked.size()); i <= 9; ++i)
            fill(before + QString::number(i) + after, {});
    };

    fill({}, texts.value(0));
    fill(u"cost"_qs, costs.value(0));
    fill(u"alias"_qs, aliases.value(0));
    fillNumbered(texts, {}, {});
    fillNumbered(aliases, {}, u"alias"_qs);
    fillNumbered(costs, u"cost"_qs, {});
    for (int i = 0; i < 5; ++i)
        fillNumbered(textsOf(ticked, alternate(i)), {}, u"alt%1"_qs.arg(i + 1));
    clearNumbered({}, {});
    clearNumbered({}, u"alias"_qs);
    clearNumbered(u"cost"_qs, {});
    fill(u"list"_qs, CreateListFromStringArray(texts));
    fill(u"aliaslist"_qs, CreateListFromStringArray(aliases));
    for (int i = 0; i < 5; ++i)
        fill(u"alt%1list"_qs.arg(i + 1), CreateListFromStringArray(textsOf(ticked, alternate(i))));
    fill(u"costlist"_qs, CreateListFromStringArray(costs));
    fill(u"notlist"_qs, CreateListFromStringArray(textsOf(others, text)));
    fill(u"aliasnotlist"_qs, CreateListFromStringArray(textsOf(others, alias)));
    fill(u"costnotlist"_qs, CreateListFromStringArray(textsOf(others, cost)));
    return result;
}
