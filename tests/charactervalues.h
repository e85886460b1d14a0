#pragma once

#include "calc/settledneeds.h"
#include "character.h"
#include "tagtext.h"

#include <QMap>

using CalculatedValues = QMap<QString, QString>;

/// Everything that calculations write, by trait and tag.
inline CalculatedValues valuesOf(KIVCharacter &character)
{
    character.CalcPointCosts();
    settleNeeds(character);
    CalculatedValues values;
    for (const clsItem &item : character.Items) {
        const QString name = item.FullName() + u'#' + QString::number(item.IDKey()) + u' ';
        for (const Tag &tag : ReturnTagItems(item.TagList()))
            values[name + tag.name] = tag.value;
        // They stand in the order in which their givers were calculated last.
        const std::pair<QString, QStringList> lists[] = {{u"bonuses"_qs, item.BonusListItems},
                                                         {u"conditionals"_qs, item.ConditionalListItems}};
        for (auto [list, texts] : lists) {
            texts.sort();
            values[name + list] = texts.join(u'|');
        }
    }
    for (int type = 1; type < ItemTypes::Count; ++type)
        values[u"cost of "_qs + ListNameFromType(type)] = character.Cost[type].toText();
    values[u"load"_qs] = character.CurrentLoad.toText() + u' ' + QString::number(character.EncumbranceLevel);
    values[u"damage"_qs] = character.BaseTH + u' ' + character.BaseSW;
    values[u"defence"_qs] = QString::number(character.ParryScore) + u' ' + QString::number(character.BlockScore);
    return values;
}

inline QString differences(const CalculatedValues &before, const CalculatedValues &after)
{
    QString text;
    for (const QString &key : (before.keys() + after.keys())) {
        if (before.value(key) != after.value(key) && !text.contains(key))
            text += u"%1: '%2', recalculated '%3'\n"_qs.arg(key, before.value(key), after.value(key));
    }
    return text.left(3000);
}

/// What comes out differently when everything is calculated anew: nothing, whatever was edited before.
inline QString changedByRecalculation(KIVCharacter &character)
{
    const CalculatedValues incremental = valuesOf(character);
    for (clsItem &item : character.Items)
        character.CreateAffectsLinks(item);
    character.RecalculateAll();
    return differences(incremental, valuesOf(character));
}
