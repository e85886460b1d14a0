#include "functions.h"

#include "storage.h"

#include <limits>

namespace {

constexpr int compareAsText = 1;

Qt::CaseSensitivity caseOf(const Arguments &arguments, int position)
{
    const int mode = arguments.integer(position, 0);
    if (mode < 0 || mode > 2)
        throw ScriptError(ScriptError::InvalidCall);
    return mode == compareAsText ? Qt::CaseInsensitive : Qt::CaseSensitive;
}

int countAt(const Arguments &arguments, int position, int least = 0)
{
    const int count = arguments.integer(position);
    if (count < least)
        throw ScriptError(ScriptError::InvalidCall);
    return count;
}

/// The subject of most functions: Null goes straight through.
template<class Apply>
Value onText(const Arguments &arguments, int position, Apply apply)
{
    const Value &subject = arguments[position];
    if (subject.isText())
        return apply(subject.view());
    if (subject.isMissing())
        throw ScriptError(ScriptError::WrongArguments);
    const Value plain = defaultValue(subject);
    if (plain.isNull())
        return plain;
    const QString text = plain.toText();
    return apply(QStringView(text));
}

bool endsInHalf(const Value &text) { return text.isText() && text.rawText() && text.rawText()->endsInHalf(); }

Value length(Interpreter &, Arguments &a)
{
    const bool hasHalf = endsInHalf(a[0]);
    return onText(a, 0, [&](QStringView text) { return Value::fromLong(int(text.size()) - hasHalf); });
}

// The functions that count bytes see two for each character, the lower one first.

template<class Apply>
Value onBytes(const Arguments &arguments, Apply apply)
{
    const bool hasHalf = endsInHalf(arguments[0]);
    return onText(arguments, 0, [&](QStringView text) {
        return apply(QByteArrayView(reinterpret_cast<const char *>(text.utf16()), text.size() * 2 - hasHalf));
    });
}

Value textFromBytes(QByteArrayView bytes)
{
    const qsizetype length = (bytes.size() + 1) / 2;
    if (length == 0)
        return QStringView();
    TextData *text = TextData::create(length, length);
    text->characters[length - 1] = 0;
    std::memcpy(text->characters, bytes.data(), bytes.size());
    if (bytes.size() % 2)
        text->hash = TextData::half;
    return Value::adoptText(text);
}

Value lengthInBytes(Interpreter &, Arguments &a)
{
    return onBytes(a, [](QByteArrayView bytes) { return Value::fromLong(int(bytes.size())); });
}

constexpr auto leftPart = [](auto units, qsizetype count) { return units.first(std::min(count, units.size())); };
constexpr auto rightPart = [](auto units, qsizetype count) { return units.last(std::min(count, units.size())); };

template<auto cut>
Value part(Interpreter &, Arguments &a)
{
    const int count = countAt(a, 1);
    return onText(a, 0, [&](QStringView text) { return Value(cut(text, count)); });
}

template<auto cut>
Value partInBytes(Interpreter &, Arguments &a)
{
    const int count = countAt(a, 1);
    return onBytes(a, [&](QByteArrayView bytes) { return textFromBytes(cut(bytes, count)); });
}

struct Middle
{
    explicit Middle(const Arguments &a)
        : count(a.integer(2, std::numeric_limits<int>::max())), // first, as its Null comes before a wrong start
          start(countAt(a, 1, 1) - 1)
    {
        if (count < 0)
            throw ScriptError(ScriptError::InvalidCall);
    }
    template<class Units>
    Units of(Units units) const
    {
        return leftPart(units.sliced(std::min(start, units.size())), count);
    }
    qsizetype count;
    qsizetype start;
};

/// Each character by itself, so that the text keeps its length.
template<QChar (QChar::*inOtherCase)() const>
Value changeCase(Interpreter &, Arguments &a)
{
    return onText(a, 0, [](QStringView text) {
        QString result = text.toString();
        for (QChar &c : result)
            c = (c.*inOtherCase)();
        return Value(result);
    });
}

/// Blanks only: tabs and line breaks stay.
Value trimmed(Arguments &a, bool atStart, bool atEnd)
{
    return onText(a, 0, [&](QStringView text) {
        while (atStart && text.startsWith(u' '))
            text = text.sliced(1);
        while (atEnd && text.endsWith(u' '))
            text.chop(1);
        return Value(text);
    });
}

Value find(Interpreter &, Arguments &a)
{
    const int first = a.count() > 2 ? 1 : 0;
    const int start = first ? countAt(a, 0, 1) : 1;
    const Qt::CaseSensitivity sensitivity = caseOf(a, 3);
    const Value text = defaultValue(a[first]), wanted = defaultValue(a[first + 1]);
    if (text.isNull() || wanted.isNull())
        return Value::null();
    const QString inText = text.toText(), wantedText = wanted.toText();
    if (start > inText.size())
        return Value::fromLong(0);
    return Value::fromLong(wantedText.isEmpty() ? start : int(inText.indexOf(wantedText, start - 1, sensitivity)) + 1);
}

Value findFromEnd(Interpreter &, Arguments &a)
{
    const QString inText = a.text(0), wantedText = a.text(1);
    const int start = a.integer(2, -1);
    const Qt::CaseSensitivity sensitivity = caseOf(a, 3);
    if (start == 0 || start < -1)
        throw ScriptError(ScriptError::InvalidCall);
    const qsizetype end = start == -1 ? inText.size() : start;
    if (inText.isEmpty() || end > inText.size() || wantedText.size() > end)
        return Value::fromLong(0);
    if (wantedText.isEmpty())
        return Value::fromLong(int(end));
    return Value::fromLong(int(inText.lastIndexOf(wantedText, end - wantedText.size(), sensitivity)) + 1);
}

Value replace(Interpreter &, Arguments &a)
{
    const QString text = a.text(0), wanted = a.text(1), with = a.text(2);
    const int start = a.integer(3, 1);
    int count = a.integer(4, -1);
    const Qt::CaseSensitivity sensitivity = caseOf(a, 5);
    if (start < 1 || count < -1)
        throw ScriptError(ScriptError::InvalidCall);
    if (start > text.size())
        return QString();
    const QStringView rest = QStringView(text).sliced(start - 1);
    if (wanted.isEmpty() || count == 0)
        return rest;
    QString result;
    qsizetype done = 0;
    for (; count != 0; --count) {
        const qsizetype found = rest.indexOf(wanted, done, sensitivity);
        if (found < 0)
            break;
        result += rest.sliced(done, found - done);
        result += with;
        done = found + wanted.size();
        if (result.size() > TextData::longest)
            throw ScriptError(ScriptError::OutOfMemory);
    }
    result += rest.sliced(done);
    return result;
}

Value split(Interpreter &, Arguments &a)
{
    const QString text = a.text(0), delimiter = a.text(1, u" "_qs);
    const int most = a.integer(2, -1);
    const Qt::CaseSensitivity sensitivity = caseOf(a, 3);
    if (most < -1 || a.integer(3, 0) > compareAsText)
        throw ScriptError(ScriptError::InvalidCall);
    QList<QStringView> parts;
    qsizetype start = 0;
    if (!text.isEmpty() && most != 0) {
        while (!delimiter.isEmpty() && (most < 0 || parts.size() + 1 < most)) {
            const qsizetype end = text.indexOf(delimiter, start, sensitivity);
            if (end < 0)
                break;
            parts.append(QStringView(text).sliced(start, end - start));
            start = end + delimiter.size();
        }
        parts.append(QStringView(text).sliced(start));
    }
    Value result = Value::adoptArray(ArrayData::create(int(parts.size())));
    for (qsizetype i = 0; i < parts.size(); ++i)
        result.rawArray()->elements[i] = Value(parts[i]);
    return result;
}

/// Kept alive: a default member of one of its objects may change the script's variable.
Shared<ArrayData> listAt(const Arguments &arguments, int position)
{
    const Value &list = arguments[position];
    if (!list.isArray())
        throw ScriptError(list.isNull() ? ScriptError::InvalidNull : ScriptError::TypeMismatch);
    if (list.rawArray()->extents.size() > 1)
        throw ScriptError(ScriptError::InvalidCall);
    return Shared<ArrayData>(list.rawArray());
}

Value join(Interpreter &interpreter, Arguments &a)
{
    if (a[0].isObject()) {
        Value values[] = {defaultValue(a[0]), a[1]};
        Arguments arguments(values, 2);
        return join(interpreter, arguments);
    }
    if (a[0].isArray() && a[0].rawArray()->extents.size() > 1)
        throw ScriptError(ScriptError::TypeMismatch);
    const Shared<ArrayData> list = listAt(a, 0);
    const QString delimiter = a.text(1, u" "_qs);
    QString result;
    for (int i = 0; i < list->size; ++i) {
        if (i > 0)
            result += delimiter;
        const Value &element = list->elements[i];
        if (element.isText())
            result += element.view();
        else if (element.isNull())
            throw ScriptError(ScriptError::TypeMismatch);
        else
            result += element.toText();
        if (result.size() > TextData::longest)
            throw ScriptError(ScriptError::OutOfMemory);
    }
    return result;
}

Value filter(Interpreter &, Arguments &a)
{
    const Shared<ArrayData> list = listAt(a, 0);
    const QString wanted = a.text(1);
    const bool includes = a.boolean(2, true);
    const Qt::CaseSensitivity sensitivity = caseOf(a, 3);
    QStringList found;
    for (int i = 0; i < list->size; ++i) {
        const QString text = list->elements[i].toText();
        if (text.contains(wanted, sensitivity) == includes)
            found.append(text);
    }
    return Value::fromList(found);
}

Value compareTexts(Interpreter &, Arguments &a)
{
    const Value left = defaultValue(a[0]), right = defaultValue(a[1]);
    const Qt::CaseSensitivity sensitivity = caseOf(a, 2);
    if (left.isNull() || right.isNull())
        return Value::null();
    const int order = QString::compare(left.toText(), right.toText(), sensitivity);
    return order < 0 ? -1 : order > 0;
}

Value reverse(Interpreter &, Arguments &a)
{
    QString text = a.text(0);
    std::reverse(text.begin(), text.end());
    return text;
}

Value repeated(Interpreter &, Arguments &a)
{
    const int count = countAt(a, 0);
    const Value character = defaultValue(a[1]);
    if (character.isNull())
        return character;
    char16_t c = 0;
    if (character.isText()) {
        if (character.view().isEmpty())
            throw ScriptError(ScriptError::InvalidCall);
        c = character.view()[0].unicode();
    } else {
        c = textFromCode(character.toInt() & 0xFF)[0].unicode();
    }
    if (count > TextData::longest)
        throw ScriptError(ScriptError::OutOfMemory);
    TextData *text = count ? TextData::create(count, count) : nullptr;
    if (text)
        std::fill_n(text->characters, count, c);
    return Value::adoptText(text);
}

Value space(Interpreter &interpreter, Arguments &a)
{
    Value both[] = {a[0], Value(QStringView(u" "))};
    Arguments arguments(both, 2);
    return repeated(interpreter, arguments);
}

QChar firstCharacter(const Arguments &a)
{
    const QString text = a.text(0);
    if (text.isEmpty())
        throw ScriptError(ScriptError::InvalidCall);
    return text[0];
}

Value code(Interpreter &, Arguments &a) { return codeOfCharacter(firstCharacter(a)); }

Value codeUnit(Interpreter &, Arguments &a) { return int(qint16(firstCharacter(a).unicode())); }

Value codeByte(Interpreter &, Arguments &a) { return Value::fromByte(quint8(firstCharacter(a).unicode())); }

Value character(Interpreter &, Arguments &a)
{
    const int number = a.integer(0);
    if (number < 0 || number > 255)
        throw ScriptError(ScriptError::InvalidCall);
    return textFromCode(number);
}

Value characterByte(Interpreter &, Arguments &a)
{
    const int number = a.integer(0);
    if (number < 0 || number > 255)
        throw ScriptError(ScriptError::Overflow);
    const char byte = char(number);
    return textFromBytes({&byte, 1});
}

Value unit(Interpreter &, Arguments &a)
{
    const int number = a.integer(0);
    if (number < -32768 || number > 65535)
        throw ScriptError(ScriptError::InvalidCall);
    return QString(QChar(char16_t(number)));
}

/// Negative numbers show as many digits as their sub-type has.
Value inRadix(Arguments &a, int radix)
{
    const Value number = defaultValue(a[0]);
    if (number.isNull())
        return number;
    const int whole = number.toInt();
    const bool isShort = number.type() == Value::Integer || number.type() == Value::Boolean;
    return QString::number(isShort ? quint32(quint16(whole)) : quint32(whole), radix).toUpper();
}

Value escape(Interpreter &, Arguments &a)
{
    QString result;
    for (const QChar c : a.text(0)) {
        const char16_t unit = c.unicode();
        if (unit < 128 && (c.isLetterOrNumber() || QStringView(u"*@-_+./").contains(c)))
            result += c;
        else if (unit < 256)
            result += u'%' + QString::number(unit, 16).toUpper().rightJustified(2, u'0');
        else
            result += u"%u"_qs + QString::number(unit, 16).toUpper().rightJustified(4, u'0');
    }
    return result;
}

Value unescape(Interpreter &, Arguments &a)
{
    const QString text = a.text(0);
    QString result;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const int digits = text[i] != u'%' ? 0 : text.mid(i + 1, 1) == u"u" ? 4 : 2;
        const qsizetype start = i + (digits == 4 ? 2 : 1);
        const QString part = text.mid(start, digits);
        const bool isCode = digits && part.size() == digits
            && std::ranges::all_of(part, [](QChar c) { return isxdigit(c.unicode() < 128 ? c.unicode() : 0); });
        if (isCode) {
            result += QChar(char16_t(part.toUShort(nullptr, 16)));
            i = start + digits - 1;
        } else {
            result += text[i];
        }
    }
    return result;
}

