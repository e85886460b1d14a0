#include "categorybox.h"

#include "categoryfilter.h"
#include "character.h"

#include <QSignalBlocker>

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
        for (const clsCategory &category : character->Cats) {
            if (category.ItemType == type)
                offer(category.Name);
        }
    }
    setCurrentIndex(std::max(findData(chosen), 0));
    return currentData().toString();
}
