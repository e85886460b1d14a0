#pragma once

#include "hostobject.h"

#include <QStringList>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>

class Prompts;

/// The last error of a script that nothing in the script caught.
struct ScriptReport
{
    int number = 0; ///< 0: none
    QString source;
    QString description; ///< with the name at fault, as "Variable is undefined: 'x'"
    QString text;        ///< the line of the script
    int line = 0;        ///< from 1
    int column = 0;      ///< from 1

    /// "Error 11: Division by zero in line 2"
    QString message() const;
};

/// Runs scripts. Give each run a host of its own: hosts share nothing.
///
///     ScriptHost host(prompts);
///     host.addObject(u"Char"_qs, makeShared<CharacterFacade>(character));
///     if (!host.addCode(text) || !host.run(u"main"_qs))
///         log(host.error().description);
///
/// A script reaches the objects added here and nothing else. The host must outlive all values that it
/// gave out.
class ScriptHost
{
public:
    explicit ScriptHost(Prompts &prompts);
    ~ScriptHost();
    ScriptHost(const ScriptHost &) = delete;
    ScriptHost &operator=(const ScriptHost &) = delete;

    /// Forgets all code, variables, objects and the last error.
    void reset();

    /// Scripts find the object under \a name, and, when \a membersAreGlobal, its members without a
    /// prefix, after all names of their own.
    void addObject(const QString &name, const Shared<Object> &object, bool membersAreGlobal = false);

    /// Adds a module: its procedures and classes join the earlier ones, then its statements run.
    /// False when it doesn't compile or stops with an error.
    bool addCode(const QString &code);

    /// Subs and functions in the order of their first lines, spelt as in the script.
    QStringList procedures() const;
    bool hasProcedure(QStringView name) const;

    /// Calls a procedure; nothing after an error. What it assigned to its ByRef parameters is in
    /// \a arguments afterwards.
    std::optional<Value> run(const QString &procedure, QList<Value> &arguments);
    std::optional<Value> run(const QString &procedure);
    std::optional<Value> evaluate(const QString &expression);

    const ScriptReport &error() const;
    void clearError();

    /// After each \a limit of running (not of waiting for the user), and after many messages, \a mayGoOn is
    /// asked; false ends the script. At first it is 10 seconds, and the prompts are asked. Without
    /// \a mayGoOn the script just ends.
    void setTimeLimit(std::chrono::milliseconds limit, std::function<bool()> mayGoOn);

private:
    class Private;
    std::unique_ptr<Private> d;
};
