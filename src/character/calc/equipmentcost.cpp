// Equipment: money and weight stand in tags, as texts.

#include "calcnumbers.h"
#include "texts.h"
#include "traitcalculation.h"

void TraitCalculation::calculateEquipment()
{
    startExplanations();
    struct Change
    {
        Money multiply;
        Money add;
        Money apply(Money amount) const { return times(checked(amount + add), multiply); }
    };
    const auto change = [this](QStringView name) {
        const Money multiply = CalcApplicableTargetTagMult(name);
        return Change{multiply, CalcApplicableTargetTagBonus(name)};
    };
    const Change baseWeight = change(u"baseweight");
    const Change baseCost = change(u"basecost");
    const Change totalWeight = change(u"weight");
    const Change totalCost = change(u"cost");
    const Change childrenWeights = change(u"childrenweights");
    const Change childrenCosts = change(u"childrencosts");

    int count = std::max(leadingWhole(tag(u"count")), 0);
    if (const int most = leadingWhole(tag(u"upto")); most != 0)
        count = std::min(count, most);

    struct CostAndWeight
    {
        Money cost;
        Money weight;
        void add(const clsItem &item)
        {
            cost = checked(cost + leadingMoney(item.TagItem(u"cost")));
            weight = checked(weight + leadingMoney(item.TagItem(u"weight")));
        }
    };
    CostAndWeight piece{toMoney(solveTag(u"basecost")), toMoney(solveTag(u"baseweight"))};
    if (tag(u"owns") == u"yes") {
        for (const clsItem *owned : itemsHeld(tag(u"pkids"), true)) {
            if (!owned->TagItem(u"owned").isEmpty())
                piece.add(*owned);
        }
    }
    piece = {baseCost.apply(piece.cost), baseWeight.apply(piece.weight)};

    setTag(u"count", QString::number(count));
    setTag(u"premodscost", piece.cost.toText());
    setTag(u"cost", piece.cost.toText());
    CalcModifiers();
    piece.cost = leadingMoney(tag(u"cost"));
    setTag(u"precountcost", piece.cost.toText());
    setTag(u"precountweight", piece.weight.toText());

    CostAndWeight total;
    if (tag(u"disabled").isEmpty())
        total = {checked(piece.cost * count), checked(piece.weight * count)};
    if (!trimBlanks(m_item.ChildKeyList).isEmpty()) {
        CostAndWeight children;
        for (const clsItem *child : itemsHeld(m_item.ChildKeyList)) {
            if (child->ItemType() == ItemTypes::Equipment) // the cost of others is in points
                children.add(*child);
        }
        children = {childrenCosts.apply(children.cost), childrenWeights.apply(children.weight)};
        setTag(u"childrencosts", children.cost.toText());
        setTag(u"childrenweights", children.weight.toText());
        total = {total.cost + children.cost, total.weight + children.weight};
    }
    setTag(u"cost", totalCost.apply(total.cost).toText());
    setTag(u"weight", totalWeight.apply(total.weight).toText());
}
