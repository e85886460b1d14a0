#include "datetime.h"
#include "hostobject.h"
#include "numbertext.h"
#include "operators.h"
#include "storage.h"

#include <cmath>

namespace {

// By Value::Type. VarType adds 8192 for arrays, whose elements are always Variants.
struct TypeFacts
{
    const char16_t *name;
    int varType;
};
constexpr TypeFacts typeFacts[] = {
    {u"Empty", 0},  {u"Null", 1},         {u"Boolean", 11}, {u"Byte", 17}, {u"Integer", 2}, {u"Long", 3},
    {u"Single", 4}, {u"Double", 5},       {u"Currency", 6}, {u"Date", 7},  {u"Error", 10},  {u"Empty", 0},
    {u"String", 8}, {u"Variant()", 8204}, {u"Object", 9},   {u"Empty", 0}, {u"Empty", 0},
};

int wholeFromDouble(double number)
{
    const double rounded = roundHalfEven(number);
    if (!(rounded >= -2147483648.0 && rounded <= 2147483647.0))
        throw ScriptError(ScriptError::Overflow);
    return int(rounded);
}

double numberOf(QStringView text)
{
    const auto number = numberFromText(text);
    if (!number)
        failWith(ScriptError::TypeMismatch, u"[string: \""_qs + text.left(100).toString() + u"\"]"_qs);
    if (!std::isfinite(*number))
        throw ScriptError(ScriptError::Overflow);
    return *number;
}

[[noreturn]] void refuse(const Value &value)
{
    throw ScriptError(value.isNull() ? ScriptError::InvalidNull : ScriptError::TypeMismatch);
}

} // namespace

Value::Value(qint64 value) : Value(0)
{
    if (value == qint32(value))
        *this = Value(qint32(value));
    else
        setDouble(Double, double(value));
}

Value::Value(QStringView text) : m_type(Text), m_text(TextData::create(text)) { }

Value::Value(::Object *object) : m_type(Object), m_object(object)
{
    if (object)
        object->addReference();
}

Value Value::fromSingle(float value)
{
    Value result;
    result.setDouble(Single, value);
    return result;
}

Value Value::fromDate(double days)
{
    if (!(days >= firstDate && days < lastDate))
        throw ScriptError(ScriptError::InvalidCall);
    Value result;
    result.setDouble(Date, days);
    return result;
}

Value Value::fromCurrency(qint64 units)
{
    Value result(Currency, 0);
    result.m_currency = units;
    return result;
}

Value Value::fromList(const QList<Value> &items)
{
    Value result = adoptArray(ArrayData::create(int(items.size())));
    std::copy(items.begin(), items.end(), result.m_array->elements);
    return result;
}

Value Value::fromList(const QStringList &items)
{
    Value result = adoptArray(ArrayData::create(int(items.size())));
    std::copy(items.begin(), items.end(), result.m_array->elements);
    return result;
}

Value Value::lockArray(ArrayData *array)
{
    Value result(Locked, 0);
    result.m_array = array;
    array->addReference();
    ++array->locks;
    return result;
}

/// Completes a copy that owns something.
void Value::share(const Value &other)
{
    switch (m_type) {
    case Text:
        if (m_text)
            m_text->addReference();
        break;
    case Array:
        m_type = Empty; // in case the copy throws
        m_array = other.m_array->copy();
        m_type = Array;
        break;
    case Object:
        if (m_object)
            m_object->addReference();
        break;
    case Locked:
    case Iterator:
        m_type = Empty; // these have one owner
        break;
    default: break;
    }
}

// The old content goes when the variable is already in its new state, as its end may run script code.

void Value::replace(Value &other) noexcept
{
    if (this == &other)
        return;
    const Value old(std::move(*this));
    steal(other);
}

void Value::drop() noexcept { const Value old(std::move(*this)); }

