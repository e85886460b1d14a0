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
    for (const clsSystemItem *item : library.Items) {
        const bool isWanted = type == 0 ? item->ItemType() != ItemTypes::Attribute : item->ItemType() == type;
        if (isWanted
            && (expression.match(item->fullNameView()).hasMatch()
                || (inDescriptions && expression.match(item->TagItem(u"description")).hasMatch())))
            result.items += item;
    }
    return result;
}
