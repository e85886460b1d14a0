#include "functions.h"

#include "interpreter.h"
#include "numbertext.h"
#include "prompts.h"
#include "storage.h"

namespace {

/// What GetRef gives: calling it calls the procedure.
class ProcedureReference final : public Object
{
public:
    ProcedureReference(Interpreter &interpreter, ScriptProcedure &procedure)
        : Object(&procedure), m_interpreter(interpreter), m_procedure(procedure)
    {
    }
    QString typeName() const override { return u"Object"_qs; }
    int memberPosition(QStringView) const override { return -1; }
    int defaultMember() const override { return 0; }
    Value read(int, Arguments &arguments) override { return m_interpreter.call(m_procedure, arguments); }
    void write(int, Arguments &, const Value &, bool) override { throw ScriptError(ScriptError::NoSuchMember); }

private:
    Interpreter &m_interpreter;
    ScriptProcedure &m_procedure;
};

class ErrorObject final : public HostObject<ErrorObject>
{
public:
    static constexpr const char *scriptName = "Object";
    static std::span<const HostMember<ErrorObject>> members();

    explicit ErrorObject(Interpreter &interpreter) : m_error(interpreter.error) { }

private:
    /// What is left out keeps the value it has from an earlier error.
    [[noreturn]] void raise(const Arguments &a)
    {
        const int number = numberOfResult(a.integer(0));
        if (number == 0 || number > 65535)
            throw ScriptError(ScriptError::InvalidCall);
        ScriptError failure(number, a.text(2, m_error.description), a.text(1, m_error.source));
        failure.helpFile = a.text(3, m_error.helpFile);
        failure.helpContext = a.integer(4, m_error.helpContext);
        throw failure;
    }

