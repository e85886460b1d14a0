#include "interpreter.h"

#include "builtins.h"
#include "storage.h"

#include <QScopedValueRollback>
#include <QVarLengthArray>

#include <charconv>
#include <climits>
#include <cmath>

// The parts of the interpreter's loop must not become calls: its state would leave the registers.
#if defined(__GNUC__)
#define INLINED __attribute__((always_inline))
#else
#define INLINED
#endif

namespace {

void checkAlive(const Value &object)
{
    if (!object.rawObject()->isAlive())
        throw ScriptError(ScriptError::ObjectRequired);
}

/// The state of a For Each.
class Walk : public Object
{
public:
    explicit Walk(ArrayData *array) : Object(nullptr), m_lock(Value::lockArray(array)) { }
    Walk(const Value &object, Enumerator next) : Object(nullptr), m_lock(object), m_next(std::move(next)) { }

    QString typeName() const override { return {}; }
    int memberPosition(QStringView) const override { return -1; }
    Value read(int, Arguments &) override { return {}; }
    void write(int, Arguments &, const Value &, bool) override { }

    bool next(Value &item)
    {
        if (m_next) {
            checkAlive(m_lock);
            return m_next(item);
        }
        const ArrayData &array = *m_lock.rawArray();
        if (m_position >= array.size)
            return false;
        item = array.elements[m_position++];
        return true;
    }

private:
    Value m_lock; ///< keeps the array or the object alive
    Enumerator m_next;
    int m_position = 0;
};

bool isWhole(const Value &value) { return value.type() == Value::Integer || value.type() == Value::Long; }

void setWhole(Value &target, qint64 number)
{
    if (number == qint16(number))
        target.setLong(Value::Integer, qint32(number));
    else if (number == qint32(number))
        target.setLong(Value::Long, qint32(number));
    else
        target.setDouble(Value::Double, double(number));
}

/// The usual case of `container(index)`: null for any other.
inline Value *elementOfList(const Value &container, const Value &index)
{
    if (!container.isArray() || !isWhole(index) || container.rawArray()->extents.size() != 1)
        return nullptr;
    if (quint32(index.rawLong()) >= quint32(container.rawArray()->size))
        failWithIndex(index);
    return container.rawArray()->elements + index.rawLong();
}

Value::Type wider(const Value &left, const Value &right) { return std::max(left.type(), right.type()); }

/// A sum of whole numbers. A Long stays one, however small the result.
void setWholeLike(Value &target, Value::Type type, qint64 number)
{
    if (type == Value::Long && number == qint32(number))
        target.setLong(Value::Long, qint32(number));
    else
        setWhole(target, number);
}

bool isTrue(const Value &variable)
{
    const Value &value = variable.variable();
    if (value.type() == Value::Boolean)
        return value.rawLong();
    return !value.isNull() && value.toBool();
}

template<class Compare>
bool isOrdered(const Value &leftVariable, const Value &rightVariable, int literals, Compare compareWith)
{
    const Value &left = leftVariable.variable(), &right = rightVariable.variable();
    if (isWhole(left) && isWhole(right))
        return compareWith(left.rawLong(), right.rawLong());
    if (left.type() == Value::Double && right.type() == Value::Double)
        return compareWith(left.rawDouble(), right.rawDouble());
    const std::optional<int> order = compare(left, right, literals);
    return order && compareWith(*order, 0);
}

/// Appends to a text that nobody else holds; doubles the room when it is used up.
void append(Value &target, QStringView added)
{
    TextData *text = target.rawText();
    const qint64 length = qint64(text->length) + added.size();
    if (length > text->capacity) {
        TextData *larger = TextData::create(length, std::min<qint64>(std::max<qint64>(length * 2, 32), TextData::longest));
        std::copy_n(text->characters, text->length, larger->characters);
        std::copy_n(added.utf16(), added.size(), larger->characters + text->length);
        target = Value::adoptText(larger); // last, as added may be a part of the old text
        return;
    }
    std::copy_n(added.utf16(), added.size(), text->characters + text->length);
    text->length = int(length);
    text->hash = 0;
}

bool isSole(const Value &text) { return text.isText() && text.rawText() && text.rawText()->references == 1; }

Value joined(std::span<const QStringView> pieces, qint64 length)
{
    if (length == 0)
        return QStringView();
    TextData *text = TextData::create(length, length);
    char16_t *end = text->characters;
    for (const QStringView piece : pieces)
        end = std::copy_n(piece.utf16(), piece.size(), end);
    return Value::adoptText(text);
}

void joinTexts(Value &target, const Value &left, const Value &right)
{
    if (&target == &left && isSole(left))
        return append(target, right.view());
    const QStringView both[] = {left.view(), right.view()};
    target = joined(both, qint64(both[0].size()) + both[1].size());
}

} // namespace

