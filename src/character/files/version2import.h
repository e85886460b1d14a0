#pragma once

#include <QString>
#include <QStringList>

class KIVCharacter;

// Characters of the program's second version. They are read only, and saved in the present format.

/// Whether the file has a section that only such characters have.
bool isVersion2File(const QString &path);

/// The data files that the character was made with.
QStringList GetCharacterKIV2DataFilesUsed(const QString &path);

/// Fills a new character from the file, with the traits as the loaded library knows them, and calculates it.
bool FileReadKIV2(KIVCharacter &character, const QString &path);