    ErrorRecord &m_error;
};

std::span<const HostMember<ErrorObject>> ErrorObject::members()
{
    using M = HostMember<ErrorObject>;
    using E = ErrorObject;
    // clang-format off
    static constexpr M members[] = {
        M::property("Number", [](E &e, Arguments &) { return Value::fromLong(e.m_error.number); },
                    [](E &e, Arguments &, const Value &v) { e.m_error.number = v.toInt(); }).standard(),
        M::property("Description", [](E &e, Arguments &) { return Value(e.m_error.description); },
                    [](E &e, Arguments &, const Value &v) { e.m_error.description = v.toText(); }),
        M::property("Source", [](E &e, Arguments &) { return Value(e.m_error.source); },
                    [](E &e, Arguments &, const Value &v) { e.m_error.source = v.toText(); }),
        M::property("HelpFile", [](E &e, Arguments &) { return Value(e.m_error.helpFile); },
                    [](E &e, Arguments &, const Value &v) { e.m_error.helpFile = v.toText(); }),
        M::property("HelpContext", [](E &e, Arguments &) { return Value::fromLong(e.m_error.helpContext); },
                    [](E &e, Arguments &, const Value &v) { e.m_error.helpContext = v.toInt(); }),
        M::method("Clear", 0, 0, [](E &e, Arguments &) { e.m_error = {}; return Value(); }),
        M::method("Raise", 1, 5, [](E &e, Arguments &a) -> Value { e.raise(a); }),
    };
    // clang-format on
    return members;
}

Value makeArray(Interpreter &, Arguments &a)
{
    Value result = Value::adoptArray(ArrayData::create(a.count()));
    for (int i = 0; i < a.count(); ++i)
        result.rawArray()->elements[i] = a[i];
    return result;
}

Value boundOf(const Value &array, int dimension, bool isUpper)
{
    if (array.isObject())
        return boundOf(defaultValue(array), dimension, isUpper);
    if (!array.isArray())
        throw ScriptError(ScriptError::TypeMismatch);
    const auto &extents = array.rawArray()->extents;
    if (dimension < 1 || dimension > int(extents.size()))
        throw ScriptError(ScriptError::SubscriptOutOfRange);
    return Value::fromLong(isUpper ? extents[dimension - 1] - 1 : 0);
}

/// What names a thing or is code: a number won't do.
QString textOnly(const Value &value)
{
    if (!value.isText())
        throw ScriptError(ScriptError::TypeMismatch);
    return value.toText();
}

Value isNumeric(Interpreter &, Arguments &a)
{
    Value value = a[0];
    if (value.isObject()) {
        if (!value.rawObject() || value.rawObject()->defaultMember() < 0)
            return false;
        value = defaultValue(value);
    }
    if (value.isText())
        return numberFromText(value.view()).has_value();
    return value.isEmpty() || (value.isNumber() && value.type() != Value::Date);
}

Value messageBox(Interpreter &interpreter, Arguments &a)
{
    const QString text = a.text(0), title = a.text(2, u"VBScript"_qs);
    const int style = a.integer(1, 0);
    Prompts &prompts = interpreter.prompts;
    const int buttons = style & 7;
    if (buttons == 0) {
        const int icon = style & 0x70;
        const auto severity = icon == 16 ? Prompts::Severity::Error
            : icon == 48                 ? Prompts::Severity::Warning
                                         : Prompts::Severity::Information;
        interpreter.askUser([&] {
            prompts.report(severity, text, title);
            return true;
        });
        return 1;
    }
    // The buttons' numbers for Yes, No and Cancel: OK/Cancel, Abort/Retry/Ignore, Yes/No/Cancel, Yes/No, Retry/Cancel.
    constexpr int results[][3] = {{1, 2, 2}, {4, 5, 3}, {6, 7, 2}, {6, 7, 7}, {4, 2, 2}};
    const QString captions[][3] = {{u"&OK"_qs, {}, u"&Cancel"_qs},
                                   {u"&Retry"_qs, u"&Ignore"_qs, u"&Abort"_qs},
                                   {u"&Yes"_qs, u"&No"_qs, u"&Cancel"_qs},
                                   {u"&Yes"_qs, u"&No"_qs, {}},
                                   {u"&Retry"_qs, {}, u"&Cancel"_qs}};
    if (buttons > 5)
        throw ScriptError(ScriptError::InvalidCall);
    const QString *caption = captions[buttons - 1];
    const Prompts::Answer answer = interpreter.askUser(
        [&] { return prompts.ask({text, title, caption[0], caption[1], caption[2]}); });
    return results[buttons - 1][int(answer)];
}

Value inputBox(Interpreter &interpreter, Arguments &a)
{
    const QString text = a.text(0), title = a.text(1, u"VBScript"_qs), proposed = a.text(2, {});
    const auto answer = interpreter.askUser([&] { return interpreter.prompts.askText(text, title, proposed); });
    return answer ? Value(*answer) : Value();
}

Value getReference(Interpreter &interpreter, Arguments &a)
{
    const GlobalName found = interpreter.program.find(interpreter.program.names.find(textOnly(a[0])));
    if (found.kind != GlobalName::Procedure)
        throw ScriptError(ScriptError::InvalidCall);
    return Value(makeShared<ProcedureReference>(interpreter, *interpreter.program.procedure(found.index)));
}

Value createObject(Interpreter &interpreter, Arguments &a)
{
    const QString name = a.text(0).toLower();
    if (name == u"scripting.dictionary")
        return Value(newDictionary(interpreter));
    if (name == u"vbscript.regexp")
        return Value(newRegExp());
    failWith(ScriptError::CannotCreateObject, a.text(0));
}

Value evaluate(Interpreter &interpreter, Arguments &a)
{
    const Value expression = defaultValue(a[0]);
    return expression.isText() ? interpreter.evaluate(expression.toText()) : expression;
}

/// Whether the system has a locale of that number: a language in the low ten bits, above them one of its countries.
bool isLocale(int number)
{
    struct Language
    {
        int number;
        int countries;
    };
    constexpr int languages = 0x93;
    constexpr Language severalCountries[] = {
        {0x01, 16}, {0x03, 2}, {0x04, 5}, {0x07, 5}, {0x09, 20}, {0x0A, 23}, {0x0C, 15}, {0x10, 2}, {0x13, 2},
        {0x14, 2},  {0x16, 2}, {0x18, 2}, {0x19, 2}, {0x1A, 12}, {0x1D, 2},  {0x20, 2},  {0x2C, 2}, {0x2E, 2},
        {0x32, 2},  {0x3B, 9}, {0x3C, 2}, {0x3E, 2}, {0x43, 2},  {0x45, 2},  {0x46, 2},  {0x49, 2}, {0x50, 3},
        {0x59, 2},  {0x5D, 2}, {0x5F, 2}, {0x61, 2}, {0x67, 2},  {0x6B, 3},  {0x73, 2},
    };
    const int language = number & 0x3FF, country = number >> 10;
    const auto known = std::ranges::find(severalCountries, language, &Language::number);
    return language >= 1 && language <= languages && country >= 1
        && country <= (known == std::end(severalCountries) ? 1 : known->countries);
}

Value setLocale(Interpreter &interpreter, Arguments &a)
{
    // Texts of numbers and dates stay the same everywhere, as other programs read them.
    const int old = interpreter.locale;
    const bool isName = a[0].isText() && !numberFromText(a[0].view()); // "en-us"
    const int wanted = isName ? 0 : a.integer(0, 0);
    if (wanted != 0 && !isLocale(wanted))
        throw ScriptError(ScriptError::UnknownLocale);
    interpreter.locale = wanted == 0 ? 1033 : wanted;
    return Value::fromLong(old);
}

// clang-format off
constexpr Builtin functions[] = {
    {"Array", 0, -1, makeArray},
    {"LBound", 1, 2, [](Interpreter &, Arguments &a) { return boundOf(a[0], a.integer(1, 1), false); }},
    {"UBound", 1, 2, [](Interpreter &, Arguments &a) { return boundOf(a[0], a.integer(1, 1), true); }},
    {"TypeName", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].typeName()); }},
    {"VarType", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].varType()); }},
    {"IsArray", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].isArray()); }},
    {"IsEmpty", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].isEmpty()); }},
    {"IsNull", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].isNull()); }},
    {"IsObject", 1, 1, [](Interpreter &, Arguments &a) { return Value(a[0].isObject()); }},
    {"IsNumeric", 1, 1, isNumeric},
    {"Err", 0, 0, [](Interpreter &i, Arguments &) { return Value(i.errorObject); }},
    {"MsgBox", 1, 5, messageBox},
    {"InputBox", 1, 7, inputBox},
    {"GetRef", 1, 1, getReference},
    {"CreateObject", 1, 2, createObject},
    {"GetObject", 0, 2, [](Interpreter &, Arguments &) -> Value { throw ScriptError(ScriptError::CannotCreateObject); }},
    {"Eval", 1, 1, evaluate, true},
    {"Execute", 1, 1, [](Interpreter &i, Arguments &a) { i.execute(textOnly(defaultValue(a[0]))); return Value(); }, true},
    {"ExecuteGlobal", 1, 1, [](Interpreter &i, Arguments &a) { i.executeGlobally(textOnly(defaultValue(a[0]))); return Value(); }, true},
    {"GetLocale", 0, 0, [](Interpreter &i, Arguments &) { return Value::fromLong(i.locale); }},
    {"SetLocale", 0, 1, setLocale},
    {"GetUILanguage", 0, 0, [](Interpreter &, Arguments &) { return Value::fromLong(1033); }},
    {"ScriptEngine", 0, 0, [](Interpreter &, Arguments &) { return Value(u"VBScript"_qs); }},
    {"ScriptEngineMajorVersion", 0, 0, [](Interpreter &, Arguments &) { return Value::fromLong(5); }},
    {"ScriptEngineMinorVersion", 0, 0, [](Interpreter &, Arguments &) { return Value::fromLong(8); }},
    {"ScriptEngineBuildVersion", 0, 0, [](Interpreter &, Arguments &) { return Value::fromLong(16384); }},
};
// clang-format on

} // namespace

std::span<const Builtin> systemFunctions() { return functions; }

Shared<Object> newErrorObject(Interpreter &interpreter) { return makeShared<ErrorObject>(interpreter); }

Shared<Object> newBuiltinObject(QStringView className) { return className == u"regexp" ? newRegExp() : Shared<Object>(); }
