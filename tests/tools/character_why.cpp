// Answers "why does this trait have this value?" for a new character.
//
//   character_why "program/data files" 6Sword "2Cold Nerve"
//
// adds the traits with these library keys (type number and name) and explains each of them.

#include "calc/why.h"
#include "character.h"
#include "config.h"
#include "datafilereader.h"
#include "kivsystem.h"
#include "traitprompts.h"
#include "textfile.h"

#include <QCoreApplication>
#include <QDir>

#include <cstdio>

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() < 3) {
        std::fputs("usage: character_why FOLDER KEY...\n", stderr);
        return 2;
    }

    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    const QDir folder(arguments[1]);
    DataFileReader reader(library);
    for (const QString &name : folder.entryList({u"*.qdf"_qs}))
        reader.read(ReadTextFile(folder.filePath(name)), name);
    library.setComplete();

    KIVCharacter character({&library, &config, &prompts});
    character.InitStartupValues();
    for (const QString &key : arguments.sliced(2)) {
        if (const clsItem *item = character.itemByKey(character.AddItemFromSystem(key)))
            std::fputs(qPrintable(whyTrait(*item)), stdout);
        else
            std::fprintf(stderr, "%s was not added\n", qPrintable(key));
    }
}
