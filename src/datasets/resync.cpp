#include "resync.h"

#include "calc/calculationstate.h"
#include "character.h"
#include "kivsystem.h"
#include "log.h"
#include "restorepoint.h"
#include "tagtext.h"
#include "texts.h"
#include "traitprompts.h"
#include "traitrefresh.h"

#include <QHash>
#include <QScopeGuard>
#include <QSet>

#include <algorithm>

using enum ItemTypes::Type;

// Whoever opens a character may lack a data file that it was made with. What its traits use of that file's tables stays.

static void renewSkillTypes(KIVCharacter &character)
{
    const KeyedList<clsSkillCosts> former = character.SkillTypes;
    character.InitSkillTypes();
    for (const clsItem &item : character.Items)
        character.takeSkillType(item.SkillType, former);
}

static void renewGroups(KIVCharacter &character)
{
    const KIVSystem &library = character.library();
    QSet<QString> known;
    for (const clsRefItem &member : library.Groups)
        known += member.Group.toLower();
    clsSortedRefCollection strange;
    for (const clsRefItem &member : character.Groups) {
        if (!known.contains(member.Group.toLower()) || library.ItemPositionByNameOnly(member.Name, member.ItemType) < 0)
            strange.append(member, QString::number(strange.count()));
    }
    character.InitGroups();
    for (const clsItem &item : character.Items)
        character.takeGroups(item, strange);
}

static void renewCategories(KIVCharacter &character)
{
    const clsSortedCatCollection former = character.Cats;
    character.InitCats();
    for (const clsItem &item : character.Items)
        character.CheckForNewCats(item.TagItem(u"cat"), item.ItemType(), former);
}

static void renewBody(KIVCharacter &character)
{
    if (character.library().BodyTypes.contains(character.BodyType))
        character.updateBody();
}

const std::array<ResyncPart, resyncPartCount> resyncParts = {{
    {u"Skill Types", true, u"Skill Types", 0, renewSkillTypes},
    {u"Basic Damage List", true, u"Basic Damage List", 0, [](KIVCharacter &c) { c.InitBasicDamageList(); }},
    {u"Damage Breaks", true, u"Damage Conversions", 0, [](KIVCharacter &c) { c.InitDamageBreaks(); }},
    {u"Categories", true, u"Categories", 0, renewCategories},
    {u"Groups", true, u"Groups", 0, renewGroups},
    {u"Attributes", false, u"Attributes", Attribute},
    {u"Advantages", false, u"Advantages", Advantage},
    {u"Perks", false, u"Perks", Perk},
    {u"Disadvantages", false, u"Disadvantages", Disadvantage},
    {u"Quirks", false, u"Quirks", Quirk},
    {u"Skills", false, u"Skills", Skill},
    {u"Spells", false, u"Spells", Spell},
    {u"Equipment", false, u"Equipment", Equipment},
    {u"Body", true, u"Body", 0, renewBody},
}};

bool canResync(const KIVCharacter &character)
{
    if (character.library().Items.count() > 0)
        return true;
    character.prompts().report(Prompts::Severity::Information,
                               u"No data files are loaded, so there is nothing to resynchronize the character with."_qs);
    return false;
}

namespace {

/// The tags of a trait in their order. Calculated ones are made anew, and would end up behind others.
void keepOrderOfTags(clsItem &item, const QString &former)
{
    if (item.TagListNoFill() == former)
        return;
    QHash<QString, qsizetype> places;
    const QList<Tag> formerTags = ReturnTagItems(former);
    for (qsizetype i = formerTags.size() - 1; i >= 0; --i)
        places[formerTags[i].name] = i;
    QList<Tag> tags = ReturnTagItems(item.TagListNoFill());
    std::ranges::stable_sort(tags, {}, [&](const Tag &tag) { return places.value(tag.name, formerTags.size()); });
    QString text;
    for (const Tag &tag : std::as_const(tags))
        text += u',' + tag.name + u'(' + tag.value + u')';
    item.NewTagList(text);
}

/// The order of a list of bonuses, for when they have been made anew.
class BonusOrder
{
public:
    explicit BonusOrder(const KeyedList<clsBonus> &bonuses)
    {
        for (const clsBonus &bonus : bonuses) {
            m_givers.insert(bonus.Owner, m_givers.value(bonus.Owner, m_places.size()));
            m_places.insert(keyOf(bonus), m_places.value(keyOf(bonus), m_places.size()));
        }
    }
    qsizetype firstOf(const ModifierHolder *giver) const { return m_givers.value(giver, m_places.size()); }
    void restoreTo(KeyedList<clsBonus> &bonuses) const
    {
        std::vector<std::shared_ptr<clsBonus>> members;
        for (int i = 0; i < bonuses.count(); ++i)
            members.push_back(bonuses.share(i));
        std::ranges::stable_sort(members, {},
                                 [this](const auto &bonus) { return m_places.value(keyOf(*bonus), m_places.size()); });
        bonuses.clear();
        for (const std::shared_ptr<clsBonus> &bonus : members)
            bonuses.add(bonus);
    }

private:
    static std::pair<const ModifierHolder *, QString> keyOf(const clsBonus &bonus) { return {bonus.Owner, bonus.FullBonusText}; }

