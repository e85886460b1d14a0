#include "builtins.h"

#include "functions.h"

#include <QHash>

#include <vector>

namespace {

struct NumberConstant
{
    const char *name;
    int value;
    bool isLong = false;
};

// clang-format off
constexpr NumberConstant numbers[] = {
    {"vbEmpty", 0}, {"vbNull", 1}, {"vbInteger", 2}, {"vbLong", 3}, {"vbSingle", 4}, {"vbDouble", 5},
    {"vbCurrency", 6}, {"vbDate", 7}, {"vbString", 8}, {"vbObject", 9}, {"vbError", 10}, {"vbBoolean", 11},
    {"vbVariant", 12}, {"vbDataObject", 13}, {"vbDecimal", 14}, {"vbByte", 17}, {"vbArray", 8192},
    {"vbBinaryCompare", 0}, {"vbTextCompare", 1}, {"vbDatabaseCompare", 2},
    {"vbSunday", 1}, {"vbMonday", 2}, {"vbTuesday", 3}, {"vbWednesday", 4}, {"vbThursday", 5},
    {"vbFriday", 6}, {"vbSaturday", 7},
    {"vbUseSystem", 0}, {"vbUseSystemDayOfWeek", 0}, {"vbFirstJan1", 1}, {"vbFirstFourDays", 2}, {"vbFirstFullWeek", 3},
    {"vbGeneralDate", 0}, {"vbLongDate", 1}, {"vbShortDate", 2}, {"vbLongTime", 3}, {"vbShortTime", 4},
    {"vbUseDefault", -2}, {"vbTrue", -1}, {"vbFalse", 0},
    {"vbOKOnly", 0}, {"vbOKCancel", 1}, {"vbAbortRetryIgnore", 2}, {"vbYesNoCancel", 3}, {"vbYesNo", 4},
    {"vbRetryCancel", 5}, {"vbCritical", 16}, {"vbQuestion", 32}, {"vbExclamation", 48}, {"vbInformation", 64},
    {"vbDefaultButton1", 0}, {"vbDefaultButton2", 256}, {"vbDefaultButton3", 512}, {"vbDefaultButton4", 768},
    {"vbApplicationModal", 0}, {"vbSystemModal", 4096}, {"vbMsgBoxHelpButton", 16384, true},
    {"vbMsgBoxSetForeground", 65536}, {"vbMsgBoxRight", 524288}, {"vbMsgBoxRtlReading", 1048576},
    {"vbOK", 1}, {"vbCancel", 2}, {"vbAbort", 3}, {"vbRetry", 4}, {"vbIgnore", 5}, {"vbYes", 6}, {"vbNo", 7},
    {"vbBlack", 0, true}, {"vbRed", 0xFF, true}, {"vbGreen", 0xFF00, true}, {"vbYellow", 0xFFFF, true},
    {"vbBlue", 0xFF0000, true}, {"vbMagenta", 0xFF00FF, true}, {"vbCyan", 0xFFFF00, true}, {"vbWhite", 0xFFFFFF, true},
    {"vbObjectError", int(0x80040000), true},
};
// clang-format on

struct TextConstant
{
    const char *name;
    const char16_t *value;
};

constexpr TextConstant texts[] = {
    {"vbCr", u"\r"},   {"vbLf", u"\n"},       {"vbCrLf", u"\r\n"},      {"vbNewLine", u"\r\n"}, {"vbTab", u"\t"},
    {"vbBack", u"\b"}, {"vbFormFeed", u"\f"}, {"vbVerticalTab", u"\v"}, {"vbNullString", u""},
};

const std::vector<Builtin> &builtins()
{
    static const std::vector<Builtin> all = [] {
        std::vector<Builtin> joined;
        for (const auto &part : {textFunctions(), numberFunctions(), dateFunctions(), formatFunctions(), systemFunctions()})
            joined.insert(joined.end(), part.begin(), part.end());
        return joined;
    }();
    return all;
}

} // namespace

int builtinPosition(QStringView name)
{
    static const QHash<QString, int> positions = [] {
        QHash<QString, int> table;
        for (const Builtin &builtin : builtins())
            table.insert(QString::fromLatin1(builtin.name).toLower(), int(table.size()));
        return table;
    }();
    return positions.value(name.toString(), -1);
}

const Builtin &builtinAt(int position)
{
    static const Builtin *const first = builtins().data();
    return first[position];
}

const Value *builtinConstant(QStringView name)
{
    static const QHash<QString, Value> constants = [] {
        QHash<QString, Value> table;
        for (const NumberConstant &number : numbers) {
            table.insert(QString::fromLatin1(number.name).toLower(),
                         number.isLong ? Value::fromLong(number.value) : Value(number.value));
        }
        for (const TextConstant &text : texts)
            table.insert(QString::fromLatin1(text.name).toLower(), Value(QStringView(text.value)));
        table.insert(QStringLiteral("vbnullchar"), Value(QString(QChar(u'\0'))));
        return table;
    }();
    const auto found = constants.constFind(name.toString());
    return found == constants.cend() ? nullptr : &*found;
}
