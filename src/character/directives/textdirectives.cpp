#include "textdirectives.h"

#include "character.h"
#include "log.h"
#include "texts.h"
#include "textsplitter.h"

#include <QVarLengthArray>

// What keeps a text that brings itself along from growing for ever.
static constexpr int mostRescans = 1000; // of one text
static constexpr int mostRescansOfAll = 10'000;
static constexpr int deepestNesting = 100;
static constexpr qsizetype longestText = 1'000'000;

const TextDirectives::Directive TextDirectives::inputDirectives[] = {
    {u"#input(", &TextDirectives::input},
    {u"#inputreplace(", &TextDirectives::inputReplace},
    {u"#inputtotag(", &TextDirectives::inputToTag},
    {u"#inputtotagreplace(", &TextDirectives::inputToTagReplace},
};

const TextDirectives::Directive TextDirectives::ordinaryDirectives[] = {
    {u"#buildlist(", &TextDirectives::buildList},
    {u"#list(", &TextDirectives::libraryList},
    {u"#grouplist(", &TextDirectives::groupList},
    {u"#buildcharitemlist(", &TextDirectives::characterList},
    {u"#message(", &TextDirectives::message},
    {u"#choice(", &TextDirectives::choice},
    {u"#choicelist(", &TextDirectives::choice},
};

const TextDirectives::Directive TextDirectives::selectDirectives[] = {
    {u"#buildselectlist(", &TextDirectives::characterList},
};

void TextDirectives::runInputs(QString &text)
{
    scan(text, inputDirectives);
}

void TextDirectives::run(QString &text)
{
    scan(text, ordinaryDirectives);
}

void TextDirectives::runSelectLists(QString &text)
{
    scan(text, selectDirectives);
}

/// Words that mean something when the trait is complete, or within certain tags.
static bool isForLater(const QString &candidate)
{
    static constexpr QStringView words[] = {u"#buildit",   u"#buildcombo", u"#codes",          u"#edit",
                                            u"#donotown", u"#noneeds",    u"#buildselectlist"};
    return candidate.startsWith(u"#)") || std::ranges::any_of(words, [&](QStringView word) { return candidate.contains(word); });
}

/// Returns the directives that were left for later, each with a comma before it.
QString TextDirectives::scan(QString &text, std::span<const Directive> directives)
{
    const bool isOrdinary = directives.data() == ordinaryDirectives;
    QString notHandled;
    QStringList unknown;
    int rescans = 0;
    for (qsizetype at = 0;;) {
        // "#" up to the next "(", whatever stands between.
        const qsizetype start = text.indexOf(u'#', at);
        at = start < 0 ? -1 : text.indexOf(u'(', start);
        if (at < 0)
            break;
        const QString candidate = text.sliced(start, at - start + 1).toLower();
        const auto directive = std::ranges::find(directives, candidate, &Directive::word);
        if (directive == directives.end()) {
            if (!isOrdinary)
                break;
            if (!isForLater(candidate))
                unknown += candidate;
        } else if (const QString left = execute(text, *directive); !left.isEmpty()) {
            notHandled += u',' + left;
        } else {
            if (isTooMuch(text, ++rescans))
                break;
            at = 0;
            notHandled.clear();
            unknown.clear();
        }
        if (m_isCancelled)
            break;
    }
    for (const QString &candidate : unknown)
        LogWrite(u"Unknown directive: "_qs + candidate);
    return notHandled;
}

bool TextDirectives::isTooMuch(const QString &text, int rescans)
{
    if (rescans < mostRescans && ++m_rescans < mostRescansOfAll && text.size() < longestText)
        return false;
    LogWrite(u"The directives of a trait bring themselves along without end; the rest was left out: "_qs + text.first(std::min<qsizetype>(text.size(), 200)),
             LogKind::Warning);
    return true;
}

/// The first occurrence of the word whose parenthesis is closed.
std::optional<TextDirectives::Call> TextDirectives::firstCall(const QString &text, QStringView word)
{
    QVarLengthArray<qsizetype, 32> open;
    qsizetype first = -1;
    qsizetype end = -1;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'(') {
            open.append(i);
        } else if (text[i] == u')' && !open.isEmpty()) {
            const qsizetype paren = open.last();
            open.removeLast();
            if ((first < 0 || paren < first) && QStringView(text).first(paren + 1).endsWith(word, Qt::CaseInsensitive)) {
                first = paren;
                end = i;
            }
        }
    }
    if (first < 0)
        return {};
    return Call{word, text.first(first + 1 - word.size()), text.sliced(first + 1, end - first - 1), text.sliced(end + 1)};
}

/// Returns what was left in the text.
QString TextDirectives::execute(QString &text, const Directive &directive)
{
    std::optional<Call> call = firstCall(text, directive.word);
    if (!call)
        return directive.word.toString(); // none is ever closed
    for (const QString &word : m_protectedWords) {
        if (call->arguments.contains(word, Qt::CaseInsensitive)) {
            text = call->before + call->asText() + call->after;
            return call->asText();
        }
    }
    call->written = call->arguments;
    if (m_depth < deepestNesting) {
        ++m_depth;
        call->notHandled = scan(call->arguments, ordinaryDirectives);
        --m_depth;
    } else {
        LogWrite(u"Directives are nested too deeply: %1"_qs.arg(directive.word), LogKind::Warning);
    }
    if (const std::optional<QString> result = (this->*directive.handler)(*call))
        text = *result;
    return call->notHandled;
}

void TextDirectives::replaceVariable(QString &text, const QString &variable, const QString &value) const
{
    if (value.size() > variable.size() && text.count(variable, Qt::CaseInsensitive) * value.size() > longestText)
        LogWrite(u"The value for %1 is too long to be put into the text."_qs.arg(variable), LogKind::Warning);
    else
        ReplaceNoCase(text, variable, value);
}
