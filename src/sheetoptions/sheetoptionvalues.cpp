#include "sheetoptionvalues.h"

#include "inifile.h"
#include "numbers.h"
#include "texts.h"
#include "textsplitter.h"

#include <QRegularExpression>

namespace {

const QString emptyLongText = u"{{null}}"_qs;

bool countsAsFalse(const Value &element)
{
    if (element.isEmpty())
        return true;
    const QString text = element.toText();
    return text.isEmpty() || text == u"0" || text == u"False";
}

/// "&HFF" is a colour, too; what is no number counts as 0.
int colorFrom(const Value &value)
{
    try {
        return value.toInt();
    } catch (const ScriptError &) {
        return 0;
    }
}

} // namespace

int leadingWhole(const QString &text)
{
    static const QRegularExpression otherBase(u"^\\s*&([HO])([0-9A-F]*)"_qs, QRegularExpression::CaseInsensitiveOption);
    const auto match = otherBase.match(text);
    if (!match.hasMatch())
        return toInt(leadingNumber(text));
    return int(match.capturedView(2).toUInt(nullptr, equalsNoCase(match.capturedView(1), u"H") ? 16 : 8));
}

bool equalsTrue(const Value &value)
{
    const Value &v = value.variable();
    return v.isNumber() && v.toDouble() == -1;
}

int listItemCount(QStringView list) { return int(list.count(u'|')) + 1; }

int lastIndex(const Value &array) { return int(array.elements().size()) - 1; }

QString ReturnStringFromTrueFalseArray(const Value &array)
{
    if (!array.variable().isArray())
        throw ScriptError(ScriptError::TypeMismatch);
    QString text;
    for (const Value &element : array.elements().subspan(std::min<size_t>(1, array.elements().size()))) {
        if (!text.isEmpty())
            text += u'|';
        text += equalsTrue(element) ? u'1' : u'0';
    }
    return text;
}

Value ReturnTrueFalseArrayFromString(QStringView text)
{
    QList<Value> values{Value()};
    for (const QString &part : ParseToArray(text, u"|", Nesting::None))
        values.append(Value(part == u"1" || equalsNoCase(part, u"true")));
    return Value::fromList(values);
}

Value trueFalseArray(const Value &defaultValue, int count)
{
    const auto given = defaultValue.elements();
    QList<Value> values{given.empty() ? Value() : given[0]};
    for (int i = 1; i <= count; ++i)
        values.append(Value(size_t(i) < given.size() && !countsAsFalse(given[i])));
    return Value::fromList(values);
}

Value readOptionValue(const IniFile &file, const QString &section, const QString &name, SheetOptionType type,
                      const Value &defaultValue)
{
    using enum SheetOptionType;
    const bool isStored = file.contains(section, name);
    const QString stored = isStored ? file.text(section, name) : QString();
    switch (type) {
    case YesNo: return isStored ? stored != u"No" : equalsTrue(defaultValue);
    case TrueFalse: return isStored ? stored != u"False" : equalsTrue(defaultValue);
    case Color: return Value::fromLong(isStored ? file.number(section, name) : colorFrom(defaultValue));
    case ListNumber:
    case ListFlag: return Value::fromLong(isStored ? file.number(section, name) : leadingWhole(defaultValue.toText()));
    case ListArray: return isStored ? ReturnTrueFalseArrayFromString(stored) : defaultValue;
    case Text:
    case ListOrdered:
    case Variable:
        if (isStored)
            return stored == emptyLongText ? QString() : stored;
        break;
    default:
        if (isStored)
            return stored;
    }
    return defaultValue.toText();
}

void writeOptionValue(IniFile &file, const QString &section, const QString &name, SheetOptionType type, const Value &value)
{
    using enum SheetOptionType;
    switch (type) {
    case YesNo: file.setText(section, name, equalsTrue(value) ? u"Yes"_qs : u"No"_qs); break;
    case TrueFalse: file.setText(section, name, equalsTrue(value) ? u"True"_qs : u"False"_qs); break;
    case ListNumber:
    case ListFlag:
    case Color: file.setNumber(section, name, value.toInt()); break;
    case ListArray: file.setText(section, name, ReturnStringFromTrueFalseArray(value)); break;
    case Text: {
        const QString text = value.toText();
        file.setText(section, name, text.isEmpty() ? emptyLongText : text);
        break;
    }
    default: file.setText(section, name, value.toText());
    }
}
