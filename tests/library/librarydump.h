#pragma once

#include "kivsystem.h"

#include <QStringList>

/// Everything that a library says, one record a line, so that a test can compare two of them.
inline QStringList dump(const KIVSystem &library)
{
    QStringList lines;
    const auto add = [&](QStringView kind, std::initializer_list<QString> values) {
        lines += kind.toString() + u": "_qs + QStringList(values).join(u" | "_qs);
    };
    const auto number = [](auto value) { return QString::number(value); };
    const auto reference = [&](QStringView kind, const clsRefItem &item) {
        add(kind, {item.Group, item.Name, item.NameExt, number(item.ItemType)});
    };

    for (const clsSystemItem *item : library.Items) {
        add(u"item",
            {item->collectionKey(), item->Name(), item->NameExt(), number(item->IDKey()), item->TagList(), item->DisplayString(),
             item->DisplayStringShort(), number(item->BuildIcon())});
    }
    for (int type = 0; type <= 10; ++type)
        add(u"count", {number(type), number(library.Count(type))});
    for (const clsCategory &cat : library.Cats)
        add(u"category", {cat.Name, cat.Code, number(cat.ItemType)});
    for (const clsRefItem &member : library.Groups)
        reference(u"group", member);
    for (const clsRefItem &entry : library.Lists)
        reference(u"list", entry);
    for (int i = 0; i < library.Mods.count(); ++i) {
        const clsMod &mod = *library.Mods.at(i);
        add(u"modifier", {library.Mods.keyAt(i), number(mod.IDKey()), mod.Name(), mod.NameExt(), mod.Group(), mod.TagList()});
    }
    for (const clsSkillCosts &type : library.SkillTypes) {
        add(u"skill type",
            {type.Name, type.Costs(), number(type.Base), type.Adds(), type.DefaultStat, number(type.ZeroPointsOkay),
             number(type.SubZero), type.RelName, type.LevelCost(9).toText()});
    }
    for (const clsBasicDamage &row : library.BasicDamageList)
        add(u"damage", {number(row.ST), row.THBase, row.THAdd, row.SWBase, row.SWAdd});
    for (const clsDamageBreak &row : library.DamageBreaks)
        add(u"break", {number(row.Break), number(row.AddDice), number(row.Subtract)});
    for (int i = 0; i < library.BodyParts.count(); ++i) {
        const clsBodyItem &part = *library.BodyParts.at(i);
        add(u"body",
            {library.BodyParts.keyAt(i), part.Name, part.Cat, part.BaseDB, part.BaseDR, part.BaseHP, part.DB(), part.DR(),
             part.HP, part.Group, number(part.Display), number(part.PosX), number(part.PosY), number(part.Expanded)});
    }
    for (const QString &type : library.BodyTypes)
        add(u"body type", {type});
    for (int i = 0; i < library.SysPackages.count(); ++i) {
        const clsPackage &package = *library.SysPackages.at(i);
        add(u"package", {library.SysPackages.keyAt(i), package.Name, package.Comment, package.Group, number(package.IDKey)});
        for (const QString &line : package.PackageItems)
            add(u"package line", {line});
    }
    for (const QString &line : library.settings)
        add(u"setting", {line});
    for (const DataFile &file : library.dataFiles)
        add(u"file", {file.path()});
    add(u"last key", {number(library.lastKey())});
    return lines;
}
