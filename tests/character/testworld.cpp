#include "testworld.h"

#include "calc/calculationstate.h"
#include "datafilereader.h"
#include "textfile.h"

#include <QDir>

void TestWorld::readShippedData(const QString &files)
{
    const QDir folder(QStringLiteral(PROGRAM_FOLDER "/data files"));
    DataFileReader reader(library);
    for (const QString &name : folder.entryList({files}))
        reader.read(ReadTextFile(folder.filePath(name)), name);
    library.setComplete();
}

static QString namesOf(const LinkList<clsItem> &items)
{
    QStringList names;
    for (const clsItem *item : items)
        names += collectionKey(item->IDKey());
    names.sort();
    return names.join(u',');
}

static QString textsOf(const LinkList<clsBonus> &bonuses)
{
    QStringList texts;
    for (const clsBonus *bonus : bonuses)
        texts += bonus->FullBonusText;
    texts.sort();
    return texts.join(u',');
}

QString traces(const KIVCharacter &character)
{
    character.TagItem(u"totalcost"); // brings the totals up to date
    QStringList lines;
    for (const clsItem &item : character.Items) {
        lines += collectionKey(item.IDKey()) + item.TagList() + u" affects "_qs + namesOf(item.Affects) + u" bonuses "_qs
            + textsOf(item.AffectsBonuses) + u';' + textsOf(item.AffectsConditionals) + u';' + textsOf(item.AffectedByBonuses)
            + u';' + textsOf(item.AffectedByConditionals) + u" mods "_qs + item.FullNameExpanded(true);
    }
    for (int type = 1; type < ItemTypes::Count; ++type)
        lines += QString::number(character.ItemsByType[type].count()) + u' ' + character.Cost[type].toText();
    for (const auto *bonuses : {&character.Bonuses, &character.Conditionals}) {
        for (const clsBonus &bonus : *bonuses)
            lines += bonus.FullBonusText + u' ' + namesOf(bonus.ItemsIAffect) + u';' + namesOf(bonus.ItemsAffectingMe);
    }
    for (const clsTaboo &taboo : character.Taboos)
        lines += taboo.TabooItem;
    lines += textsOf(character.AffectedByBonuses) + u' ' + textsOf(character.AffectedByConditionals);
    lines += u"%1 waiting, %2 dependent, %3 changes"_qs.arg(character.calculation->RecalcQueue.size())
                 .arg(character.calculation->CharDependentItems.count())
                 .arg(character.ChangeLog.size());
    return lines.join(u'\n');
}
