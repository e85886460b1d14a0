#pragma once

#include <QList>
#include <QString>

class KIVCharacter;
class Prompts;
class clsItem;

/// Asks for a data file of the user and adds traits of the character to it, each in the section of its type.
void SaveItemsToDataFile(const KIVCharacter &character, const QList<clsItem *> &items, Prompts &prompts);

/// How a whole character becomes a template.
struct TemplateOptions
{
    QString ItemName;
    bool ItemOwns = true;
    bool ItemLocks = false;
    bool ItemHides = false;
    bool ItemUseAdds = true; ///< names traits of the library instead of describing them
};
/// The entry of a data file. Added to an empty character, it gives the same traits.
QString characterAsTemplate(const KIVCharacter &character, const TemplateOptions &options);
/// Adds it to the data file.
bool SaveCharacterAsTemplate(const KIVCharacter &character, const TemplateOptions &options, const QString &path,
                             Prompts &prompts);