void Value::release() noexcept
{
    switch (m_type) {
    case Text:
        if (m_text)
            m_text->release();
        break;
    case Array: m_array->release(); break;
    case Locked:
        --m_array->locks;
        m_array->release();
        break;
    case Object:
    case Iterator:
        if (m_object)
            m_object->release();
        break;
    default: break;
    }
}

QStringView Value::view() const { return m_text ? m_text->view() : QStringView(); }

QString Value::toText() const
{
    switch (m_type) {
    case Empty: return {};
    case Boolean: return m_long ? u"True"_qs : u"False"_qs;
    case Byte:
    case Integer:
    case Long: return QString::number(m_long);
    case Single: return textFromSingle(m_double);
    case Double: return textFromDouble(m_double);
    case Currency: return textFromCurrency(m_currency);
    case Date: return textFromDate(m_double);
    case Text: return view().toString();
    case Reference: return m_reference->toText();
    case Object: return defaultValue(*this).toText();
    default: refuse(*this);
    }
}

double Value::toDouble() const
{
    switch (m_type) {
    case Empty: return 0;
    case Boolean:
    case Byte:
    case Integer:
    case Long: return m_long;
    case Single:
    case Double:
    case Date: return m_double;
    case Currency: return double(m_currency) / 10000;
    case Text: return numberOf(view());
    case Reference: return m_reference->toDouble();
    case Object: return defaultValue(*this).toDouble();
    default: refuse(*this);
    }
}

int Value::toInt() const
{
    if (m_type >= Boolean && m_type <= Long)
        return m_long;
    return wholeFromDouble(toDouble());
}

bool Value::toBool() const
{
    switch (m_type) {
    case Boolean:
    case Byte:
    case Integer:
    case Long: return m_long;
    case Text:
        if (view().compare(u"true", Qt::CaseInsensitive) == 0 || view() == u"#TRUE#")
            return true;
        if (view().compare(u"false", Qt::CaseInsensitive) == 0 || view() == u"#FALSE#")
            return false;
        return numberOf(view()) != 0;
    case Reference: return m_reference->toBool();
    case Object: return defaultValue(*this).toBool();
    default: return toDouble() != 0;
    }
}

qint64 Value::toCurrency() const
{
    switch (m_type) {
    case Currency: return m_currency;
    case Boolean:
    case Byte:
    case Integer:
    case Long: return qint64(m_long) * 10000;
    case Text:
        if (const auto units = currencyFromText(view()))
            return *units;
        numberOf(view());
        throw ScriptError(ScriptError::Overflow);
    case Reference: return m_reference->toCurrency();
    case Object: return defaultValue(*this).toCurrency();
    default: break;
    }
    const double units = roundHalfEven(toDouble() * 10000);
    if (!(std::abs(units) < 9.2233720368547758e18))
        throw ScriptError(ScriptError::Overflow);
    return qint64(units);
}

double Value::toDate() const
{
    if (m_type == Reference)
        return m_reference->toDate();
    if (m_type == Object)
        return defaultValue(*this).toDate();
    if (m_type == Text) {
        if (const auto date = dateFromText(view()))
            return *date;
    }
    const double date = toDouble();
    if (!(date >= firstDate && date < lastDate))
        throw ScriptError(m_type == Text ? ScriptError::TypeMismatch : ScriptError::Overflow);
    return date;
}

::Object *Value::toObject() const
{
    const Value &value = variable();
    if (value.m_type != Object)
        throw ScriptError(ScriptError::ObjectRequired);
    return value.m_object;
}

std::span<const Value> Value::elements() const
{
    const Value &array = variable();
    if (!array.isArray() || !array.m_array || array.m_array->extents.size() != 1)
        return {};
    return {array.m_array->elements, size_t(array.m_array->size)};
}

QString Value::typeName() const
{
    if (m_type == Reference)
        return m_reference->typeName();
    if (m_type == Object)
        return m_object ? m_object->typeName() : u"Nothing"_qs;
    return QString::fromUtf16(typeFacts[m_type].name);
}

int Value::varType() const { return typeFacts[variable().m_type].varType; }
