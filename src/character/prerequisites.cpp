#include "character.h"

#include "directives/traitdirectives.h"
#include "kivsystem.h"
#include "log.h"
#include "traitprompts.h"
#include "tagtext.h"
#include "textsplitter.h"

// Adds what a trait needs, from texts like "SK:Stealth>=12" as the check of needs writes them.

namespace {

struct Condition
{
    explicit Condition(const QString &text);

    QString reference; ///< "SK:Guns (Pistol)", without quotes and braces
    TraitDirectives::CompareType comparison = TraitDirectives::Equal;
    QString value = QStringLiteral("0");
    QString tag; ///< "points", "baseapppoints" or empty
};

Condition::Condition(const QString &text)
{
    QStringList parts = ParseStringToArray(text, u"::", allNesting);
    if (parts.size() > 1) {
        const QString last = parts.takeLast();
        if (last == u"points" || last == u"baseapppoints")
            tag = last;
    }
    const TraitDirectives::Comparison compared = TraitDirectives::GetCompareParts(parts.join(QString()));
    reference = StripBraces(StripQuotes(compared.reference)).toString();
    if (compared.type != TraitDirectives::NoComparison) {
        comparison = compared.type;
        value = compared.value;
    }
}

} // namespace

void KIVCharacter::AddSpecifiedItems(const QString &requestor, const QString &conditions, bool noBuild)
{
    for (const QString &text : ParseToArray(conditions, u",", allNesting)) {
        const Condition condition(text);
        const auto adjust = [&](clsItem &item, const QString &tag) {
            TraitDirectives(*this).SetExistingItemToValue(item, condition.value, condition.comparison, tag);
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
                adjust(*item, condition.tag);
            }
        };
        const auto notFound = [&] {
            LogWrite(requestor + u": I couldn't find: "_qs + condition.reference + u". You'll have to add it manually."_qs);
        };

        const ItemReference reference = ParseItemReference(condition.reference);
        const QStringView name = reference.rest;
        const auto inLibrary = [&](int type) { return library().Items.at(library().ItemPositionByNameAndExt(name, type)); };
        if (reference.prefix.isEmpty()) {
            if (clsItem *attribute = findItem(name, ItemTypes::Attribute))
                adjustUnlessLocked(*attribute, {});
            else if (clsItem *spell = findItem(name, ItemTypes::Spell))
                adjustUnlessLocked(*spell, condition.tag);
            else if (const clsSystemItem *source = inLibrary(ItemTypes::Spell))
                add(*source, noBuild);
            else
                notFound();
            continue;
        }

        const int type = TypeIndexFromPrefix(reference.prefix);
        const bool anyExtension = ParseNameAndExt(name).ext.isEmpty();
        if (type == 0)
            continue; // a group or category: nothing that could be added
        if (clsItem *item = findItem(name, type)) {
            adjustUnlessLocked(*item, condition.tag);
        } else if (clsItem *namesake = anyExtension ? findItemByNameOnly(name, type) : nullptr) {
            adjust(*namesake, condition.tag);
        } else if (const clsSystemItem *source = inLibrary(type)) {
            add(*source, noBuild);
        } else if (anyExtension) {
            const QList<clsSystemItem *> candidates = library().GetAllItems(name, type);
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
