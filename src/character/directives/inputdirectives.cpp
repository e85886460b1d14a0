// Directives that ask for a text: "#input(How tall?, 180)".

#include "character.h"
#include "directivearguments.h"
#include "log.h"
#include "textdirectives.h"
#include "traitprompts.h"

static QStringList argumentsOf(QStringView text)
{
    QStringList arguments = ParseToArray(text, u",", Nesting::Quotes | Nesting::Braces);
    for (QString &argument : arguments)
        argument = unwrapped(argument, DoubledQuotes::Stay);
    return arguments;
}

std::optional<QString> TextDirectives::ask(const Question &question)
{
    QString answer;
    if (m_character.ResponseCount() > 0) {
        answer = m_character.PopResponse();
    } else if (const auto typed = m_character.prompts().askText(question.text, question.title, question.proposed)) {
        answer = *typed;
        if (answer.isEmpty())
            m_character.prompts().report(Prompts::Severity::Information,
                                         u"Nothing was entered, so this isn't added. Please try again."_qs, question.title);
    }
    const bool isUsable = hasPairedParens(answer);
    if (!isUsable) {
        m_character.prompts().report(
            Prompts::Severity::Warning,
            u"You entered a mismatched number of parenthesis, which is not allowed. Please try again."_qs);
    }
    if (answer.isEmpty() || !isUsable) {
        m_isCancelled = true;
        return {};
    }
    m_character.answersGiven += answer;
    return answer;
}

std::optional<QString> TextDirectives::refuse(const Call &call, QStringView name)
{
    LogWrite(u"Improper #%1 directive: "_qs.arg(name) + call.whole);
    m_isCancelled = true;
    return {};
}

std::optional<QString> TextDirectives::input(Call &call)
{
    const QStringList arguments = argumentsOf(call.arguments);
    Question question;
    if (arguments.size() <= 3) {
        question.text = arguments[0];
        question.proposed = arguments.value(1);
        question.title = arguments.value(2, question.title);
    }
    if (question.text.isEmpty())
        question.text = u"Please enter value:"_qs;
    const std::optional<QString> answer = ask(question);
    if (!answer)
        return {};
    QString text = call.remaining();
    replaceVariable(text, u"%input%"_qs, *answer);
    return text;
}

std::optional<QString> TextDirectives::inputReplace(Call &call)
{
    QStringList arguments = argumentsOf(call.arguments);
    if (arguments.size() == 1)
        arguments.prepend(u"Please enter value:"_qs);
    if (arguments.size() > 4 || arguments[1].isEmpty())
        return refuse(call, u"InputReplace");
    Question question{arguments[0], arguments.value(2)};
    question.title = arguments.value(3, question.title);
    const std::optional<QString> answer = ask(question);
    if (!answer)
        return {};
    QString text = call.remaining();
    replaceVariable(text, arguments[1], *answer);
    return text;
}

std::optional<QString> TextDirectives::askForTag(Call &call, bool keepsValue)
{
    const QStringList arguments = argumentsOf(call.arguments);
    if (arguments.size() < 2 || arguments.size() > 4)
        return refuse(call, keepsValue ? u"InputToTag" : u"InputToTagReplace");
    const QString tag = arguments[1].toLower();
    QString text = call.remaining();
    if (keepsValue && !ReturnTagValue(tag, text).isEmpty())
        return text;
    Question question{arguments[0], arguments.value(2)};
    question.title = arguments.value(3, question.title);
    const std::optional<QString> answer = ask(question);
    if (!answer)
        return {};

    const QString item = u',' + tag + u'(';
    const qsizetype value = text.contains(item) ? text.indexOf(item, 0, Qt::CaseInsensitive) + item.size() : -1;
    const qsizetype length = value < 0 ? -1 : MatchingParen(QStringView(text).sliced(value));
    if (length < 0)
        return text + item + *answer + u')';
    return text.replace(value, length, *answer);
}
