#include "scripterror.h"

#include <algorithm>
#include <iterator>

namespace {

struct NumberedText
{
    int number;
    const char16_t *text;
};

// Sorted by number, for binary search. From 1001 on: errors of the compiler.
constexpr NumberedText texts[] = {
    {ScriptError::Stopped, u"The script was stopped because it ran too long"},
    {3, u"Return without GoSub"},
    {5, u"Invalid procedure call or argument"},
    {6, u"Overflow"},
    {7, u"Out of memory"},
    {9, u"Subscript out of range"},
    {10, u"This array is fixed or temporarily locked"},
    {11, u"Division by zero"},
    {13, u"Type mismatch"},
    {14, u"Out of string space"},
    {17, u"Can't perform requested operation"},
    {28, u"Out of stack space"},
    {35, u"Sub or Function not defined"},
    {48, u"Error in loading DLL"},
    {51, u"Internal error"},
    {52, u"Bad file name or number"},
    {53, u"File not found"},
    {54, u"Bad file mode"},
    {55, u"File already open"},
    {57, u"Device I/O error"},
    {58, u"File already exists"},
    {61, u"Disk full"},
    {62, u"Input past end of file"},
    {67, u"Too many files"},
    {68, u"Device unavailable"},
    {70, u"Permission denied"},
    {71, u"Disk not ready"},
    {74, u"Can't rename with different drive"},
    {75, u"Path/File access error"},
    {76, u"Path not found"},
    {91, u"Object variable not set"},
    {92, u"For loop not initialized"},
    {93, u"Invalid pattern string"},
    {94, u"Invalid use of Null"},
    {322, u"Can't create necessary temporary file"},
    {424, u"Object required"},
    {429, u"ActiveX component can't create object"},
    {430, u"Class doesn't support Automation"},
    {432, u"File name or class name not found during Automation operation"},
    {438, u"Object doesn't support this property or method"},
    {440, u"Automation error"},
    {445, u"Object doesn't support this action"},
    {446, u"Object doesn't support named arguments"},
    {447, u"Object doesn't support current locale setting"},
    {448, u"Named argument not found"},
    {449, u"Argument not optional"},
    {450, u"Wrong number of arguments or invalid property assignment"},
    {451, u"Object not a collection"},
    {453, u"Specified DLL function not found"},
    {455, u"Code resource lock error"},
    {457, u"This key is already associated with an element of this collection"},
    {458, u"Variable uses an Automation type not supported in VBScript"},
    {462, u"The remote server machine does not exist or is unavailable"},
    {481, u"Invalid picture"},
    {500, u"Variable is undefined"},
    {501, u"Illegal assignment"},
    {502, u"Object not safe for scripting"},
    {503, u"Object not safe for initializing"},
    {504, u"Object not safe for creating"},
    {505, u"Invalid or unqualified reference"},
    {506, u"Class not defined"},
    {507, u"An exception occurred"},
    {1001, u"Out of memory"},
    {1002, u"Syntax error"},
    {1003, u"Expected ':'"},
    {1005, u"Expected '('"},
    {1006, u"Expected ')'"},
    {1007, u"Expected ']'"},
    {1010, u"Expected identifier"},
    {1011, u"Expected '='"},
    {1012, u"Expected 'If'"},
    {1013, u"Expected 'To'"},
    {1014, u"Expected 'End'"},
    {1015, u"Expected 'Function'"},
    {1016, u"Expected 'Sub'"},
    {1017, u"Expected 'Then'"},
    {1018, u"Expected 'Wend'"},
    {1019, u"Expected 'Loop'"},
    {1020, u"Expected 'Next'"},
    {1021, u"Expected 'Case'"},
    {1022, u"Expected 'Select'"},
    {1023, u"Expected expression"},
    {1024, u"Expected statement"},
    {1025, u"Expected end of statement"},
    {1026, u"Expected integer constant"},
    {1027, u"Expected 'While' or 'Until'"},
    {1028, u"Expected 'While', 'Until' or end of statement"},
    {1029, u"Expected 'With'"},
    {1030, u"Identifier too long"},
    {1031, u"Invalid number"},
    {1032, u"Invalid character"},
    {1033, u"Unterminated string constant"},
    {1034, u"Unterminated comment"},
    {1037, u"Invalid use of 'Me' keyword"},
    {1038, u"'loop' without 'do'"},
    {1039, u"Invalid 'exit' statement"},
    {1040, u"Invalid 'for' loop control variable"},
    {1041, u"Name redefined"},
    {1042, u"Must be first statement on the line"},
    {1043, u"Cannot assign to non-ByVal argument"},
    {1044, u"Cannot use parentheses when calling a Sub"},
    {1045, u"Expected literal constant"},
    {1046, u"Expected 'In'"},
    {1047, u"Expected 'Class'"},
    {1048, u"Must be defined inside a Class"},
    {1049, u"Expected Let or Set or Get in property declaration"},
    {1050, u"Expected 'Property'"},
    {1051, u"Number of arguments must be consistent across properties specification"},
    {1052, u"Cannot have multiple default property/method in a Class"},
    {1053, u"Class initialize or terminate do not have arguments"},
    {1054, u"Property set or let must have at least one argument"},
    {1055, u"Unexpected 'Next'"},
    {1056, u"'Default' can be specified only on 'Property' or 'Function' or 'Sub'"},
    {1057, u"'Default' specification must also specify 'Public'"},
    {1058, u"'Default' specification can only be on Property Get"},
    {5016, u"Regular Expression object expected"},
    {5017, u"Syntax error in regular expression"},
    {5018, u"Unexpected quantifier"},
    {5019, u"Expected ']' in regular expression"},
    {5020, u"Expected ')' in regular expression"},
    {5021, u"Invalid range in character set"},
    {32811, u"Element not found"},
};
static_assert(std::ranges::is_sorted(texts, {}, &NumberedText::number));

struct ResultCode
{
    quint32 code;
    int number;
};

// Sorted by code, for binary search.
constexpr ResultCode resultCodes[] = {
    {0x80004001, 445}, {0x80004002, 430}, {0x80020001, 438}, {0x80020003, 438}, {0x80020004, 448}, {0x80020005, 13},
    {0x80020006, 438}, {0x80020007, 446}, {0x80020008, 458}, {0x8002000A, 6}, {0x8002000B, 9}, {0x8002000C, 447},
    {0x8002000D, 10}, {0x8002000E, 450}, {0x8002000F, 449}, {0x80020011, 451}, {0x80020012, 11}, {0x8002802F, 453},
    {0x80028CA0, 13}, {0x80028CA1, 9}, {0x80028CA2, 57}, {0x80028CA3, 322}, {0x80030002, 53}, {0x80030003, 76},
    {0x80030004, 67}, {0x80030005, 70}, {0x80030008, 7}, {0x80030012, 67}, {0x80030013, 70}, {0x8003001D, 57},
    {0x8003001E, 57}, {0x80030020, 75}, {0x80030021, 70}, {0x80030050, 58}, {0x80030070, 61}, {0x800300FC, 53},
    {0x80030100, 70}, {0x80030101, 70}, {0x80030103, 57}, {0x80040154, 429}, {0x800401E3, 429}, {0x800401E6, 432},
    {0x800401EA, 432}, {0x800401F3, 429}, {0x800401F5, 429}, {0x800401FE, 429}, {0x80070005, 70}, {0x8007000E, 7},
    {0x80070057, 5}, {0x800706BA, 462}, {0x80080005, 429},
};
static_assert(std::ranges::is_sorted(resultCodes, {}, &ResultCode::code));

} // namespace

int numberOfResult(int code)
{
    if (quint32(code) >> 16 == 0x800A)
        return code & 0xFFFF; // a script's own error as other programs see it
    const auto found = std::ranges::lower_bound(resultCodes, quint32(code), {}, &ResultCode::code);
    return found != std::end(resultCodes) && found->code == quint32(code) ? found->number : code;
}

QString errorText(int number)
{
    const auto found = std::ranges::lower_bound(texts, number, {}, &NumberedText::number);
    if (found == std::end(texts) || found->number != number)
        return QStringLiteral("Unknown runtime error");
    return QString::fromUtf16(found->text);
}

void failWith(int number, const QString &subject)
{
    ScriptError failure(number);
    failure.subject = subject;
    throw failure;
}
