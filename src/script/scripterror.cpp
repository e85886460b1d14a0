#include "scripterror.h"

#include <algorithm>
#include <iterator>

namespace {

struct NumberedText
{
    int number;
    const char16_t *text;
};

// Sorted by number, for binary search. The unnamed ones are for Err.Raise.
constexpr NumberedText texts[] = {
    {ScriptError::Stopped, u"The script was stopped before it had finished"},
    {3, u"Return without GoSub"},
    {ScriptError::InvalidCall, u"Invalid procedure call or argument"},
    {ScriptError::Overflow, u"Overflow"},
    {ScriptError::OutOfMemory, u"Out of memory"},
    {ScriptError::SubscriptOutOfRange, u"Subscript out of range"},
    {ScriptError::ArrayLocked, u"This array is fixed or temporarily locked"},
    {ScriptError::DivisionByZero, u"Division by zero"},
    {ScriptError::TypeMismatch, u"Type mismatch"},
    {14, u"Out of string space"},
    {17, u"Can't perform requested operation"},
    {ScriptError::OutOfStack, u"Out of stack space"},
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
    {ScriptError::PermissionDenied, u"Permission denied"},
    {71, u"Disk not ready"},
    {74, u"Can't rename with different drive"},
    {75, u"Path/File access error"},
    {76, u"Path not found"},
    {ScriptError::ObjectNotSet, u"Object variable not set"},
    {ScriptError::ForNotInitialized, u"For loop not initialized"},
    {93, u"Invalid pattern string"},
    {ScriptError::InvalidNull, u"Invalid use of Null"},
    {322, u"Can't create necessary temporary file"},
    {ScriptError::ObjectRequired, u"Object required"},
    {ScriptError::CannotCreateObject, u"ActiveX component can't create object"},
    {430, u"Class doesn't support Automation"},
    {432, u"File name or class name not found during Automation operation"},
    {ScriptError::NoSuchMember, u"Object doesn't support this property or method"},
    {440, u"Automation error"},
    {445, u"Object doesn't support this action"},
    {446, u"Object doesn't support named arguments"},
    {ScriptError::UnknownLocale, u"Object doesn't support current locale setting"},
    {448, u"Named argument not found"},
    {449, u"Argument not optional"},
    {ScriptError::WrongArguments, u"Wrong number of arguments or invalid property assignment"},
    {ScriptError::NotACollection, u"Object not a collection"},
    {453, u"Specified DLL function not found"},
    {455, u"Code resource lock error"},
    {ScriptError::KeyExists, u"This key is already associated with an element of this collection"},
    {458, u"Variable uses an Automation type not supported in VBScript"},
    {462, u"The remote server machine does not exist or is unavailable"},
    {481, u"Invalid picture"},
    {ScriptError::VariableUndefined, u"Variable is undefined"},
    {ScriptError::IllegalAssignment, u"Illegal assignment"},
    {502, u"Object not safe for scripting"},
    {503, u"Object not safe for initializing"},
    {504, u"Object not safe for creating"},
    {ScriptError::InvalidReference, u"Invalid or unqualified reference"},
    {ScriptError::ClassNotDefined, u"Class not defined"},
    {507, u"An exception occurred"},
    {ScriptError::CompilerOutOfMemory, u"Out of memory"},
    {ScriptError::SyntaxError, u"Syntax error"},
    {1003, u"Expected ':'"},
    {ScriptError::ExpectedOpeningParenthesis, u"Expected '('"},
    {ScriptError::ExpectedClosingParenthesis, u"Expected ')'"},
    {ScriptError::ExpectedClosingBracket, u"Expected ']'"},
    {ScriptError::ExpectedIdentifier, u"Expected identifier"},
    {ScriptError::ExpectedEqualSign, u"Expected '='"},
    {ScriptError::ExpectedIf, u"Expected 'If'"},
    {ScriptError::ExpectedTo, u"Expected 'To'"},
    {ScriptError::ExpectedEnd, u"Expected 'End'"},
    {ScriptError::ExpectedFunction, u"Expected 'Function'"},
    {ScriptError::ExpectedSub, u"Expected 'Sub'"},
    {ScriptError::ExpectedThen, u"Expected 'Then'"},
    {ScriptError::ExpectedWend, u"Expected 'Wend'"},
    {ScriptError::ExpectedLoop, u"Expected 'Loop'"},
    {ScriptError::ExpectedNext, u"Expected 'Next'"},
    {ScriptError::ExpectedCase, u"Expected 'Case'"},
    {ScriptError::ExpectedSelect, u"Expected 'Select'"},
    {1023, u"Expected expression"},
    {ScriptError::ExpectedStatement, u"Expected statement"},
    {ScriptError::ExpectedEndOfStatement, u"Expected end of statement"},
    {ScriptError::ExpectedIntegerConstant, u"Expected integer constant"},
    {1027, u"Expected 'While' or 'Until'"},
    {ScriptError::ExpectedLoopCondition, u"Expected 'While', 'Until' or end of statement"},
    {ScriptError::ExpectedWith, u"Expected 'With'"},
    {ScriptError::IdentifierTooLong, u"Identifier too long"},
    {ScriptError::InvalidNumber, u"Invalid number"},
    {ScriptError::InvalidCharacter, u"Invalid character"},
    {ScriptError::UnterminatedText, u"Unterminated string constant"},
    {1034, u"Unterminated comment"},
    {ScriptError::InvalidMe, u"Invalid use of 'Me' keyword"},
    {ScriptError::LoopWithoutDo, u"'loop' without 'do'"},
    {ScriptError::InvalidExit, u"Invalid 'exit' statement"},
    {ScriptError::InvalidLoopVariable, u"Invalid 'for' loop control variable"},
    {ScriptError::NameRedefined, u"Name redefined"},
    {1042, u"Must be first statement on the line"},
    {1043, u"Cannot assign to non-ByVal argument"},
    {ScriptError::ParenthesesInSubCall, u"Cannot use parentheses when calling a Sub"},
    {ScriptError::ExpectedLiteral, u"Expected literal constant"},
    {ScriptError::ExpectedIn, u"Expected 'In'"},
    {ScriptError::ExpectedClass, u"Expected 'Class'"},
    {ScriptError::MustBeInClass, u"Must be defined inside a Class"},
    {ScriptError::ExpectedPropertyAccess, u"Expected Let or Set or Get in property declaration"},
    {ScriptError::ExpectedProperty, u"Expected 'Property'"},
    {ScriptError::InconsistentArguments, u"Number of arguments must be consistent across properties specification"},
    {ScriptError::SeveralDefaults, u"Cannot have multiple default property/method in a Class"},
    {ScriptError::ClassEventWithArguments, u"Class initialize or terminate do not have arguments"},
    {ScriptError::PropertyWithoutArgument, u"Property set or let must have at least one argument"},
    {ScriptError::UnexpectedNext, u"Unexpected 'Next'"},
    {ScriptError::MisplacedDefault, u"'Default' can be specified only on 'Property' or 'Function' or 'Sub'"},
    {ScriptError::DefaultNotPublic, u"'Default' specification must also specify 'Public'"},
    {ScriptError::DefaultNotGet, u"'Default' specification can only be on Property Get"},
    {5016, u"Regular Expression object expected"},
    {ScriptError::InvalidPattern, u"Syntax error in regular expression"},
    {ScriptError::UnexpectedQuantifier, u"Unexpected quantifier"},
    {ScriptError::UnclosedCharacterSet, u"Expected ']' in regular expression"},
    {ScriptError::UnclosedGroup, u"Expected ')' in regular expression"},
    {ScriptError::InvalidCharacterRange, u"Invalid range in character set"},
    {ScriptError::ElementNotFound, u"Element not found"},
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
    {0x80020006, 438}, {0x80020007, 446}, {0x80020008, 458}, {0x8002000A, 6},   {0x8002000B, 9},   {0x8002000C, 447},
    {0x8002000D, 10},  {0x8002000E, 450}, {0x8002000F, 449}, {0x80020011, 451}, {0x80020012, 11},  {0x8002802F, 453},
    {0x80028CA0, 13},  {0x80028CA1, 9},   {0x80028CA2, 57},  {0x80028CA3, 322}, {0x80030002, 53},  {0x80030003, 76},
    {0x80030004, 67},  {0x80030005, 70},  {0x80030008, 7},   {0x80030012, 67},  {0x80030013, 70},  {0x8003001D, 57},
    {0x8003001E, 57},  {0x80030020, 75},  {0x80030021, 70},  {0x80030050, 58},  {0x80030070, 61},  {0x800300FC, 53},
    {0x80030100, 70},  {0x80030101, 70},  {0x80030103, 57},  {0x80040154, 429}, {0x800401E3, 429}, {0x800401E6, 432},
    {0x800401EA, 432}, {0x800401F3, 429}, {0x800401F5, 429}, {0x800401FE, 429}, {0x80070005, 70},  {0x8007000E, 7},
    {0x80070057, 5},   {0x800706BA, 462}, {0x80080005, 429},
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

QString ScriptError::shownDescription() const { return description.isEmpty() ? errorText(number) : description; }

QString ScriptError::shownSource() const
{
    if (!source.isEmpty())
        return source;
    return isOfCompiler() ? QStringLiteral("Microsoft VBScript compilation error")
                          : QStringLiteral("Microsoft VBScript runtime error");
}

void failWith(int number, const QString &subject)
{
    ScriptError failure(number);
    failure.subject = subject;
    throw failure;
}
