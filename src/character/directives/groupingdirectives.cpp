// "parentof(EQ:Blanket, EQ:Torch)" and "childof(EQ:Riding Horse)"

#include "character.h"
#include "directivearguments.h"
#include "loadouts.h"
#include "log.h"
#include "texts.h"
#include "traitdirectives.h"

static QString referenceOf(QStringView text) { return (IsQuoted(text) ? StripQuotes(text) : StripBraces(text)).toString(); }

/// Refuses to make a trait its own ancestor.
static bool canBeParent(const KIVCharacter &character, const clsItem &parent, const clsItem &child)
{
    if (!character.DisallowParent(child, parent))
        return true;
    LogWrite(u"Trait %1 can't be the parent of %2, because it belongs to it."_qs.arg(parent.FullName(), child.FullName()),
             LogKind::Warning);
    return false;
}

static void link(KIVCharacter &character, clsItem &parent, clsItem &child)
{
    character.removeFromParent(child);
    character.addChild(parent, collectionKey(child.IDKey()));
    child.ParentKey = collectionKey(parent.IDKey());
    forgetEmptyLoad(character);
}

void TraitDirectives::HandleParentOf(clsItem &item)
{
    const QString list = item.TagItem(u"parentof");
    if (list.isEmpty())
        return;
    for (const QString &element : ParseToArray(list, u",", allNesting)) {
        const QString reference = referenceOf(element);
        clsItem *child = itemMeant(reference);
        if (!child) {
            LogWrite(u"Trait %1 wanted trait %2 as a child, but it wasn't found."_qs.arg(item.FullName(), reference));
            continue;
        }
        if (!canBeParent(m_character, item, *child))
            continue;
        if (const clsItem *former = m_character.Items.item(child->ParentKey)) {
            LogWrite(u"Trait %1 wanted trait %2 as a child, so it was taken from %3"_qs.arg(item.FullName(), reference,
                                                                                            former->FullName()));
        }
        link(m_character, item, *child);
    }
}

void TraitDirectives::HandleChildOf(clsItem &item)
{
    const QString text = item.TagItem(u"childof");
    if (text.isEmpty())
        return;
    const QString reference = referenceOf(text);
    clsItem *parent = m_character.itemMeant(reference);
    if (!parent)
        LogWrite(u"Trait %1 wanted to be a child of %2, but it wasn't found."_qs.arg(item.FullName(), reference));
    else if (canBeParent(m_character, *parent, item))
        link(m_character, *parent, item);
}
