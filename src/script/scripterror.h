#pragma once

#include <QString>

/// What a script runs into, thrown by everything that works on its values. A host object throws one
/// of these too; the script may catch it with On Error Resume Next.
struct ScriptError
{
    // clang-format off
    /// The numbers that script writers know, with their texts in errorText().
    enum Number {
        InvalidCall = 5,
        Overflow = 6,
        OutOfMemory = 7,
        SubscriptOutOfRange = 9,
        ArrayLocked = 10,
        DivisionByZero = 11,
        TypeMismatch = 13,
        OutOfStack = 28,
        PermissionDenied = 70,
        ObjectNotSet = 91,
        ForNotInitialized = 92,
        InvalidNull = 94,
        ObjectRequired = 424,
        CannotCreateObject = 429,
        NoSuchMember = 438,
        UnknownLocale = 447,
        WrongArguments = 450,
        NotACollection = 451,
        KeyExists = 457,
        VariableUndefined = 500,
        IllegalAssignment = 501,
        InvalidReference = 505,
        ClassNotDefined = 506,
        Stopped = -2147467260, ///< the script ran too long, or asked too much

        // From the compiler, all below 1100; see isOfCompiler().
        CompilerOutOfMemory = 1001, SyntaxError = 1002, ExpectedOpeningParenthesis = 1005,
        ExpectedClosingParenthesis = 1006, ExpectedClosingBracket = 1007, ExpectedIdentifier = 1010,
        ExpectedEqualSign = 1011, ExpectedIf = 1012, ExpectedTo = 1013, ExpectedEnd = 1014, ExpectedFunction = 1015,
        ExpectedSub = 1016, ExpectedThen = 1017, ExpectedWend = 1018, ExpectedLoop = 1019, ExpectedNext = 1020,
        ExpectedCase = 1021, ExpectedSelect = 1022, ExpectedStatement = 1024, ExpectedEndOfStatement = 1025,
        ExpectedIntegerConstant = 1026, ExpectedLoopCondition = 1028, ExpectedWith = 1029, IdentifierTooLong = 1030,
        InvalidNumber = 1031, InvalidCharacter = 1032, UnterminatedText = 1033, InvalidMe = 1037,
        LoopWithoutDo = 1038, InvalidExit = 1039, InvalidLoopVariable = 1040, NameRedefined = 1041,
        ParenthesesInSubCall = 1044, ExpectedLiteral = 1045, ExpectedIn = 1046, ExpectedClass = 1047,
        MustBeInClass = 1048, ExpectedPropertyAccess = 1049, ExpectedProperty = 1050, InconsistentArguments = 1051,
        SeveralDefaults = 1052, ClassEventWithArguments = 1053, PropertyWithoutArgument = 1054, UnexpectedNext = 1055,
        MisplacedDefault = 1056, DefaultNotPublic = 1057, DefaultNotGet = 1058,

        // From regular expressions and dictionaries.
        InvalidPattern = 5017, UnexpectedQuantifier = 5018, UnclosedCharacterSet = 5019, UnclosedGroup = 5020,
        InvalidCharacterRange = 5021, ElementNotFound = 32811,
    };
    // clang-format on

    ScriptError(int number, const QString &description = {}, const QString &source = {})
        : number(number), description(description), source(source)
    {
    }

    bool isOfCompiler() const { return number > 1000 && number < 1100; }
    /// As Err and reports show them, with the usual texts where none was given.
    QString shownDescription() const;
    QString shownSource() const;

    int number;
    QString description; ///< empty: the usual text of the number
    QString source;      ///< empty: the interpreter itself
    QString subject;     ///< the name at fault; reports of uncaught errors add it
    QString helpFile;
    int helpContext = 0;

    // Where it happened, once known; from 1.
    int line = 0;
    int column = 0;
    QString lineText;
    bool endsScript = false; ///< no On Error Resume Next holds this one up
};

/// Throws with the name at fault.
[[noreturn]] void failWith(int number, const QString &subject);

/// The number that scripts know for a result code of the system, such as 7 for &H8007000E; any other as it is.
int numberOfResult(int code);

/// The usual text of an error number; "Unknown runtime error" if it has none.
QString errorText(int number);
