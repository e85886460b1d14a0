#pragma once

#include <QString>

/// What a script runs into, thrown by everything that works on its values. A host object throws one
/// of these too; the script may catch it with On Error Resume Next.
struct ScriptError
{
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
        Stopped = -2147467260, ///< the script ran too long
    };

    ScriptError(int number, const QString &description = {}, const QString &source = {})
        : number(number), description(description), source(source) { }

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