    QHash<std::pair<const ModifierHolder *, QString>, qsizetype> m_places;
    QHash<const ModifierHolder *, qsizetype> m_givers;
};

/// Modifiers and templates stay as they were made. Says whether the library has other rules for one by now. Those that ask
/// something have other texts anyway.
bool hasOldRules(const SolverItem &own, const SolverItem *definition)
{
    static constexpr QStringView rules[] = {u"cost", u"gives", u"conditional", u"adds", u"creates"};
    return definition && definition->TagItem(u"x").isEmpty() && std::ranges::any_of(rules, [&](QStringView tag) {
               const QString current = definition->TagItem(tag);
               return current != own.TagItem(tag) && !current.contains(u'#');
           });
}

class Resynchronization
{
public:
    Resynchronization(KIVCharacter &character, const ResyncChoice &choice)
        : m_character(character), m_choice(choice), m_progress(character.prompts().startProgress(u"Resynchronize"_qs))
    {
    }

    /// Returns false when the user stopped it.
    bool run()
    {
        LogWrite(u"Beginning Resynchronize..."_qs);
        QList<std::pair<clsItem *, QString>> tags;
        for (clsItem &item : m_character.Items)
            tags.append({&item, item.TagListNoFill()});
        {
            // Halfway, limits would cut down what fits again in the end.
            const RecalculationHold hold(m_character);
            for (const ResyncPart &part : chosenParts()) {
                LogWrite(u"Resyncing %1..."_qs.arg(part.logged));
                if (part.renew)
                    part.renew(m_character);
                else if (!renewTraits(part.itemType))
                    return false;
                if (part.itemType == ItemTypes::Attribute)
                    setTechLevel(); // the traits that follow fit themselves to it
                LogWrite(u"... done."_qs);
            }
            for (const ResyncPart &part : chosenParts()) {
                if (part.renew == renewSkillTypes || part.renew == renewCategories || part.renew == renewGroups)
                    part.renew(m_character); // without what its traits have just left
            }
            const bool renewsTraits = std::ranges::any_of(chosenParts(), [](const ResyncPart &part) { return !part.renew; });
            for (const clsItem &item : m_character.ItemsByType[Template]) {
                if (renewsTraits && hasOldRules(item, m_character.definitionOf(item)))
                    m_unchanged += item.FullNameTL();
            }
            renewBonuses();
            setTechLevel();
        }
        LogWrite(u"... Resynchronize complete"_qs);
        LogWrite(u"Recalculating..."_qs);
        m_character.RecalculateAll();
        for (const auto &[item, former] : std::as_const(tags))
            keepOrderOfTags(*item, former);
        m_bonusOrder.restoreTo(m_character.Bonuses);
        m_conditionalOrder.restoreTo(m_character.Conditionals);
        LogWrite(u"... done."_qs);
        if (!m_notFound.isEmpty()) {
            LogWrite(u"Following items not found for Resync:"_qs);
            for (const clsItem *item : std::as_const(m_notFound))
                LogWrite(item->FullNameTL());
        }
        return true;
    }

    void tellUnchanged()
    {
        if (m_unchanged.isEmpty())
            return;
        m_progress.reset();
        m_character.prompts().showMessage(
            {u"Resynchronize"_qs,
             u"These keep their old rules: templates, modifiers (named behind their traits), whatever asks something when it is "
             "added and what isn't among the available traits. To renew an available one, remove it and add it again."_qs,
             m_unchanged.join(u'\n')});
    }

private:
    /// Tables first, as the traits are calculated with them.
    QList<ResyncPart> chosenParts() const
    {
        QList<ResyncPart> parts;
        for (size_t i = 0; i < resyncPartCount; ++i) {
            if (m_choice[i])
                parts += resyncParts[i];
        }
        std::ranges::stable_partition(parts, [](const ResyncPart &part) { return part.renew != nullptr; });
        return parts;
    }

