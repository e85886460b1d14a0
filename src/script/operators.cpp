#include "operators.h"

#include "hostobject.h"
#include "numbertext.h"
#include "storage.h"

#include <cmath>

namespace {

using Type = Value::Type;

/// The sub-type that a value counts as in arithmetic.
Type numericType(const Value &value)
{
    switch (value.type()) {
    case Value::Empty:
    case Value::Boolean: return Value::Integer;
    case Value::Text: return Value::Double;
    case Value::Array:
    case Value::Missing: throw ScriptError(ScriptError::TypeMismatch);
    default: return value.type();
    }
}

Type resultType(Operator operation, Type left, Type right)
{
    const auto either = [&](Type type) { return left == type || right == type; };
    if (either(Value::Date)) {
        if (operation == Operator::Add || (operation == Operator::Subtract && left != right))
            return Value::Date;
        return Value::Double;
    }
    if (either(Value::Currency))
        return operation == Operator::Multiply && either(Value::Double) ? Value::Double : Value::Currency;
    if (either(Value::Double) || (either(Value::Single) && either(Value::Long)))
        return Value::Double;
    return std::max(left, right); // from Byte to Single the sub-types stand in order
}

Value fromWhole(Type type, qint64 number)
{
    if (type == Value::Byte && number >= 0 && number <= 255)
        return Value::fromByte(quint8(number));
    if (type != Value::Long && number == qint16(number))
        return Value(int(number));
    if (number == qint32(number))
        return Value::fromLong(qint32(number));
    return Value(double(number));
}

Value fromDouble(Type type, double number)
{
    if (!std::isfinite(number))
        throw ScriptError(ScriptError::Overflow);
    if (type == Value::Date)
        return Value::fromDate(number);
    if (type == Value::Single && std::isfinite(float(number)))
        return Value::fromSingle(float(number));
    return Value(number);
}

qint64 checked(bool overflows, qint64 number)
{
    if (overflows)
        throw ScriptError(ScriptError::Overflow);
    return number;
}

/// The exact product, its fifth decimal rounded half to even, without a 128-bit number.
qint64 currencyProduct(qint64 left, qint64 right)
{
    const qint64 leftWhole = left / 10000, leftRest = left % 10000;
    const qint64 rightWhole = right / 10000, rightRest = right % 10000;
    qint64 whole = 0, rest = leftRest * rightWhole, sum = 0;
    checked(qMulOverflow(leftWhole, right, &whole), 0);
    checked(qAddOverflow(whole, rest, &sum), 0);
    const qint64 small = qint64(roundHalfEven(double(leftRest * rightRest) / 10000));
    checked(qAddOverflow(sum, small, &whole), 0);
    return whole;
}

Value currencyResult(Operator operation, qint64 left, qint64 right)
{
    qint64 result = 0;
    if (operation == Operator::Multiply)
        return Value::fromCurrency(currencyProduct(left, right));
    const bool overflows = operation == Operator::Add ? qAddOverflow(left, right, &result) : qSubOverflow(left, right, &result);
    return Value::fromCurrency(checked(overflows, result));
}

template<class Number>
Number applied(Operator operation, Number left, Number right)
{
    switch (operation) {
    case Operator::Add: return left + right;
    case Operator::Subtract: return left - right;
    default: return left * right;
    }
}

Value sum(Operator operation, const Value &left, const Value &right)
{
    if (operation == Operator::Add) {
        if (left.isText() && (right.isText() || right.isEmpty()))
            return calculate(Operator::Concat, left, right);
        if (left.isEmpty() && right.isText())
            return right;
    }
    const Type type = resultType(operation, numericType(left), numericType(right));
    if (type <= Value::Long)
        return fromWhole(type, applied<qint64>(operation, left.toInt(), right.toInt()));
    if (type == Value::Currency)
        return currencyResult(operation, left.toCurrency(), right.toCurrency());
    return fromDouble(type, applied(operation, left.toDouble(), right.toDouble()));
}

Value quotient(const Value &left, const Value &right)
{
    const Type leftType = numericType(left), rightType = numericType(right);
    const double dividend = left.toDouble(), divisor = right.toDouble();
    if (divisor == 0)
        throw ScriptError(ScriptError::DivisionByZero);
    const bool isSingle = std::max(leftType, rightType) == Value::Single && leftType != Value::Long && rightType != Value::Long;
    return fromDouble(isSingle ? Value::Single : Value::Double, dividend / divisor);
}

Value wholeQuotient(Operator operation, const Value &left, const Value &right)
{
    const Type type = std::min(std::max(numericType(left), numericType(right)), Value::Long);
    const qint64 dividend = left.toInt(), divisor = right.toInt();
    if (divisor == 0)
        throw ScriptError(ScriptError::DivisionByZero);
    const qint64 result = operation == Operator::Modulo ? dividend % divisor : dividend / divisor;
    if (result != qint32(result))
        throw ScriptError(ScriptError::Overflow);
    return fromWhole(type, result);
}

Value power(const Value &left, const Value &right)
{
    numericType(left), numericType(right);
    const double base = left.toDouble(), exponent = right.toDouble();
    if ((base < 0 && exponent != std::trunc(exponent)) || (base == 0 && exponent < 0))
        throw ScriptError(ScriptError::InvalidCall);
    return fromDouble(Value::Double, std::pow(base, exponent));
}

/// An operand of And, Or and their like: its bits, and how wide the result must be.
struct Bits
{
    Type type;
    qint32 bits;
};

Bits bitsOf(const Value &value)
{
    switch (value.type()) {
    case Value::Null: return {Value::Null, 0};
    case Value::Boolean:
    case Value::Byte:
    case Value::Integer: return {value.type(), value.rawLong()};
    case Value::Text:
        if (!numberFromText(value.view()))
            return {Value::Boolean, value.toBool() ? -1 : 0};
        break;
    default: break;
    }
    return {Value::Long, value.toInt()};
}

Value fromBits(Type type, qint32 bits)
{
    switch (type) {
    case Value::Boolean: return Value(bits != 0);
    case Value::Byte: return Value::fromByte(quint8(bits));
    case Value::Integer: return Value(int(qint16(bits)));
    default: return Value::fromLong(bits);
    }
}

Value logical(Operator operation, const Value &leftValue, const Value &rightValue)
{
    const Bits left = bitsOf(leftValue), right = bitsOf(rightValue);
    if (left.type == Value::Null || right.type == Value::Null) {
        // The known side alone may settle the result.
        const Bits &known = left.type == Value::Null ? right : left;
        const bool isLeftKnown = left.type != Value::Null;
        if (known.type == Value::Null)
            return Value::null();
        if (operation == Operator::And && known.bits == 0)
            return fromBits(known.type, 0);
        if (operation == Operator::Or && known.bits != 0)
            return fromBits(known.type, known.bits);
        if (operation == Operator::Imp && isLeftKnown && known.bits != -1)
            return fromBits(known.type, ~known.bits);
        if (operation == Operator::Imp && !isLeftKnown && known.bits != 0)
            return fromBits(known.type, known.bits);
        return Value::null();
    }
    const bool differ = left.type != right.type;
    const Type type = differ ? std::max({left.type, right.type, Value::Integer}) : left.type;
    switch (operation) {
    case Operator::And: return fromBits(type, left.bits & right.bits);
    case Operator::Or: return fromBits(type, left.bits | right.bits);
    case Operator::Xor: return fromBits(type, left.bits ^ right.bits);
    case Operator::Eqv: return fromBits(type, ~(left.bits ^ right.bits));
    default: return fromBits(type, ~left.bits | right.bits);
    }
}

void appendText(QString &joined, const Value &value)
{
    if (value.isText())
        joined += value.view();
    else if (!value.isNull())
        joined += value.toText();
}

int sign(double difference) { return difference < 0 ? -1 : difference > 0; }

int compareTexts(QStringView left, QStringView right) { return sign(left.compare(right)); }

/// \a text is no literal or \a number is: see Literals.
int compareTextWithNumber(const Value &text, bool isTextLiteral, const Value &number, bool isNumberLiteral)
{
    if (number.isEmpty())
        return compareTexts(text.view(), {});
    if (!isTextLiteral && !isNumberLiteral)
        return 1; // any text is above any number
    if (number.type() == Value::Boolean || !isNumberLiteral)
        return compareTexts(text.view(), number.toText());
    if (number.type() == Value::Date)
        return sign(text.toDate() - number.rawDouble());
    return sign(text.toDouble() - number.toDouble());
}

} // namespace

