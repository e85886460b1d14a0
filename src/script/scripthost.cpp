#include "scripthost.h"

#include "functions.h"
#include "interpreter.h"
#include "prompts.h"

class ScriptHost::Private
{
public:
    explicit Private(Prompts &prompts) : prompts(prompts) { }

    void reset()
    {
        interpreter = std::make_unique<Interpreter>(prompts);
        interpreter->errorObject = newErrorObject(*interpreter);
        interpreter->setTimeLimit(limit, mayGoOn);
        report = {};
    }

    /// Runs \a work and turns what nobody caught into the report.
    template<class Work>
    bool guarded(Work work)
    {
        report = {};
        try {
            work();
            return true;
        } catch (const ScriptError &error) {
            report.number = error.number;
            report.description = error.shownDescription();
            if (!error.subject.isEmpty())
                report.description += u": '"_qs + error.subject + u'\'';
            report.source = error.shownSource();
            report.line = error.line;
            report.column = error.column;
            report.text = error.lineText;
        } catch (const std::exception &) {
            report.number = ScriptError::OutOfMemory;
            report.description = errorText(report.number);
        }
        return false;
    }

    Prompts &prompts;
    std::unique_ptr<Interpreter> interpreter;
    std::chrono::milliseconds limit{10'000};
    std::function<bool()> mayGoOn;
    ScriptReport report;
};

ScriptHost::ScriptHost(Prompts &prompts) : d(std::make_unique<Private>(prompts))
{
    d->mayGoOn = [&prompts] {
        return prompts.confirm(u"The script has not finished yet. Let it go on?"_qs) == Prompts::Answer::Yes;
    };
    d->reset();
}

ScriptHost::~ScriptHost() = default;

void ScriptHost::reset() { d->reset(); }

void ScriptHost::addObject(const QString &name, const Shared<Object> &object, bool membersAreGlobal)
{
    ScriptProgram &program = d->interpreter->program;
    program.addHostObject(program.names.find(name), object, membersAreGlobal);
}

bool ScriptHost::addCode(const QString &code)
{
    return d->guarded([&] { d->interpreter->addModule(code); });
}

QStringList ScriptHost::procedures() const
{
    QStringList names;
    for (const ScriptProcedure *procedure : d->interpreter->program.procedures())
        names.append(d->interpreter->program.names.spelling(procedure->syntax->name));
    return names;
}

bool ScriptHost::hasProcedure(QStringView name) const
{
    ScriptProgram &program = d->interpreter->program;
    return program.find(program.names.find(name)).kind == GlobalName::Procedure;
}

std::optional<Value> ScriptHost::run(const QString &procedure, QList<Value> &arguments)
{
    std::optional<Value> result;
    d->guarded([&] {
        ScriptProgram &program = d->interpreter->program;
        const GlobalName found = program.find(program.names.find(procedure));
        if (found.kind != GlobalName::Procedure)
            throw ScriptError(ScriptError::InvalidCall);
        Arguments passed(arguments.data(), int(arguments.size()));
        result = d->interpreter->call(*program.procedure(found.index), passed);
    });
    return result;
}

std::optional<Value> ScriptHost::run(const QString &procedure)
{
    QList<Value> none;
    return run(procedure, none);
}

std::optional<Value> ScriptHost::evaluate(const QString &expression)
{
    std::optional<Value> result;
    d->guarded([&] { result = d->interpreter->evaluateGlobally(expression); });
    return result;
}

QString ScriptReport::message() const
{
    return u"Error %1: %2 in line %3"_qs.arg(QString::number(number), description, QString::number(line));
}

const ScriptReport &ScriptHost::error() const { return d->report; }

void ScriptHost::clearError() { d->report = {}; }

void ScriptHost::setTimeLimit(std::chrono::milliseconds limit, std::function<bool()> mayGoOn)
{
    d->limit = limit;
    d->mayGoOn = std::move(mayGoOn);
    d->interpreter->setTimeLimit(d->limit, d->mayGoOn);
}