QString Interpreter::nameOf(const Activation &frame, Place place) const
{
    const int position = place.position();
    switch (place.area()) {
    case Frame:
        for (const auto &[name, local] : frame.code->locals) {
            if (local == position)
                return program.names.spelling(name);
        }
        return {};
    case Globals: return program.names.spelling(program.nameOfVariable(position));
    case Fields: return program.names.spelling(frame.me->scriptClass().fields[position].name);
    default: return {};
    }
}

void Interpreter::concat(const Activation &frame, Value *const *areas, const Instruction &instruction)
{
    const auto at = [&](int code) -> Value & {
        const Place place(code);
        return areas[place.area()][place.position()].variable();
    };
    const int *operands = frame.code->lists.data() + instruction.c;
    const int count = instruction.b;
    Value &target = at(instruction.a);

    QVarLengthArray<QStringView, 8> pieces(count);
    QVarLengthArray<QString, 4> made;
    made.reserve(count); // the pieces point into these
    char16_t digits[64];
    int digitsUsed = 0;
    qint64 length = 0;
    int nulls = 0;
    for (int i = 0; i < count; ++i) {
        const Value &operand = at(operands[i]);
        if (operand.isText()) {
            pieces[i] = operand.view();
        } else if (isWhole(operand) && digitsUsed < 50) {
            char buffer[12];
            const auto end = std::to_chars(buffer, std::end(buffer), operand.rawLong()).ptr;
            std::copy(buffer, end, digits + digitsUsed);
            pieces[i] = QStringView(digits + digitsUsed, end - buffer);
            digitsUsed += int(end - buffer);
        } else if (operand.isNull()) {
            ++nulls;
            pieces[i] = QStringView();
        } else if (operand.isObject()) {
            // Its default member may run code that changes the others: join step by step.
            Value joined = at(operands[0]);
            for (int next = 1; next < count; ++next)
                joined = calculate(Operator::Concat, joined, at(operands[next]));
            target = std::move(joined);
            return;
        } else {
            made.append(operand.toText());
            pieces[i] = made.last();
        }
        length += pieces[i].size();
    }
    if (nulls == count) {
        target = Value::null();
        return;
    }

    Value &first = at(operands[0]);
    if (first.isText() && first.rawText()) {
        const bool isSpare = instruction.n && target.isText() && target.rawText() == first.rawText()
            && first.rawText()->references == 2;
        if (isSpare)
            first.clear(); // it was only a copy in case the other operands changed the target
        if (isSpare || (&target == &first && isSole(first))) {
            const bool hasOverlap = std::any_of(pieces.begin() + 1, pieces.end(), [&](QStringView piece) {
                return piece.utf16() == target.view().utf16() && !piece.isEmpty();
            });
            if (!hasOverlap) {
                for (int i = 1; i < count; ++i)
                    append(target, pieces[i]);
                return;
            }
        }
    }
    target = joined(pieces, length);
}

void Interpreter::startLoop(Value &variable, Value *bounds)
{
    for (int i = 0; i < 3; ++i) {
        const Value bound = defaultValue(bounds[i]);
        if (bound.isNull())
            throw ScriptError(ScriptError::InvalidNull);
        bounds[i] = bound.isText() ? Value(bound.toDouble())
            : bound.isEmpty()      ? Value(0)
                                   : calculate(Operator::Add, bound, Value(0));
    }
    variable = bounds[2];
}

