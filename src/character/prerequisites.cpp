#include "character.h"

#include "directives/traitdirectives.h"
#include "kivsystem.h"
#include "log.h"
#include "reference.h"
#include "traitprompts.h"
#include "tagtext.h"
#include "textsplitter.h"

// Adds what a trait needs, from texts like "SK:Stealth>=12" as the check of needs writes them.

namespace {

/// "SK:Guns (Pistol)>=12::points"
struct Condition
{
    explicit Condition(const QString &text) : compared(TraitDirectives::GetCompareParts(text)), reference(compared.reference)
    {
        QStringView number = compared.value;
        const QStringView valueTag = takeTag(number);
        const QStringView wanted = reference.tag.isEmpty() ? valueTag : reference.tag;
        if (wanted == u"points" || wanted == u"baseapppoints")
            tag = wanted.toString();
        if (compared.type != TraitDirectives::NoComparison) {
            comparison = compared.type;
            value = number.toString();
        }
    }
    Q_DISABLE_COPY_MOVE(Condition)

    TraitDirectives::Comparison compared;
    Reference reference; ///< views into it
    TraitDirectives::CompareType comparison = TraitDirectives::Equal;
    QString value = QStringLiteral("0");
    QString tag; ///< "points", "baseapppoints" or empty
};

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
            LogWrite(requestor + u": I couldn't find: "_qs + condition.reference.text.toString()
                     + u". You'll have to add it manually."_qs);
        };

        const Reference &reference = condition.reference;
        const QStringView name = reference.name;
        const int type = reference.type;
        const auto inLibrary = [&](int type) { return library().Items.at(library().ItemPositionByNameAndExt(name, type)); };
        const auto named = traitsMeant(reference, *this);
        if (!reference.hasPrefix()) {
            if (!named.isEmpty())
                adjustUnlessLocked(*item(named.front()), {});
            else if (clsItem *spell = findItem(name, ItemTypes::Spell))
                adjustUnlessLocked(*spell, condition.tag);
            else if (const clsSystemItem *source = inLibrary(ItemTypes::Spell))
                add(*source, noBuild);
            else
                notFound();
            continue;
        }

        if (type == ItemTypes::None)
            continue; // a group or category: nothing that could be added
        const auto namesakes = traitsMeant(reference, *this, Extensions::Any);
        if (!named.isEmpty()) {
            adjustUnlessLocked(*item(named.front()), condition.tag);
        } else if (!namesakes.isEmpty()) {
            adjust(*item(namesakes.front()), condition.tag);
        } else if (const clsSystemItem *source = inLibrary(type)) {
            add(*source, noBuild);
        } else if (!reference.namesExtension()) {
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