constexpr Builtin functions[] = {
    {"Len", 1, 1, length},
    {"LenB", 1, 1, lengthInBytes},
    {"Left", 2, 2, part<leftPart>},
    {"LeftB", 2, 2, partInBytes<leftPart>},
    {"Right", 2, 2, part<rightPart>},
    {"RightB", 2, 2, partInBytes<rightPart>},
    {"Mid", 2, 3,
     [](Interpreter &, Arguments &a) {
         const Middle middle(a);
         return onText(a, 0, [&](QStringView text) { return Value(middle.of(text)); });
     }},
    {"MidB", 2, 3,
     [](Interpreter &, Arguments &a) {
         const Middle middle(a);
         return onBytes(a, [&](QByteArrayView bytes) { return textFromBytes(middle.of(bytes)); });
     }},
    {"UCase", 1, 1, changeCase<&QChar::toUpper>},
    {"LCase", 1, 1, changeCase<&QChar::toLower>},
    {"Trim", 1, 1, [](Interpreter &, Arguments &a) { return trimmed(a, true, true); }},
    {"LTrim", 1, 1, [](Interpreter &, Arguments &a) { return trimmed(a, true, false); }},
    {"RTrim", 1, 1, [](Interpreter &, Arguments &a) { return trimmed(a, false, true); }},
    {"InStr", 2, 4, find},
    {"InStrB", 2, 4,
     [](Interpreter &i, Arguments &a) {
         const Value found = find(i, a);
         return found.isNull() || found.rawLong() == 0 ? found : Value::fromLong(found.rawLong() * 2 - 1);
     }},
    {"InStrRev", 2, 4, findFromEnd},
    {"Replace", 3, 6, replace},
    {"Split", 1, 4, split},
    {"Join", 1, 2, join},
    {"Filter", 2, 4, filter},
    {"StrComp", 2, 3, compareTexts},
    {"StrReverse", 1, 1, reverse},
    {"String", 2, 2, repeated},
    {"Space", 1, 1, space},
    {"Asc", 1, 1, code},
    {"AscB", 1, 1, codeByte},
    {"AscW", 1, 1, codeUnit},
    {"Chr", 1, 1, character},
    {"ChrB", 1, 1, characterByte},
    {"ChrW", 1, 1, unit},
    {"Hex", 1, 1, [](Interpreter &, Arguments &a) { return inRadix(a, 16); }},
    {"Oct", 1, 1, [](Interpreter &, Arguments &a) { return inRadix(a, 8); }},
    {"Escape", 1, 1, escape},
    {"Unescape", 1, 1, unescape},
};

/// Windows-1252 where it differs from Unicode: codes 128 to 159.
constexpr char16_t upperCodes[] = {
    0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D, 0x017D, 0x8F,
    0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D, 0x017E, 0x0178,
};

} // namespace

QString textFromCode(int code) { return QString(QChar(code >= 128 && code < 160 ? upperCodes[code - 128] : char16_t(code))); }

int codeOfCharacter(QChar character)
{
    const auto found = std::ranges::find(upperCodes, character.unicode());
    if (found != std::end(upperCodes))
        return 128 + int(found - upperCodes);
    return character.unicode() < 256 ? character.unicode() : '?';
}

std::span<const Builtin> textFunctions() { return functions; }
