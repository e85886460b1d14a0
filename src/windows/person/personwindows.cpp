#include "personwindows.h"

#include "appearancedialog.h"
#include "campaigndialogs.h"
#include "desk.h"
#include "dialogprompts.h"
#include "loadoutdialog.h"
#include "notesdialog.h"
#include "portraitdialog.h"
#include "protectiondialog.h"
#include "restorepoint.h"

#include <QScopedValueRollback>
#include <QTimer>

#include <list>

namespace {

/// Stores what the user typed when the dialog ends with OK, and also before: the copies for the next start need it, however the
/// program ends. Cancel takes it back.
void editTexts(Desk &desk, const QList<KIVCharacter *> &characters, AnswerDialog &dialog, const std::function<void()> &store)
{
    std::list<RestorePoint> before;
    for (KIVCharacter *character : characters)
        before.emplace_back(*character);
    QObject::connect(&desk.program.commands, &Commands::storesTyped, &dialog, store);
    QTimer typing;
    QObject::connect(&typing, &QTimer::timeout, &dialog, [&] {
        store();
        desk.program.backups.SaveBackupCharacters();
    });
    typing.start(desk.program.backups.pause);
    if (dialog.isAccepted())
        return store();
    for (const RestorePoint &point : before)
        point.restore();
}

void editNotes(Desk &desk, KIVCharacter &character, NotesDialog::Tab first)
{
    NotesDialog dialog(character.Description, character.Notes, first, &desk.frame);
    editTexts(desk, {&character}, dialog, [&] {
        character.Description = dialog.description();
        character.Notes = dialog.notes();
    });
}

void editCampaign(Desk &desk, KIVCharacter &character)
{
    CampaignLogDialog dialog(character.Campaign, &desk.frame);
    editTexts(desk, {&character}, dialog, [&] { character.Campaign = dialog.campaign(); });
}

void editCampaignSettings(Desk &desk, KIVCharacter &character)
{
    CampaignSettingsDialog dialog(character.Campaign, &desk.frame);
    editTexts(desk, {&character}, dialog, [&] {
        clsCampaignInfo chosen = character.Campaign;
        dialog.store(chosen);
        if (chosen == character.Campaign)
            return; // a character that nobody changed asks for no saving
        character.Campaign = chosen;
        if (clsItem *techLevel = character.findItem(u"Tech Level", ItemTypes::Attribute)) {
            techLevel->setTagItem(u"basevalue", QString::number(character.Campaign.BaseTL));
            character.settle(*techLevel);
        }
    });
}

void editLoads(Desk &desk, KIVCharacter &character)
{
    const RestorePoint before(character);
    if (!LoadoutDialog(character, desk.prompts, &desk.frame).isAccepted())
        before.restore();
}

/// Which armour is worn stays after Cancel, but not what was stored because the session was about to end.
void editProtection(Desk &desk, KIVCharacter &character)
{
    ProtectionDialog dialog(character, &desk.frame);
    CharacterBackups &backups = desk.program.backups;
    const QScopedValueRollback copies(backups.withTyped, {[&](const auto &write) { dialog.withTyped(write); }});
    QTimer typing;
    QObject::connect(&typing, &QTimer::timeout, &dialog, [&] { backups.SaveBackupCharacters(); });
    typing.start(backups.pause);
    std::optional<RestorePoint> before;
    QObject::connect(&desk.program.commands, &Commands::storesTyped, &dialog, [&] {
        if (!before)
            before.emplace(character);
        dialog.takeOver();
    });
    if (!dialog.isAccepted() && before)
        before->restore();
}

void editAppearance(Desk &desk, KIVCharacter &character)
{
    AppearanceDialog dialog(character, &desk.frame);
    editTexts(desk, {&character}, dialog, [&] { dialog.store(character); });
}

void editPortrait(Desk &desk, KIVCharacter &character)
{
    PortraitDialog dialog(character.Portrait, desk.prompts, &desk.frame);
    if (dialog.isAccepted())
        character.Portrait = dialog.portrait();
}

void postToParty(Desk &desk)
{
    PartyLogDialog dialog(&desk.frame);
    const clsLogEntry proposed = dialog.entry();
    const QList<KIVCharacter *> party = desk.program.characters.all();
    bool isPosted = false;
    editTexts(desk, party, dialog, [&] {
        if (!isPosted && dialog.isVisible() && dialog.entry() == proposed)
            return; // nothing was typed yet
        for (KIVCharacter *character : party) {
            if (isPosted)
                character->Campaign.Log.removeLast();
            character->Campaign.Log.append(dialog.entry());
            character->Campaign.Calculate();
        }
        isPosted = true;
    });
}

} // namespace

void installPersonWindows(Desk &desk)
{
    Commands &commands = desk.program.commands;
    /// Each works on the character that is current when its window opens.
    const auto on = [&](QStringView word, auto edit) {
        commands.on(word, [&desk, edit](const QString &) {
            edit(desk, *desk.program.characters.current());
            desk.program.refresh.page();
        });
    };
    on(u"VIEWDESC", [](Desk &d, KIVCharacter &character) { editNotes(d, character, NotesDialog::Description); });
    on(u"VIEWNOTES", [](Desk &d, KIVCharacter &character) { editNotes(d, character, NotesDialog::Notes); });
    on(u"CAMPAIGNLOG", editCampaign);
    on(u"CAMPAIGNSETTINGS", editCampaignSettings);
    on(u"VIEWLOAD", editLoads);
    on(u"VIEWAPPEARANCE", editAppearance);
    on(u"VIEWPICTURE", editPortrait);
    on(u"VIEWPROTECTION", editProtection);
    on(u"PARTYLOG", [](Desk &d, KIVCharacter &) { postToParty(d); });

    const auto current = [&desk]() -> KIVCharacter & { return *desk.program.characters.current(); };
    Samples &samples = desk.samples;
    samples[u"Description"_qs] = [=] {
        return std::make_unique<NotesDialog>(current().Description, current().Notes, NotesDialog::Description, nullptr);
    };
    samples[u"Campaign Log"_qs] = [=] { return std::make_unique<CampaignLogDialog>(current().Campaign, nullptr); };
    samples[u"Campaign Settings"_qs] = [=] { return std::make_unique<CampaignSettingsDialog>(current().Campaign, nullptr); };
    samples[u"Party Log Entry"_qs] = [] { return std::make_unique<PartyLogDialog>(nullptr); };
    samples[u"Load-Out Manager"_qs] = [=, &desk] { return std::make_unique<LoadoutDialog>(current(), desk.prompts, nullptr); };
    samples[u"Appearance"_qs] = [=] { return std::make_unique<AppearanceDialog>(current(), nullptr); };
    samples[u"Portrait"_qs] = [=, &desk] { return std::make_unique<PortraitDialog>(current().Portrait, desk.prompts, nullptr); };
    samples[u"Protection"_qs] = [=] { return std::make_unique<ProtectionDialog>(current(), nullptr); };
}
