#pragma once

#include "scripterror.h"
#include "shared.h"

#include <QString>

#include <cstring>
#include <span>

class Object;
struct ArrayData;
struct TextData;

/// A value of the script language: 16 bytes, with the sub-types that TypeName and VarType tell.
///
/// Copying a text shares it, copying an array copies its elements, copying an object adds a reference.
/// Conversions throw ScriptError (13, 94, 6) as the language's own conversion functions do.
class Value
{
public:
    // clang-format off
    enum Type : quint8 {
        Empty, Null, Boolean, Byte, Integer, Long, Single, Double, Currency, Date,
        Missing,   ///< an argument left out
        Reference, ///< the interpreter's own: stands for a variable elsewhere
        Text, Array, Object, ///< these own something; keep them last
        Locked,    ///< the interpreter's own: an array kept from being resized
        Iterator,  ///< the interpreter's own: the state of a For Each
    };
    // clang-format on

    constexpr Value() : m_long(0) { }
    Value(bool value) : m_type(Boolean), m_long(value ? -1 : 0) { }
    /// Integer when it fits, else Long, like a literal in a script.
    Value(int value) : m_type(value == qint16(value) ? Integer : Long), m_long(value) { }
    Value(qint64 value);
    Value(double value) : m_type(Double), m_double(value) { }
    Value(const QString &text) : Value(QStringView(text)) { }
    Value(QStringView text);
    /// A null pointer is Nothing.
    Value(::Object *object);
    template<class T> Value(const Shared<T> &object) : Value(static_cast<::Object *>(object.get())) { }
    Value(const void *) = delete; // else any pointer would become True

    static Value null() { return Value(Null, 0); }
    static Value missing() { return Value(Missing, 0); }
    static Value nothing() { return Value(static_cast<::Object *>(nullptr)); }
    static Value fromLong(qint32 value) { return Value(Long, value); }
    static Value fromByte(quint8 value) { return Value(Byte, value); }
    static Value fromSingle(float value);
    /// Days since 30 December 1899.
    static Value fromDate(double days);
    /// Ten-thousandths, as in Money.
    static Value fromCurrency(qint64 units);
    /// Positions from 0.
    static Value fromList(const QList<Value> &items);
    static Value fromList(const QStringList &items);

    Value(const Value &other) : m_type(other.m_type), m_currency(other.m_currency)
    {
        if (isCounted())
            share(other);
    }
    Value(Value &&other) noexcept { steal(other); }
    ~Value()
    {
        if (isCounted())
            release();
    }

    Value &operator=(const Value &other)
    {
        if (isCounted() || other.isCounted())
            return *this = Value(other);
        m_type = other.m_type;
        m_mark = 0;
        m_currency = other.m_currency;
        return *this;
    }
    /// The old content goes last: its end may run script code that looks at this very value.
    Value &operator=(Value &&other) noexcept
    {
        if (isCounted())
            replace(other);
        else
            steal(other);
        return *this;
    }

    Type type() const { return m_type; }
    bool isEmpty() const { return m_type == Empty; }
    bool isNull() const { return m_type == Null; }
    bool isMissing() const { return m_type == Missing; }
    bool isText() const { return m_type == Text; }
    bool isArray() const { return m_type == Array; }
    bool isObject() const { return m_type == Object; }
    /// Any sub-type that is a number by itself, dates and Booleans included.
    bool isNumber() const { return m_type >= Boolean && m_type <= Date; }

    /// The conversions of CStr, CDbl, CLng and CBool. An object gives its default member.
    QString toText() const;
    double toDouble() const;
    int toInt() const;       ///< halves to the even neighbour
    bool toBool() const;
    qint64 toCurrency() const; ///< ten-thousandths
    double toDate() const;
    /// Throws 424 unless it is an object; Nothing gives null.
    ::Object *toObject() const;

    /// Those of an array with one dimension, whatever variable holds it; none of anything else.
    std::span<const Value> elements() const;

    QString typeName() const;
    int varType() const;

    // What follows reads the content without looking at the type first.
    qint32 rawLong() const { return m_long; }
    double rawDouble() const { return m_double; }
    qint64 rawCurrency() const { return m_currency; }
    TextData *rawText() const { return m_text; }
    ArrayData *rawArray() const { return m_array; }
    ::Object *rawObject() const { return m_object; }

    /// Only of a Text.
    QStringView view() const;

    static Value referenceTo(Value *variable)
    {
        Value value(Reference, 0);
        value.m_reference = variable;
        return value;
    }
    /// Takes over the reference that the caller holds.
    static Value adoptText(TextData *text)
    {
        Value v(Text, 0);
        v.m_text = text;
        return v;
    }
    static Value adoptArray(ArrayData *array)
    {
        Value v(Array, 0);
        v.m_array = array;
        return v;
    }
    static Value lockArray(ArrayData *array);
    static Value iterate(::Object *walk)
    {
        Value v(walk);
        v.m_type = Iterator;
        return v;
    }

    /// The variable behind a Reference, else this value.
    Value &variable() { return m_type == Reference ? *m_reference : *this; }
    const Value &variable() const { return m_type == Reference ? *m_reference : *this; }

    void setLong(Type type, qint32 value)
    {
        if (isCounted())
            drop();
        m_type = type;
        m_long = value;
    }
    void setDouble(Type type, double value)
    {
        if (isCounted())
            drop();
        m_type = type;
        m_double = value;
    }
    void clear()
    {
        if (isCounted())
            drop();
        m_type = Empty;
        m_mark = 0;
    }
    bool isCounted() const { return m_type >= Text; }

    /// A variable that no statement has made yet carries a mark; any assignment removes it.
    void markUnborn() { m_mark = 1; }
    bool isUnborn() const { return m_type == Empty && m_mark; }

private:
    Value(Type type, qint32 value) : m_type(type), m_long(value) { }

    void steal(Value &other) noexcept
    {
        m_type = other.m_type;
        m_mark = 0;
        m_currency = other.m_currency;
        other.m_type = Empty;
    }
    void share(const Value &other);
    void replace(Value &other) noexcept;
    void drop() noexcept;
    void release() noexcept;

    Type m_type = Empty;
    quint8 m_mark = 0;
    union {
        qint32 m_long; ///< Boolean (0, -1), Byte, Integer, Long
        double m_double; ///< Single, Double, Date
        qint64 m_currency;
        TextData *m_text; ///< null: empty text
        ArrayData *m_array;
        ::Object *m_object;
        Value *m_reference;
    };
};

static_assert(sizeof(Value) == 16);
