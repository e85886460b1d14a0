#include "../character/testworld.h"

#include "calc/calculationstate.h"
#include "log.h"

#include <cstdlib>

namespace {

/// Answers everything, with the input itself where a text is wanted, and cancels after a while.
class TirelessPrompts : public TraitPrompts
{
public:
    QString text;
    int patience = 40;

    Answer confirm(const QString &, const QString &) override { return patience-- % 2 ? Answer::Yes : Answer::No; }
    bool remind(Reminder &) override { return patience-- > 0; }
    std::optional<QString> askText(const QString &, const QString &, const QString &) override
    {
        return patience-- > 0 ? std::optional(text) : std::nullopt;
    }
    std::optional<QList<int>> choose(const ChoiceList &) override
    {
        return patience-- > 0 ? std::optional(QList{0}) : std::nullopt;
    }
    bool chooseItems(ChooseItems &choice) override
    {
        choice.tickEntries({1, 2});
        if (!choice.canAccept())
            choice.tickEntries({1});
        return patience-- > 0;
    }
    bool selectItems(SelectItems &selection) override
    {
        if (patience-- <= 0)
            return false;
        for (int i = 0; i < std::min(selection.candidates.count(), 3); ++i)
            selection.add({selection.candidates.keyAt(i)});
        if (selection.count() > 0) {
            selection.step({selection.picks().last().key}, 1);
            selection.remove({selection.picks().first().key});
        }
        selection.cost = {};
        selection.cost.least = selection.totalCost();
        selection.cost.most = selection.totalCost();
        return patience % 3 != 0;
    }
    bool buildCombination(Combination &combination) override
    {
        combination.name = text;
        combination.attackKeys = {u"k1"_qs, u"k99"_qs, u"k2"_qs};
        return patience-- % 2;
    }
    bool editItems(const QList<clsItem *> &items) override
    {
        items.first()->NewTagList(text);
        return patience-- % 2;
    }
};

constexpr QStringView tags[] = {u"x",     u"adds",      u"creates",     u"sets",     u"addmods", u"removemods", u"select1",
                                u"notes", u"mergetags", u"replacetags", u"parentof", u"childof", u"gives",      u"initmods"};

void expectWhole(const KIVCharacter &character)
{
    int count = 0;
    for (const clsSortedItemCollection &list : character.ItemsByType)
        count += list.count();
    if (count != character.Items.count() || !character.calculation->RecalcQueue.empty())
        std::abort();
    for (int i = 1; i < character.Items.count(); ++i) {
        if (TraitOrder()(*character.Items.at(i - 1), *character.Items.at(i)) > 0)
            std::abort();
    }
}

} // namespace

/// A template whose tag, chosen by the first byte, holds the input joins a small character and leaves it again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    if (size == 0 || size > 1000)
        return 0;
    Log::instance().setEnabled(false);
    const QString text = QString::fromUtf8(reinterpret_cast<const char *>(data + 1), qsizetype(size - 1));

    Config config;
    KIVSystem library;
    TirelessPrompts prompts;
    prompts.text = text;
    AddItemFromDataFile(library, ItemTypes::Skill, u"A, DX/E", {}, 3);
    AddItemFromDataFile(library, ItemTypes::Advantage, u"B (C), 5/10", {}, 3);
    AddItemFromDataFile(library, ItemTypes::Template, u"D, adds("_qs + text + u')', {}, 3);
    AddModItemFromDataFile(library, u"M, +5%", u"G"_qs, 3);
    library.Lists.add({text, {}, 0, u"L"_qs}, u"L"_qs);
    library.Groups.add({u"A"_qs, {}, ItemTypes::Skill, u"G"_qs}, u"G"_qs);

    KIVCharacter character({&library, &config, &prompts});
    clsSkillCosts easy;
    easy.Name = u"DX/E"_qs;
    easy.setCosts(u"1/2/4"_qs);
    character.SkillTypes.add(easy, easy.Name);
    character.CreateNewItem(ItemTypes::Attribute, u"name(DX),symbol(DX),basevalue(10),step(1),up(9)"_qs, {}, {});
    character.CreateNewItem(ItemTypes::Skill, u"name(E),type(DX/E),cat(F)"_qs, {}, {});

    const QString tag = tags[data[0] % std::size(tags)].toString();
    const int key = character.CreateNewItem(ItemTypes::Template, u"name(T),owns(yes),"_qs + tag + u'(' + text + u')', {}, {});
    expectWhole(character);
    if (clsItem *item = character.itemByKey(key))
        character.RemoveItem(*item);
    expectWhole(character);
    return 0;
}
