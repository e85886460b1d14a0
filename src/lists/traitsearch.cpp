#include "traitsearch.h"

#include "itemtypes.h"
#include "kivsystem.h"

#include <QRegularExpression>

TraitSearch::Result TraitSearch::run(const KIVSystem &library) const
{
    const QRegularExpression expression(pattern,
                                        QRegularExpression::CaseInsensitiveOption
                                            | QRegularExpression::UseUnicodePropertiesOption);
    if (!expression.isValid())
        return {{}, expression.errorString()};
    Result result;
    if (pattern.isEmpty())
        return result;
    expression.optimize();
    const auto isIn = [&](QStringView text) { // "Instrument (Flute)" as an expression has a group, but no parentheses
        return text.contains(pattern, Qt::CaseInsensitive) || expression.match(text).hasMatch();
    };
    for (const clsSystemItem *item : library.Items) {
        const bool isWanted = type == 0 ? item->ItemType() != ItemTypes::Attribute : item->ItemType() == type;
        if (isWanted && (isIn(item->fullNameView()) || (inDescriptions && isIn(item->TagItem(u"description")))))
            result.items += item;
    }
    return result;
}
