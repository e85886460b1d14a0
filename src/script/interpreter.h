#pragma once

#include "compiler.h"
#include "instance.h"
#include "scriptprogram.h"

#include <chrono>
#include <functional>
#include <map>
#include <memory>

class Prompts;

/// What Err shows.
struct ErrorRecord
{
    int number = 0;
    QString source;
    QString description;
    QString helpFile;
    int helpContext = 0;
};

/// Runs the code of one script host.
///
/// Each call has a window into one long stack of values. Its arguments stand first, put there by the
/// caller, then its variables and its temporaries. Above the newest window nothing owns anything.
class Interpreter
{
public:
    explicit Interpreter(Prompts &prompts);
    ~Interpreter();
    Interpreter(const Interpreter &) = delete;
    Interpreter &operator=(const Interpreter &) = delete;

    /// Declares what the module declares, then runs its statements.
    void addModule(const QString &text);
    /// Calls a procedure from outside the running code, or from a host object it has called.
    Value call(ScriptProcedure &procedure, Arguments &arguments, Instance *me = nullptr);
    /// Runs Class_Terminate. Its errors are nobody's.
    void terminate(Instance &instance) noexcept;

    // For Execute, ExecuteGlobal and Eval.
    void execute(const QString &text);
    Value evaluate(const QString &text);
    Value evaluateGlobally(const QString &text);
    void executeGlobally(const QString &text) { addModule(text); }

    void adopt(Container &container);
    void disown(Container &container);
    /// Deletes the object, later if this happens deep within the end of others.
    void bury(Container &container) noexcept;

    void setTimeLimit(std::chrono::milliseconds limit, std::function<bool()> mayGoOn);
    /// A message or question to the user. After many of them the user may end the script.
    template<class Ask>
    auto askUser(Ask ask)
    {
        if (m_answers >= mostAnswers)
            askToGoOn();
        const auto asked = std::chrono::steady_clock::now();
        auto answer = ask();
        const auto duration = std::chrono::steady_clock::now() - asked;
        m_started += duration; // doesn't count
        m_answers += duration > std::chrono::milliseconds(5); // else there is nobody to be bothered
        return answer;
    }

    ScriptProgram program;
    Prompts &prompts;
    ErrorRecord error;
    Shared<Object> errorObject;
    quint32 randomSeed = 0x50000;
    int locale = 1033;

private:
    using Extras = std::map<int, std::unique_ptr<Value>>;

    struct Activation
    {
        const Code *code;
        const Instruction *next;
        Value *base;
        Instance *me;
        Place result;
        bool resumesNext;
        bool isEntry; ///< returns to C++
        Extras *extras; ///< variables that Execute has made
    };

    void declare(ModuleSyntax &module, const std::shared_ptr<const Source> &source);
    void addClass(ClassSyntax &syntax, const std::shared_ptr<const Source> &source);
    Value runStatements(const Code &code, const Captures &captures, Instance *me);
    Value runGlobally(const QString &text, bool isExpression);
    Value runInside(const QString &text, bool isExpression);
    Value *outerVariable(int name, bool makes);

    const Code &codeOf(ScriptProcedure &procedure)
    {
        if (!procedure.code)
            procedure.code = compile(program, procedure);
        return *procedure.code;
    }
    void enter(const Code &code, Value *base, int count, Instance *me, Place result);
    void leave(int owned) noexcept;
    Value run();
    bool recover(ScriptError &failure);
    void record(const ScriptError &failure);
    Value *top() const;

    void checkClock();
    void askToGoOn();
    void makeInstance(Value &result, int className);

    // Parts of run() that are no matter of speed.
    QString nameOf(const Activation &frame, Place place) const;
    void concat(const Activation &frame, Value *const *areas, const Instruction &instruction);
    void startLoop(Value &variable, Value *bounds);
    bool isInLoop(const Value &variable, const Value *bounds) const;
    bool nextInLoop(Value &variable, Value *bounds);
    void startEach(Value &iterator, const Value &group);
    bool nextEach(Value &variable, Value &iterator);
    void allocate(Value &variable, const int *extents, int count);
    void reDim(Value &variable, const Value *extents, int count, bool preserves);
    void erase(Value &variable);
    void putElement(Value &container, Value *indices, int count, const Value &value, bool set);
    void referElement(const Activation &frame, Place place, Value &target, Value &lock, Value *indices, int count,
                      Value &container);
    Value elementOf(const Activation &frame, Place place, Value &container, Value *indices, int count);

    static constexpr int mostFrames = 20'000;
    static constexpr int mostValues = 1 << 20;
    static constexpr int mostNested = 200; ///< runs within runs, on the machine's own stack
    static constexpr int mostAnswers = 20;

    Value *m_values;
    std::unique_ptr<Activation[]> m_frames;
    int m_depth = 0;
    int m_nested = 0;
    Container *m_containers = nullptr;
    int m_burials = 0;
    std::vector<Container *> m_toBury;

    std::chrono::milliseconds m_limit{10'000};
    std::function<bool()> m_mayGoOn;
    std::chrono::steady_clock::time_point m_started;
    int m_patience = 0;
    int m_answers = 0; ///< that the user gave since the start or since letting the script go on
    bool m_isStopped = false;
};
