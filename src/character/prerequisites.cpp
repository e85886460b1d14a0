#include "character.h"

#include "directives/traitdirectives.h"
#include "kivsystem.h"
#include "log.h"
#include "reference.h"
#include "traitprompts.h"
#include "textsplitter.h"

// Adds what a trait needs, from texts like "SK:Stealth>=12" as the check of needs writes them.

void KIVCharacter::AddSpecifiedItems(const QString &requestor, const QString &conditions, bool noBuild)
{
    for (const QString &text : ParseToArray(conditions, u",", allNesting)) {
        TraitDirectives::Comparison condition = TraitDirectives::GetCompareParts(text); // "SK:Guns (Pistol)>=12::points"
        if (condition.type == TraitDirectives::NoComparison)
            condition = {text, u"0"_qs, TraitDirectives::Equal};
        const Reference reference(condition.reference);
        QStringView value = condition.value;
        const QStringView valueTag = takeTag(value);
        QString wantedTag = (reference.tag.isEmpty() ? valueTag : reference.tag).toString();
        if (wantedTag != u"points" && wantedTag != u"baseapppoints")
            wantedTag.clear();
        const auto adjust = [&](clsItem &item, const QString &tag) {
            TraitDirectives(*this).SetExistingItemToValue(item, value.toString(), condition.type, tag);
        };
        const auto adjustUnlessLocked = [&](clsItem &item, const QString &tag) {
            if (item.TagItem(u"locked").isEmpty())
                return adjust(item, tag);
            const clsItem *owner = Items.item(u'k' + item.TagItem(u"keep"));
            LogWrite(u"Item '%1' is a component of item '%2', and can't be auto-adjusted by Needs."_qs.arg(
                item.FullName(), owner ? owner->FullName() : QString()));
        };
        const auto add = [&](const clsSystemItem &source, bool withoutBuild) {
            if (clsItem *item = itemByKey(AddItemFromSystem(source.collectionKey(), {.noBuild = withoutBuild}))) {
                LogWrite(u"Auto-added to character: "_qs + item->FullName());
                adjust(*item, wantedTag);
            }
        };
        const auto notFound = [&] {
            LogWrite(requestor + u": I couldn't find: "_qs + reference.text.toString() + u". You'll have to add it manually."_qs);
        };

        const QStringView name = reference.name;
        const auto inLibrary = [&](int type) { return library().Items.at(library().ItemPositionByNameAndExt(name, type)); };
        const auto named = traitsMeant(reference, *this);
        if (!reference.hasPrefix()) {
            if (!named.isEmpty())
                adjustUnlessLocked(*item(named.front()), {});
            else if (clsItem *spell = findItem(name, ItemTypes::Spell))
                adjustUnlessLocked(*spell, wantedTag);
            else if (const clsSystemItem *source = inLibrary(ItemTypes::Spell))
                add(*source, noBuild);
            else
                notFound();
            continue;
        }

        if (reference.type == ItemTypes::None)
            continue; // a group or category: nothing that could be added
        const auto namesakes = traitsMeant(reference, *this, Extensions::Any);
        if (!named.isEmpty()) {
            adjustUnlessLocked(*item(named.front()), wantedTag);
        } else if (!namesakes.isEmpty()) {
            adjust(*item(namesakes.front()), wantedTag);
        } else if (const clsSystemItem *source = inLibrary(reference.type)) {
            add(*source, noBuild);
        } else if (!reference.namesExtension()) {
            const QList<clsSystemItem *> candidates = library().GetAllItems(name, reference.type);
            if (candidates.isEmpty())
                notFound();
            else if (const clsSystemItem *chosen = chooseNeeded(requestor, name.toString(), candidates))
                add(*chosen, true);
        }
    }
}

const clsSystemItem *KIVCharacter::chooseNeeded(const QString &requestor, const QString &name,
                                                const QList<clsSystemItem *> &candidates)
{
    Prompts::ChoiceList choice;
    choice.title = u"Choose Item: "_qs + name;
    choice.text = u"%1 needs %2. Please select the specific one that you wish."_qs.arg(requestor, name);
    for (const clsSystemItem *candidate : candidates)
        choice.entries += candidate->FullName();
    choice.chosen = {0};
    const std::optional<QList<int>> chosen = prompts().choose(choice);
    return chosen && !chosen->isEmpty() ? candidates.at(chosen->first()) : nullptr;
}
