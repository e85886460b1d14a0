#pragma once

#include "itemtypes.h"
#include "numbers.h"
#include "solver.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"

#include <memory>
#include <vector>

/// A trait or modifier of a sample character, made from a tag text: ",name(Luck),level(2)".
class SampleItem : public SolverItem
{
public:
    SampleItem(int type, int key, QString tags, const SolverItem *owner)
        : m_type(type), m_key(key), m_owner(owner), tags(std::move(tags))
    {
    }

    QString TagItem(QStringView tag) const override
    {
        const QString value = trimBlanks(tagValue(tags, tag)).toString();
        if (tag.endsWith(u'$'))
            return TextFunctionSolver(value, *this);
        return tag.endsWith(u'#') ? NumToText4(Solver(value, *this)) : value;
    }
    int IDKey() const override { return m_key; }
    int ItemType() const override { return m_type; }
    QString FullName() const override
    {
        const QString ext = TagItem(u"nameext");
        return ext.isEmpty() ? TagItem(u"name") : TagItem(u"name") + u" ("_qs + ext + u')';
    }
    QString LCaseName() const override { return TagItem(u"name").toLower(); }
    QString LCaseNameExt() const override { return TagItem(u"nameext").toLower(); }
    bool NeedsCheck() const override { return TagItem(u"needscheck") != u"0"; }
    const SolverItem *Owner() const override { return m_owner; }
    const SolverCharacter *ownerCharacter() const override { return m_owner ? m_owner->ownerCharacter() : nullptr; }
    int modCount() const override { return int(m_mods.size()); }
    const SolverItem *mod(int index) const override { return m_mods[index].get(); }

    SampleItem &addMod(const QString &modTags)
    {
        m_mods.push_back(std::make_unique<SampleItem>(0, 1000 + int(m_mods.size()), modTags, this));
        return *m_mods.back();
    }

private:
    int m_type;
    int m_key;
    const SolverItem *m_owner;
    std::vector<std::unique_ptr<SampleItem>> m_mods;

public:
    QString tags;
};

class SampleCharacter : public SolverCharacter
{
public:
    /// Keys run from 1 in the order of adding. Add in the order of the names.
    SampleItem &add(int type, const QString &tags)
    {
        items.push_back(std::make_unique<SampleItem>(type, int(items.size()) + 1, tags, this));
        return *items.back();
    }

    QString TagItem(QStringView tag) const override { return tagValue(tags, tag).toString(); }
    QString FullName() const override { return u"Sample"_qs; }
    int itemCount() const override { return int(items.size()); }
    const SolverItem *item(int position) const override { return items[position].get(); }
    const SolverItem *itemByKey(int key) const override { return key > 0 && key <= itemCount() ? items[key - 1].get() : nullptr; }
    int itemByNameAndExt(QStringView nameAndExt, int type, int from = 0) const override
    {
        const NameAndExt wanted = ParseNameAndExt(nameAndExt);
        return find(type, from, [&](const SampleItem &item) {
            return equalsNoCase(item.TagItem(u"name"), wanted.name) && equalsNoCase(item.TagItem(u"nameext"), wanted.ext);
        });
    }
    int itemByNameOnly(QStringView nameAndExt, int type, int from = 0) const override
    {
        const NameAndExt wanted = ParseNameAndExt(nameAndExt);
        return find(type, from, [&](const SampleItem &item) { return equalsNoCase(item.TagItem(u"name"), wanted.name); });
    }
    int itemBySymbol(QStringView symbol, int type, int from = 0) const override
    {
        return type == 0
            ? -1
            : find(type, from, [&](const SampleItem &item) { return equalsNoCase(item.TagItem(u"symbol"), symbol); });
    }
    int groupMemberCount() const override { return int(groups.size()); }
    GroupMember groupMember(int index) const override { return groups[index]; }
    int categoryCount() const override { return int(categories.size()); }
    Category category(int index) const override { return categories[index]; }
    int damageRowCount() const override { return int(damage.size()); }
    DamageRow damageRow(int index) const override { return damage[index]; }
    int RuleOf() const override { return ruleOf; }
    bool GlobalRuleOf() const override { return globalRuleOf; }

    QString tags;
    std::vector<std::unique_ptr<SampleItem>> items;
    std::vector<GroupMember> groups;
    std::vector<Category> categories;
    std::vector<DamageRow> damage;
    int ruleOf = 0;
    bool globalRuleOf = false;

private:
    template<typename Matches>
    int find(int type, int from, Matches matches) const
    {
        for (int i = from; i < itemCount(); ++i) {
            if ((type == 0 || items[i]->ItemType() == type) && matches(*items[i]))
                return i;
        }
        return -1;
    }
};
