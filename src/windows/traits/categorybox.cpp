#include "categorybox.h"

#include "categoryfilter.h"
#include "character.h"
#include "kivsystem.h"

#include <QMap>
#include <QSignalBlocker>

QStringList categoryNames(const KIVCharacter *character, const KIVSystem &library, int type)
{
    QMap<QString, QString> names; // by their small letters
    const auto add = [&](const clsSortedCatCollection &categories) {
        for (const clsCategory &category : categories) {
            if (category.ItemType == type)
                names[Caseless::lowered(category.Name)] = category.Name;
        }
    };
    add(library.Cats);
    if (character)
        add(character->Cats);
    return names.values();
}

CategoryBox::CategoryBox(QWidget *parent) : QComboBox(parent)
{
    setObjectName(u"cmbCats"_qs);
    setAccessibleName(u"Category"_qs);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    connect(this, &QComboBox::activated, this, [this](int entry) { Q_EMIT filterChosen(itemData(entry).toString()); });
}

QString CategoryBox::fill(const KIVCharacter *character, int type, const QStringList &filters, const QString &chosen)
{
    const QSignalBlocker blocker(this);
    clear();
    const auto offer = [this](const QString &filter) { addItem(CategoryFilter(filter).caption(), filter); };
    offer(CategoryFilter::all);
    for (const QString &filter : filters)
        offer(filter);
    if (character) {
        for (const QString &name : categoryNames(character, character->library(), type))
            offer(name);
    }
    setCurrentIndex(std::max(findData(chosen), 0));
    return currentData().toString();
}