Value defaultValue(const Value &value)
{
    Value current = value.variable();
    for (int depth = 0; current.isObject(); ++depth) {
        Object *object = current.rawObject();
        if (!object)
            throw ScriptError(ScriptError::ObjectNotSet);
        const int member = object->defaultMember();
        if (member < 0 || depth > 100)
            throw ScriptError(ScriptError::NoSuchMember);
        Arguments none(nullptr, 0);
        current = object->read(member, none);
    }
    return current;
}

Value calculate(Operator operation, const Value &leftVariable, const Value &rightVariable)
{
    const Value &left = leftVariable.variable(), &right = rightVariable.variable();
    if (left.isObject() || right.isObject())
        return calculate(operation, defaultValue(left), defaultValue(right));
    if (operation >= Operator::And)
        return logical(operation, left, right);
    if (operation == Operator::Concat) {
        if (left.isNull() && right.isNull())
            return Value::null();
        QString joined;
        appendText(joined, left);
        appendText(joined, right);
        return joined;
    }
    if (left.isNull() || right.isNull()) {
        numericType(left.isNull() ? right : left);
        return Value::null();
    }
    switch (operation) {
    case Operator::Power: return power(left, right);
    case Operator::Divide: return quotient(left, right);
    case Operator::WholeDivide:
    case Operator::Modulo: return wholeQuotient(operation, left, right);
    default: return sum(operation, left, right);
    }
}

