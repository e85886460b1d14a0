#include "programwindows.h"

#include "darkboxes.h"
#include "datasetwindows.h"
#include "editors.h"
#include "optionwindows.h"
#include "pagewindows.h"
#include "personwindows.h"
#include "quickviewwindow.h"
#include "templatewindows.h"
#include "traitwindows.h"

#include <QApplication>

ProgramWindows::ProgramWindows(const StartArguments &start, DialogPrompts &prompts)
    : program(start, prompts), window(program, prompts), desk{program, prompts, window.windows(), window, samples}
{
    showBoxesInDarkColours();
    showPlaceholdersInDarkColours();
    for (const auto install : {installTraitWindows, installEditors, installPersonWindows, installPageWindows, installQuickView,
                               installOptionWindows, installTemplateWindows, installDataSetWindows})
        install(desk);
    for (QObject *rule :
         std::initializer_list<QObject *>{&enterKey, &lateClicks, &singleLines, &wholeNumbers, &wheelRules, &typedValues})
        qApp->installEventFilter(rule);
    QObject::connect(&program.commands, &Commands::storesTyped, &typedValues, &TypedValues::store);
    QApplication::setKeyboardInputInterval(1'200); // who looks for each key still means one name, not a new one by each letter
}

void ProgramWindows::keepForNextStart()
{
    program.commands.storeTyped();
    program.backups.SaveBackupCharacters();
    program.saveSettings();
    window.keepPlaces();
}
