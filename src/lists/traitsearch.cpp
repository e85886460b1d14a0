#include "traitsearch.h"

#include "itemtypes.h"
#include "kivsystem.h"

#include <QRegularExpression>

TraitSearch::Result TraitSearch::run(const KIVSystem &library) const
{
    const QRegularExpression expression(pattern,
                                        QRegularExpression::CaseInsensitiveOption
                                            | QRegularExpression::UseUnicodePropertiesOption);
    Result result;
    if (pattern.isEmpty())
        return result;
    expression.optimize();
    const bool isExpression = expression.isValid(); // "Instrument (Flute" is none, and with its end it would have a group
    const auto isIn = [&](QStringView text) {
        return text.contains(pattern, Qt::CaseInsensitive) || (isExpression && expression.match(text).hasMatch());
    };
    for (const clsSystemItem *item : library.Items) {
        const bool isWanted = type == 0 ? item->ItemType() != ItemTypes::Attribute : item->ItemType() == type;
        const bool isFound = isIn(item->fullNameView()) || isIn(item->Category());
        if (isWanted && (isFound || (inDescriptions && isIn(item->TagItem(u"description")))))
            result.items += item;
    }
    if (!isExpression && result.items.isEmpty())
        result.problem = expression.errorString();
    return result;
}
