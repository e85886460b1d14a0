#pragma once

#include <QString>

/// A failed drawing or layout request, with the number that scripts see.
struct PageError
{
    enum Number {
        InvalidCall = 5,
        OutOfMemory = 7,
        OutOfRange = 9,
        FileNotFound = 53,
        FileAccess = 75,
        InvalidValue = 380,
        InvalidPicture = 481,
        PrinterError = 482,
    };

    int number = InvalidCall;
    QString text;
};