Value negated(const Value &variable)
{
    const Value &value = variable.variable();
    switch (value.type()) {
    case Value::Null: return value;
    case Value::Object: return negated(defaultValue(value));
    case Value::Currency: return currencyResult(Operator::Subtract, 0, value.rawCurrency());
    case Value::Date:
    case Value::Single: return fromDouble(value.type(), -value.rawDouble());
    case Value::Double: return Value(-value.rawDouble());
    default: return sum(Operator::Subtract, Value(0), value);
    }
}

Value complement(const Value &variable)
{
    const Value &value = variable.variable();
    if (value.isObject())
        return complement(defaultValue(value));
    const Bits bits = bitsOf(value);
    return bits.type == Value::Null ? Value::null() : fromBits(bits.type, ~bits.bits);
}

std::optional<int> compare(const Value &leftVariable, const Value &rightVariable, int literals)
{
    const Value &left = leftVariable.variable(), &right = rightVariable.variable();
    if (left.isObject() || right.isObject())
        return compare(defaultValue(left), defaultValue(right), literals);
    if (left.isNull() || right.isNull())
        return {};
    if (left.isText() && right.isText())
        return compareTexts(left.view(), right.view());
    const Type leftType = numericType(left), rightType = numericType(right); // refuses arrays
    if (left.isText())
        return compareTextWithNumber(left, literals & LeftLiteral, right, literals & RightLiteral);
    if (right.isText())
        return -compareTextWithNumber(right, literals & RightLiteral, left, literals & LeftLiteral);
    if (leftType == Value::Currency && rightType == Value::Currency)
        return left.rawCurrency() < right.rawCurrency() ? -1 : left.rawCurrency() > right.rawCurrency();
    const double leftNumber = left.toDouble(), rightNumber = right.toDouble();
    if (leftType == Value::Single || rightType == Value::Single) // so that 0.7 is found again where a Single keeps it
        return sign(double(float(leftNumber)) - double(float(rightNumber)));
    return leftNumber < rightNumber ? -1 : leftNumber > rightNumber;
}

bool holds(Operator comparison, int order)
{
    switch (comparison) {
    case Operator::Equal: return order == 0;
    case Operator::NotEqual: return order != 0;
    case Operator::Less: return order < 0;
    case Operator::LessEqual: return order <= 0;
    case Operator::Greater: return order > 0;
    default: return order >= 0;
    }
}
