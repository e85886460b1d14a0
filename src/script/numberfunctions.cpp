#include "functions.h"

#include "datetime.h"
#include "interpreter.h"
#include "numbertext.h"

#include <QTime>

#include <bit>
#include <cmath>

namespace {

Value real(double number)
{
    if (!std::isfinite(number))
        throw ScriptError(ScriptError::Overflow);
    return number;
}

/// Texts count as Double here, Empty and Boolean as Integer. Null stays Null.
Value asNumber(const Value &value)
{
    if (value.isText())
        return value.toDouble();
    if (value.isEmpty() || value.type() == Value::Boolean)
        return value.toInt();
    if (!value.isNull() && !value.isNumber())
        throw ScriptError(ScriptError::TypeMismatch);
    return value;
}

Value numberAt(const Arguments &arguments) { return asNumber(defaultValue(arguments[0])); }

Value absolute(Interpreter &, Arguments &a)
{
    const Value number = numberAt(a);
    return !number.isNull() && number.toDouble() < 0 ? negated(number) : number;
}

Value signOf(Interpreter &, Arguments &a)
{
    const double number = numberAt(a).toDouble();
    return number < 0 ? -1 : number > 0;
}

Value whole(Arguments &a, double (*cut)(double))
{
    const Value number = numberAt(a);
    switch (number.type()) {
    case Value::Single: return Value::fromSingle(float(cut(number.rawDouble())));
    case Value::Double: return cut(number.rawDouble());
    case Value::Date: return Value::fromDate(cut(number.rawDouble()));
    case Value::Currency: return Value::fromCurrency(qint64(cut(double(number.rawCurrency()) / 10000)) * 10000);
    default: return number;
    }
}

Value rounded(Interpreter &, Arguments &a)
{
    const int digits = a.integer(1, 0);
    if (digits < 0)
        throw ScriptError(ScriptError::InvalidCall);
    const Value value = defaultValue(a[0]);
    if (value.type() == Value::Boolean)
        return value;
    const Value number = asNumber(value);
    if (number.type() == Value::Currency) {
        const double scale = std::pow(10, std::max(0, 4 - digits));
        return Value::fromCurrency(qint64(roundHalfEven(double(number.rawCurrency()) / scale) * scale));
    }
    if (number.type() != Value::Double && number.type() != Value::Single)
        return number;
    const double scale = std::pow(10, std::min(digits, 22));
    const double scaled = number.rawDouble() * scale;
    const double result = std::abs(scaled) < 1e15 ? roundHalfEven(scaled) / scale : number.rawDouble();
    return number.type() == Value::Single ? Value::fromSingle(float(result)) : Value(result);
}

/// The argument of a conversion function.
Value given(const Arguments &arguments)
{
    const Value value = defaultValue(arguments[0]);
    if (value.isNull())
        throw ScriptError(ScriptError::InvalidNull);
    return value;
}

Value toInteger(Interpreter &, Arguments &a)
{
    const int number = given(a).toInt();
    if (number != qint16(number))
        throw ScriptError(ScriptError::Overflow);
    return number;
}

Value toByte(Interpreter &, Arguments &a)
{
    const Value value = given(a);
    const int number = value.type() == Value::Boolean ? value.rawLong() & 255 : value.toInt(); // True has all bits set
    if (number != quint8(number))
        throw ScriptError(ScriptError::Overflow);
    return Value::fromByte(quint8(number));
}

Value toSingle(Interpreter &, Arguments &a)
{
    const double number = given(a).toDouble();
    if (!std::isfinite(float(number)))
        throw ScriptError(ScriptError::Overflow);
    return Value::fromSingle(float(number));
}

Value toBoolean(Interpreter &, Arguments &a) { return given(a).toBool(); }

Value toText(Interpreter &, Arguments &a)
{
    const Value value = given(a);
    return value.isText() ? value : Value(value.toText());
}

Value root(Interpreter &, Arguments &a)
{
    const double number = a.number(0);
    if (number < 0)
        throw ScriptError(ScriptError::InvalidCall);
    return std::sqrt(number);
}

Value logarithm(Interpreter &, Arguments &a)
{
    const double number = a.number(0);
    if (number <= 0)
        throw ScriptError(ScriptError::InvalidCall);
    return std::log(number);
}

/// The generator that script writers know, so that a seed gives the same numbers.
Value random(Interpreter &interpreter, Arguments &a)
{
    quint32 &seed = interpreter.randomSeed;
    const double argument = a.number(0, 1);
    if (argument < 0) {
        const quint32 bits = std::bit_cast<quint32>(float(argument));
        seed = (bits + (bits >> 24)) & 0xFFFFFF;
    }
    if (argument != 0)
        seed = (seed * 0x43FD43FDu + 0xC39EC3u) & 0xFFFFFF;
    return Value::fromSingle(float(seed) / 16777216);
}

Value randomize(Interpreter &interpreter, Arguments &a)
{
    const double source = a.number(0, QTime::currentTime().msecsSinceStartOfDay() / 1000.0);
    const quint32 bits = quint32(std::bit_cast<quint64>(source) >> 32);
    const quint32 mixed = ((bits & 0xFFFF) ^ (bits >> 16)) << 8;
    interpreter.randomSeed = (interpreter.randomSeed & 0xFF0000FFu) | mixed;
    return {};
}

Value colour(Interpreter &, Arguments &a)
{
    int result = 0;
    for (int i = 2; i >= 0; --i) {
        const int part = a.integer(i);
        if (part < 0)
            throw ScriptError(ScriptError::InvalidCall);
        result = result << 8 | std::min(part, 255);
    }
    return Value::fromLong(result);
}

constexpr Builtin functions[] = {
    {"Abs", 1, 1, absolute},
    {"Sgn", 1, 1, signOf},
    {"Int", 1, 1, [](Interpreter &, Arguments &a) { return whole(a, std::floor); }},
    {"Fix", 1, 1, [](Interpreter &, Arguments &a) { return whole(a, std::trunc); }},
    {"Round", 1, 2, rounded},
    {"CInt", 1, 1, toInteger},
    {"CLng", 1, 1, [](Interpreter &, Arguments &a) { return Value::fromLong(given(a).toInt()); }},
    {"CByte", 1, 1, toByte},
    {"CSng", 1, 1, toSingle},
    {"CDbl", 1, 1, [](Interpreter &, Arguments &a) { return Value(given(a).toDouble()); }},
    {"CCur", 1, 1, [](Interpreter &, Arguments &a) { return Value::fromCurrency(given(a).toCurrency()); }},
    {"CBool", 1, 1, toBoolean},
    {"CDate", 1, 1, [](Interpreter &, Arguments &a) { return Value::fromDate(given(a).toDate()); }},
    {"CStr", 1, 1, toText},
    {"Sqr", 1, 1, root},
    {"Exp", 1, 1, [](Interpreter &, Arguments &a) { return real(std::exp(a.number(0))); }},
    {"Log", 1, 1, logarithm},
    {"Sin", 1, 1, [](Interpreter &, Arguments &a) { return real(std::sin(a.number(0))); }},
    {"Cos", 1, 1, [](Interpreter &, Arguments &a) { return real(std::cos(a.number(0))); }},
    {"Tan", 1, 1, [](Interpreter &, Arguments &a) { return real(std::tan(a.number(0))); }},
    {"Atn", 1, 1, [](Interpreter &, Arguments &a) { return real(std::atan(a.number(0))); }},
    {"Rnd", 0, 1, random},
    {"Randomize", 0, 1, randomize, false, true},
    {"RGB", 3, 3, colour},
};

} // namespace

std::span<const Builtin> numberFunctions() { return functions; }
