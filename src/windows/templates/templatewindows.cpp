#include "templatewindows.h"

#include "desk.h"
#include "dialogprompts.h"
#include "log.h"
#include "reorderneedsdialog.h"
#include "traitsaving.h"
#include "templatebuilder.h"
#include "templateoptionsdialog.h"
#include "traitediting.h"

#include <QPointer>

static void saveAsTemplate(Desk &desk, KIVCharacter &character, const QString &dataFile)
{
    TemplateOptions options;
    options.ItemName = character.Name;
    TemplateOptionsDialog dialog(options, &desk.frame);
    if (dialog.isAccepted())
        SaveCharacterAsTemplate(character, dialog.options(), dataFile, desk.prompts);
    else
        LogWrite(u"Saving template to file was canceled. Template was not saved."_qs, LogKind::Warning);
}

void installTemplateWindows(Desk &desk)
{
    const auto builder = std::make_shared<QPointer<TemplateBuilder>>();
    desk.program.commands.on(u"BUILDERTEMPLATE", [&desk, builder](const QString &) {
        if (!*builder) {
            *builder = new TemplateBuilder(desk);
            (*builder)->setAttribute(Qt::WA_DeleteOnClose);
        }
        (*builder)->show();
        (*builder)->raise();
        (*builder)->activateWindow();
    });
    // It has no parent, so that it can stand behind the main window.
    QObject::connect(&desk.frame, &QObject::destroyed, [builder] { delete builder->data(); });
    desk.program.documents.others += {[builder] { return !*builder || (*builder)->mayDiscard(); },
                                      [builder] {
                                          if (*builder)
                                              (*builder)->discard();
                                      }};
    desk.program.documents.saveAsTemplate = [&desk](KIVCharacter &character, const QString &dataFile) {
        saveAsTemplate(desk, character, dataFile);
    };
    // The keys of traits of the current character, from the editor.
    desk.program.commands.on(u"SAVETRAITS", [&desk](const QString &keys) {
        if (const KIVCharacter *character = desk.program.characters.current())
            SaveItemsToDataFile(*character, traitsOf(*character, keys.split(u',')), desk.prompts);
    });
    desk.samples[u"Template Builder"_qs] = [&desk] { return std::make_unique<TemplateBuilder>(desk); };
    desk.samples[u"Reorder Prerequisites"_qs] = [] {
        const QList<TraitAndValue> needs{{u"AD:Battle Calm"_qs, {}}, {u"OR"_qs, {}}, {u"SK:Sword"_qs, u"=12"_qs}};
        return std::make_unique<ReorderNeedsDialog>(needs, nullptr);
    };
    desk.samples[u"Template Options"_qs] = [] { return std::make_unique<TemplateOptionsDialog>(TemplateOptions(), nullptr); };
}