bool Interpreter::isInLoop(const Value &variable, const Value *bounds) const
{
    const std::optional<int> order = compare(variable, bounds[0], RightLiteral);
    if (!order)
        throw ScriptError(ScriptError::InvalidNull);
    return bounds[1].toDouble() < 0 ? *order >= 0 : *order <= 0;
}

bool Interpreter::nextInLoop(Value &variable, Value *bounds)
{
    if (bounds[0].isEmpty())
        throw ScriptError(ScriptError::ForNotInitialized);
    variable = calculate(Operator::Add, variable, bounds[1]);
    return isInLoop(variable, bounds);
}

void Interpreter::startEach(Value &iterator, const Value &groupVariable)
{
    const Value &group = groupVariable.variable();
    Shared<Walk> walk;
    if (group.isArray()) {
        walk = makeShared<Walk>(group.rawArray());
    } else if (!group.isObject()) {
        throw ScriptError(ScriptError::NotACollection);
    } else if (!group.rawObject()) {
        throw ScriptError(ScriptError::ObjectNotSet);
    } else {
        checkAlive(group);
        Enumerator next = group.rawObject()->enumerator();
        if (!next)
            throw ScriptError(ScriptError::NotACollection);
        walk = makeShared<Walk>(group, std::move(next));
    }
    iterator = Value::iterate(walk.get());
}

bool Interpreter::nextEach(Value &variable, Value &iterator)
{
    if (iterator.type() != Value::Iterator)
        throw ScriptError(ScriptError::NotACollection);
    Value item;
    const bool isThere = static_cast<Walk *>(iterator.rawObject())->next(item);
    variable = isThere ? std::move(item) : Value();
    return isThere;
}

void Interpreter::allocate(Value &variable, const int *extents, int count)
{
    ArrayData *array = ArrayData::create(std::vector<int>(extents, extents + count));
    array->isFixed = count > 0;
    variable = Value::adoptArray(array);
}

void Interpreter::reDim(Value &variable, const Value *bounds, int count, bool preserves)
{
    const auto checkFree = [&] {
        if (variable.isArray() && (variable.rawArray()->isFixed || variable.rawArray()->locks))
            throw ScriptError(ScriptError::ArrayLocked);
    };
    checkFree();
    std::vector<int> extents;
    for (int i = 0; i < count; ++i) {
        const int bound = bounds[i].toInt();
        if (bound < -1 || bound == INT_MAX)
            throw ScriptError(ScriptError::SubscriptOutOfRange);
        extents.push_back(bound + 1);
    }
    checkFree(); // a bound's default member may have changed it
    if (preserves && variable.isArray() && !variable.rawArray()->extents.empty())
        return variable.rawArray()->resize(extents);
    variable = Value::adoptArray(ArrayData::create(extents));
}

void Interpreter::erase(Value &variable)
{
    if (!variable.isArray())
        throw ScriptError(ScriptError::TypeMismatch);
    const Shared<ArrayData> array(variable.rawArray()); // elements may take the variable with them
    if (array->isFixed)
        return array->clearElements();
    if (array->locks)
        throw ScriptError(ScriptError::ArrayLocked);
    variable = Value::adoptArray(ArrayData::create(std::vector<int>()));
}

void Interpreter::putElement(Value &container, Value *indices, int count, const Value &value, bool set)
{
    Arguments arguments(indices, count);
    if (!container.isArray()) {
        if (container.isObject() && container.rawObject() && container.rawObject()->defaultMember() >= 0) {
            const Value alive = container;
            container.rawObject()->write(container.rawObject()->defaultMember(), arguments, value.variable(), set);
            return;
        }
        return writeElement(container, arguments, value);
    }
    if (set)
        value.toObject();
    Value content = set ? value.variable() : defaultValue(value);
    settleIndices(indices, count);
    if (!container.isArray()) // the code of a default member may have changed it
        throw ScriptError(ScriptError::TypeMismatch);
    *container.rawArray()->element(indices, count) = std::move(content);
}

