#pragma once

#include <QStringList>

#include <optional>
#include <span>

class KIVCharacter;

/// Runs the directives in a tag text: "#list(Colours)" in ",notes(One of #list(Colours))" gives way to the names of
/// that list. Arguments can hold directives themselves, which run first.
///
/// Each directive works on the first occurrence of its own word, wherever the scan met it, and after each that
/// has run the text is scanned from its start. Data files rely on the order that follows from this.
class TextDirectives
{
public:
    /// A directive whose arguments mention a protected word stays in the text, for a later run.
    TextDirectives(KIVCharacter &character, const QStringList &protectedWords)
        : m_character(character), m_protectedWords(protectedWords)
    {
    }

    /// "#input(" and its kin, as far as no other directive stands before them.
    void runInputs(QString &text);
    /// Lists, choices and messages.
    void run(QString &text);
    /// "#buildselectlist(", in the tags that let the user select traits.
    void runSelectLists(QString &text);

    /// The user cancelled one of the questions.
    bool isCancelled() const { return m_isCancelled; }

private:
    struct Call
    {
        QStringView word; ///< "#list("
        QString before{};
        QString arguments{};
        QString after{};
        QString written{};    ///< the arguments before their own directives ran
        QString whole{};      ///< the text with the directive as it was then
        bool leftSome = false; ///< a directive stays in the text for later

        QString remaining() const { return before + after; }
        QString asText() const { return word.toString() + arguments + u')'; }
    };
    /// Returns the new text, or nothing if it stays as it is.
    using Handler = std::optional<QString> (TextDirectives::*)(Call &call);
    struct Directive
    {
        QStringView word;
        Handler handler;
    };
    static const Directive inputDirectives[];
    static const Directive ordinaryDirectives[];
    static const Directive selectDirectives[];

    bool scan(QString &text, std::span<const Directive> directives);
    std::optional<Call> firstCall(QString &text, QStringView word) const;
    void execute(QString &text, Call &call, Handler handler);
    void replaceVariable(QString &text, const QString &variable, const QString &value) const;

    struct Question
    {
        QString text;
        QString proposed{};
        QString title = QStringLiteral("KIV Input");
    };
    std::optional<QString> ask(const Question &question);
    std::optional<QString> refuse(const Call &call, QStringView name);
    std::optional<QString> input(Call &call);
    std::optional<QString> inputReplace(Call &call);
    std::optional<QString> inputToTag(Call &call) { return askForTag(call, true); }
    std::optional<QString> inputToTagReplace(Call &call) { return askForTag(call, false); }
    std::optional<QString> askForTag(Call &call, bool keepsValue);

    std::optional<QString> buildList(Call &call);
    std::optional<QString> libraryList(Call &call);
    std::optional<QString> groupList(Call &call);
    std::optional<QString> characterList(Call &call);
    std::optional<QString> message(Call &call);
    std::optional<QString> choice(Call &call);

    KIVCharacter &m_character;
    QStringList m_protectedWords;
    bool m_isCancelled = false;
    bool m_isEndless = false;
    int m_depth = 0;
    int m_rescans = 0;
};
