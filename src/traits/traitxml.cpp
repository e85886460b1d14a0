#include "item.h"
#include "itemtypes.h"
#include "tagtext.h"
#include "xmltext.h"

static void writeTags(XmlText &xml, const QString &tags)
{
    for (const Tag &tag : ReturnTagItems(tags))
        xml.XMLWriteCData(tag.name, tag.value);
}

void clsItem::FileWriteXML(XmlText &xml) const
{
    // Readers of the export know "Perks" and the blank before the key.
    static constexpr QStringView elements[ItemTypes::Count] = {u"Trait",     u"Attribute", u"Advantage", u"Disadvantage",
                                                               u"Quirk",     u"Perks",     u"Skill",     u"Spell",
                                                               u"Equipment", u"Template"};
    const bool isKnown = ItemType() > ItemTypes::None && ItemType() < ItemTypes::Count;
    xml.XMLOpenElement(elements[isKnown ? ItemType() : 0].toString());
    xml.XMLWriteCData(u"IDKey"_qs, (IDKey() < 0 ? QString() : u" "_qs) + QString::number(IDKey()));
    writeTags(xml, TagList());
    for (const clsMod &modifier : Mods)
        modifier.FileWriteXML(xml);
    xml.XMLCloseElement();
}

void clsMod::FileWriteXML(XmlText &xml) const
{
    xml.XMLOpenElement(u"Modifier"_qs);
    writeTags(xml, TagList());
    for (const clsMod &modifier : Mods)
        modifier.FileWriteXML(xml);
    xml.XMLCloseElement();
}