    bool renewTraits(int type)
    {
        if (type == Attribute)
            addMissingAttributes();
        QList<clsItem *> items; // a trait can change its place meanwhile
        for (clsItem &item : m_character.ItemsByType[size_t(type)])
            items += &item;
        for (qsizetype i = 0; i < items.size(); ++i) {
            clsItem &item = *items[i];
            if (!m_progress->update(double(i) / double(items.size()), u"Checking "_qs + item.FullName()))
                return false;
            const bool isMeantToStay = !item.TagItem(u"noresync").isEmpty() || !item.TagItem(u"disabled").isEmpty();
            if (const clsSystemItem *definition = m_character.definitionOf(item)) {
                if (!refreshTrait(m_character, item, *definition) && !isMeantToStay)
                    m_unchanged += item.FullNameTL();
            } else {
                LogWrite(item.FullName() + u" not found."_qs);
                m_notFound += &item;
                if (!isMeantToStay)
                    m_unchanged += item.FullNameTL() + u": not among the available traits"_qs;
            }
            forEachModifier(item, [&](const clsMod &modifier) {
                if (hasOldRules(modifier, m_character.library().Mods.item(modifier.SysCollectionKey())))
                    m_unchanged += u"%1 (%2)"_qs.arg(item.FullNameTL(), modifier.FullName());
            });
            m_character.CheckForNewCats(item.TagItem(u"cat"), type);
        }
        m_character.markChanged(type);
        return true;
    }

    void addMissingAttributes()
    {
        for (const clsSystemItem *definition : m_character.library().Items) {
            if (definition->ItemType() == Attribute && !hasAttribute(definition->FullName()))
                m_character.AddItemFromSystem(definition->collectionKey(), {.noBuild = true, .noAutoAddNeeds = true});
        }
    }

    /// Perhaps under the name that the user gave it.
    bool hasAttribute(const QString &name) const
    {
        return m_character.findItem(name, Attribute)
            || std::ranges::any_of(m_character.ItemsByType[Attribute],
                                   [&](const clsItem &item) { return equalsNoCase(item.TagItem(u"basedon"), name); });
    }

    /// In the order that they had, which decides how texts are put together.
    void renewBonuses()
    {
        LogWrite(u"Resyncing Bonuses..."_qs);
        QList<ModifierHolder *> holders;
        for (clsItem &item : m_character.Items) {
            holders += &item;
            forEachModifier(item, [&](clsMod &modifier) { holders += &modifier; });
        }
        std::ranges::stable_sort(holders, {}, [&](const ModifierHolder *holder) { return m_bonusOrder.firstOf(holder); });
        for (ModifierHolder *holder : std::as_const(holders)) {
            m_character.RemoveBonusesFromOwner(*holder, false);
            m_character.RemoveTaboosFromOwner(*holder);
            m_character.AddBonusesFromOwner(*holder);
            m_character.AddTaboosFromOwner(*holder);
        }
        LogWrite(u"... done."_qs);
    }

    void setTechLevel()
    {
        clsItem *techLevel = m_character.findItem(u"Tech Level", Attribute);
        if (!techLevel)
            return;
        techLevel->setTagItem(u"basevalue", QString::number(m_character.Campaign.BaseTL));
        m_character.calculate(*techLevel);
        m_character.TL();
    }

    KIVCharacter &m_character;
    ResyncChoice m_choice;
    std::unique_ptr<Progress> m_progress;
    const BonusOrder m_bonusOrder{m_character.Bonuses};
    const BonusOrder m_conditionalOrder{m_character.Conditionals};
    QList<const clsItem *> m_notFound;
    QStringList m_unchanged; ///< names of traits that can't be renewed
};

} // namespace

bool Resync(KIVCharacter &character, const ResyncChoice &choice)
{
    if (!canResync(character))
        return false;
    const RestorePoint before(character);
    auto takeBack = qScopeGuard([&before] { before.restore(); });
    Resynchronization resynchronization(character, choice);
    if (!resynchronization.run())
        return false;
    takeBack.dismiss();
    resynchronization.tellUnchanged();
    return true;
}