void Interpreter::referElement(const Activation &frame, Place place, Value &target, Value &lock, Value *indices, int count,
                               Value &container)
{
    Value found;
    if (container.isArray())
        settleIndices(indices, count);
    if (container.isArray()) {
        Value *element = container.rawArray()->element(indices, count);
        lock = Value::lockArray(container.rawArray());
        found = Value::referenceTo(element);
    } else {
        found = elementOf(frame, place, container, indices, count);
    }
    for (int i = 0; i < count; ++i)
        indices[i].clear();
    target = std::move(found);
}

/// `container(…)`. An empty variable may have been given its name before a procedure took it.
Value Interpreter::elementOf(const Activation &frame, Place place, Value &container, Value *indices, int count)
{
    Arguments arguments(indices, count);
    if (!container.isArray() && !container.isObject()) {
        const QString name = nameOf(frame, place);
        const GlobalName found = name.isEmpty() ? GlobalName() : program.find(program.names.find(name));
        if (found.kind == GlobalName::Procedure && container.isEmpty())
            return call(*program.procedure(found.index), arguments);
        failWith(ScriptError::TypeMismatch, name);
    }
    return readElement(container, arguments);
}

/// The heart of it all: one long function, as the switch wants its state in registers.
Value Interpreter::run()
{
    if (m_nested == 0) {
        m_started = std::chrono::steady_clock::now();
        m_isStopped = false;
        m_answers = 0;
    }
    const QScopedValueRollback nesting(m_nested, m_nested + 1);
    if (m_nested > mostNested) {
        leave(m_frames[m_depth - 1].code->frameSize);
        throw ScriptError(ScriptError::OutOfStack);
    }

    Activation *frame = nullptr;
    const Instruction *next = nullptr;
    Value *areas[4] = {};
    const auto load = [&]() INLINED {
        frame = &m_frames[m_depth - 1];
        next = frame->next;
        areas[Frame] = frame->base;
        areas[Constants] = const_cast<Value *>(frame->code->constants.data());
        areas[Globals] = program.variables();
        areas[Fields] = frame->me ? frame->me->fields() : nullptr;
    };
    const auto at = [&](int code) INLINED -> Value & {
        const Place place(code);
        return areas[place.area()][place.position()];
    };
    const auto variable = [&](int code) INLINED -> Value & { return at(code).variable(); };
    const auto jump = [&](int target) INLINED { next = frame->code->instructions.data() + target; };
    constexpr int hostWork = 1000; // what a member of the program may take, in steps of the script
    const auto tick = [&]() INLINED {
        if (--m_patience < 0)
            checkClock();
    };
    const auto clear = [&](int first, int count) INLINED {
        for (Value *value = &at(first), *end = value + count; value != end; ++value)
            value->clear();
    };
    const auto give = [&](Place place, Value &&result) INLINED {
        if (place != noPlace)
            variable(place) = std::move(result);
    };
    const auto enterCall = [&](ScriptProcedure &procedure, const Instruction &i, int count, Instance *me, Place result) INLINED {
        tick();
        enter(codeOf(procedure), &at(i.c), count, me, result);
        load();
    };
    const auto arithmetic = [&](Operator operation, const Instruction &i, auto apply) INLINED {
        const Value &left = variable(i.b), &right = variable(i.c);
        Value &target = variable(i.a);
        if (isWhole(left) && isWhole(right))
            setWholeLike(target, wider(left, right), apply(qint64(left.rawLong()), qint64(right.rawLong())));
        else if (left.type() == Value::Double && right.type() == Value::Double
                 && std::isfinite(apply(left.rawDouble(), right.rawDouble())))
            target.setDouble(Value::Double, apply(left.rawDouble(), right.rawDouble()));
        else if (operation == Operator::Add && left.isText() && right.isText())
            joinTexts(target, left, right);
        else
            target = calculate(operation, left, right);
    };
    const auto jumpWhen = [&](bool wanted, const Instruction &i, auto compareWith) INLINED {
        if (isOrdered(at(i.b), at(i.c), i.m, compareWith) == wanted)
            jump(i.a);
    };
    load();

    while (true) {
        try {
            while (true) {
                const Instruction &i = *next++;
                frame->next = next; // for errors; in a register it would not survive them
                switch (i.operation) {
                case Operation::Copy: at(i.a) = variable(i.b); break;
                case Operation::Let: {
                    Value &source = variable(i.b);
                    if (source.isObject())
                        variable(i.a) = defaultValue(source);
                    else if (i.n)
                        variable(i.a) = std::move(source);
                    else
                        variable(i.a) = source;
                    break;
                }
                case Operation::Set: {
                    Value &source = variable(i.b);
                    if (!source.isObject())
                        failWith(ScriptError::ObjectRequired, nameOf(*frame, Place(i.b)));
                    if (i.n)
                        variable(i.a) = std::move(source);
                    else
                        variable(i.a) = source;
                    break;
                }
                case Operation::Refer: at(i.a) = Value::referenceTo(&variable(i.b)); break;
                case Operation::Add: arithmetic(Operator::Add, i, std::plus()); break;
                case Operation::Subtract: arithmetic(Operator::Subtract, i, std::minus()); break;
                case Operation::Multiply: arithmetic(Operator::Multiply, i, std::multiplies()); break;
                case Operation::Calculate: {
                    const Value &left = variable(i.b), &right = variable(i.c);
                    const auto operation = Operator(i.n);
                    if (operation == Operator::Modulo && isWhole(left) && isWhole(right) && right.rawLong() > 0)
                        variable(i.a).setLong(wider(left, right), left.rawLong() % right.rawLong());
                    else
                        variable(i.a) = calculate(operation, left, right);
                    break;
                }
                case Operation::Negate: variable(i.a) = negated(at(i.b)); break;
                case Operation::Not: variable(i.a) = complement(at(i.b)); break;
                case Operation::Concat: concat(*frame, areas, i); break;
                case Operation::Compare: {
                    const std::optional<int> order = compare(at(i.b), at(i.c), i.m);
                    variable(i.a) = order ? Value(holds(Operator(i.n), *order)) : Value::null();
                    break;
                }
                case Operation::Test: at(i.a) = Value(isTrue(at(i.b))); break;
                case Operation::Is: {
                    for (const int side : {i.b, i.c}) {
                        if (!variable(side).isObject())
                            failWith(ScriptError::ObjectRequired, nameOf(*frame, Place(side)));
                    }
                    variable(i.a) = Value(variable(i.b).rawObject() == variable(i.c).rawObject());
                    break;
                }
                case Operation::Jump: jump(i.a); break;
                case Operation::JumpBack:
                    tick();
                    jump(i.a);
                    break;
                case Operation::JumpIf:
                    if (isTrue(at(i.b)))
                        jump(i.a);
                    break;
                case Operation::JumpUnless:
                    if (!isTrue(at(i.b)))
                        jump(i.a);
                    break;
                case Operation::JumpEqual: jumpWhen(true, i, std::equal_to()); break;
                case Operation::JumpNotEqual: jumpWhen(true, i, std::not_equal_to()); break;
                case Operation::JumpLess: jumpWhen(true, i, std::less()); break;
                case Operation::JumpLessEqual: jumpWhen(true, i, std::less_equal()); break;
                case Operation::JumpGreater: jumpWhen(true, i, std::greater()); break;
                case Operation::JumpGreaterEqual: jumpWhen(true, i, std::greater_equal()); break;
                case Operation::JumpUnlessEqual: jumpWhen(false, i, std::equal_to()); break;
                case Operation::JumpUnlessNotEqual: jumpWhen(false, i, std::not_equal_to()); break;
                case Operation::JumpUnlessLess: jumpWhen(false, i, std::less()); break;
                case Operation::JumpUnlessLessEqual: jumpWhen(false, i, std::less_equal()); break;
                case Operation::JumpUnlessGreater: jumpWhen(false, i, std::greater()); break;
                case Operation::JumpUnlessGreaterEqual: jumpWhen(false, i, std::greater_equal()); break;
                case Operation::ForStart: {
                    Value &counter = variable(i.a);
                    startLoop(counter, &at(i.b));
                    if (!isInLoop(counter, &at(i.b)))
                        jump(i.c);
                    break;
                }
                case Operation::ForNext: {
                    Value &counter = variable(i.a);
                    Value *bounds = &at(i.b);
                    tick();
                    if (isWhole(counter) && isWhole(bounds[0]) && isWhole(bounds[1])) {
                        const qint64 step = bounds[1].rawLong(), sum = counter.rawLong() + step;
                        setWholeLike(counter, wider(counter, bounds[1]), sum);
                        if (step < 0 ? sum >= bounds[0].rawLong() : sum <= bounds[0].rawLong())
                            jump(i.c);
                    } else if (nextInLoop(counter, bounds)) {
                        jump(i.c);
                    }
                    break;
                }
                case Operation::EachStart: startEach(at(i.a), at(i.b)); break;
                case Operation::EachNext:
                    if (!nextEach(variable(i.a), at(i.b)))
                        jump(i.c);
                    break;
                case Operation::WithStart: {
                    Value &object = variable(i.b);
                    if (!object.isObject())
                        failWith(ScriptError::ObjectRequired, nameOf(*frame, Place(i.b)));
                    at(i.a) = object;
                    break;
                }
                case Operation::Element: {
                    Value &container = variable(i.b);
                    Value &index = variable(i.c);
                    if (const Value *element = elementOfList(container, index)) {
                        at(i.a) = *element;
                    } else {
                        Value argument = index;
                        at(i.a) = elementOf(*frame, Place(i.b), container, &argument, 1);
                    }
                    break;
                }
                case Operation::Elements: {
                    Value &container = variable(i.b);
                    at(i.a) = elementOf(*frame, Place(i.b), container, &at(i.c), i.m);
                    clear(i.c, i.m);
                    break;
                }
                case Operation::ReferElement:
                    referElement(*frame, Place(i.b), at(i.a), frame->base[i.n], &at(i.c), i.m, variable(i.b));
                    break;
                case Operation::PutElement: {
                    Value &container = variable(i.a);
                    Value &index = variable(i.b);
                    const Value &value = variable(i.c);
                    if (Value *element = value.isObject() || i.m ? nullptr : elementOfList(container, index)) {
                        *element = value;
                    } else {
                        Value argument = index;
                        putElement(container, &argument, 1, value, i.m);
                    }
                    break;
                }
                case Operation::PutElements:
                    putElement(variable(i.a), &at(i.b), i.m, at(i.c), i.n);
                    clear(i.b, i.m);
                    break;
                case Operation::CallProcedure: enterCall(*program.procedure(i.b), i, i.m, nullptr, Place(i.a)); break;
                case Operation::CallBuiltin: {
                    const Builtin &builtin = builtinAt(i.b);
                    if (i.n < builtin.least || (i.n > builtin.most && builtin.most >= 0))
                        failWith(ScriptError::WrongArguments, QString::fromLatin1(builtin.name));
                    Arguments arguments(&at(i.c), i.n);
                    Value result = builtin.call(*this, arguments);
                    clear(i.c, i.n);
                    give(Place(i.a), std::move(result));
                    break;
                }
                case Operation::CallVariable: {
                    Value &callee = variable(i.b);
                    Value result = elementOf(*frame, Place(i.b), callee, &at(i.c), i.m);
                    clear(i.c, i.m);
                    give(Place(i.a), std::move(result));
                    break;
                }
                case Operation::CallMember: {
                    const Value &holder = variable(i.b);
                    if (!holder.isObject() || !holder.rawObject())
                        failWith(ScriptError::ObjectRequired, nameOf(*frame, Place(i.b)));
                    Object *object = holder.rawObject();
                    MemberReference &reference = frame->code->members[i.n];
                    if (reference.shape != object->shape()) {
                        reference.position = object->memberPosition(program.names.lowerCase(reference.name));
                        if (reference.position < 0)
                            failWith(ScriptError::NoSuchMember, program.names.spelling(reference.name));
                        reference.shape = object->shape();
                    }
                    if (auto *instance = object->asInstance()) {
                        const ClassMember &member = instance->scriptClass().members[reference.position];
                        if (reference.hasEmptyGroup && instance->isPlain(member))
                            throw ScriptError(ScriptError::InvalidCall);
                        if (member.read && (member.isMethod() || int(member.read->syntax->parameters.size()) == i.m)) {
                            enterCall(*member.read, i, i.m, instance, Place(i.a));
                            break;
                        }
                    }
                    const Shared<Object> alive(object);
                    Arguments arguments(&at(i.c), i.m);
                    m_patience -= hostWork;
                    Value result = object->read(reference.position, arguments);
                    clear(i.c, i.m);
                    give(Place(i.a), std::move(result));
                    break;
                }
                case Operation::CallOwn: {
                    const ScriptClass &scriptClass = frame->me->scriptClass();
                    const int name = frame->code->members[i.n].name;
                    const int position = scriptClass.positions.value(name);
                    const ClassMember &member = scriptClass.members[position];
                    if (member.read && (member.isMethod() || int(member.read->syntax->parameters.size()) == i.m)) {
                        enterCall(*member.read, i, i.m, frame->me, Place(i.a));
                        break;
                    }
                    Arguments arguments(&at(i.c), i.m);
                    Value result = frame->me->read(position, arguments);
                    clear(i.c, i.m);
                    give(Place(i.a), std::move(result));
                    break;
                }
                case Operation::PutMember:
                case Operation::PutOwn: {
                    const bool isOwn = i.operation == Operation::PutOwn;
                    const int name = frame->code->members[i.n].name;
                    Value holder = isOwn ? Value(frame->me) : variable(i.b);
                    if (!holder.isObject() || !holder.rawObject())
                        failWith(ScriptError::ObjectRequired, nameOf(*frame, Place(i.b)));
                    Object *object = holder.rawObject();
                    const int position = isOwn ? frame->me->scriptClass().positions.value(name)
                                               : object->memberPosition(program.names.lowerCase(name));
                    if (position < 0)
                        failWith(ScriptError::NoSuchMember, program.names.spelling(name));
                    if (auto *instance = object->asInstance()) {
                        const ClassMember &member = instance->scriptClass().members[position];
                        ScriptProcedure *procedure = i.a ? member.set : member.let;
                        if (procedure && int(procedure->syntax->parameters.size()) == i.m + 1) {
                            enterCall(*procedure, i, i.m + 1, instance, noPlace);
                            break;
                        }
                    }
                    Value *first = &at(i.c);
                    Arguments arguments(first, i.m);
                    m_patience -= hostWork;
                    object->write(position, arguments, first[i.m].variable(), i.a);
                    clear(i.c, i.m);
                    first[i.m].clear();
                    break;
                }
                case Operation::New: {
                    Value result;
                    makeInstance(result, i.b);
                    at(i.a) = std::move(result);
                    break;
                }
                case Operation::LoadMe: at(i.a) = Value(frame->me); break;
                case Operation::Allocate: allocate(variable(i.a), frame->code->lists.data() + i.b, i.n); break;
                case Operation::ReDim: reDim(variable(i.a), &at(i.b), i.n, i.m); break;
                case Operation::Erase: erase(variable(i.a)); break;
                case Operation::Clear: clear(i.a, i.b); break;
                case Operation::CheckBorn:
                    if (variable(i.a).isUnborn())
                        failWith(ScriptError::VariableUndefined, program.names.spelling(i.b));
                    break;
                case Operation::Fail: failWith(i.a, i.b < 0 ? QString() : program.names.spelling(i.b)); break;
                case Operation::ResumeNext:
                    frame->resumesNext = true;
                    error = {};
                    break;
                case Operation::ResumeOff:
                    frame->resumesNext = false;
                    error = {};
                    break;
                case Operation::Return: {
                    Value result;
                    if (frame->code->result >= 0)
                        result = std::move(frame->base[frame->code->result]);
                    const Place place = frame->result;
                    const bool isEntry = frame->isEntry;
                    leave(frame->code->heldCount);
                    if (isEntry)
                        return result;
                    load();
                    give(place, std::move(result));
                    break;
                }
                default: Q_UNREACHABLE();
                }
            }
        } catch (ScriptError &failure) {
            if (!recover(failure))
                throw;
        } catch (const std::bad_alloc &) {
            ScriptError failure(ScriptError::OutOfMemory);
            if (!recover(failure))
                throw failure;
        }
        load();
    }
}
