#include "systemitem.h"

#include "celltext.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "log.h"
#include "tagtext.h"
#include "tagwalk.h"
#include "texts.h"
#include "textsplitter.h"

QStringView clsSystemItem::nameExtView() const
{
    if (m_nameLength == m_fullName.size())
        return {};
    return QStringView(m_fullName).sliced(m_nameLength + 2).chopped(1); // "Guns (Pistol)"
}

void clsSystemItem::setNames(QStringView name, QStringView nameExt)
{
    QString fullName;
    fullName.reserve(name.size() + (nameExt.isEmpty() ? 0 : nameExt.size() + 3));
    fullName += name;
    if (!nameExt.isEmpty())
        fullName.append(u" (").append(nameExt).append(u')');
    m_nameLength = int(name.size());
    m_fullName = fullName;
}

void clsSystemItem::setCategory(const QString &categories)
{
    if (!isReadOnly())
        m_category = trimBlanks(categories).size() == categories.size() ? categories : trimBlanks(categories).toString();
}

QString clsSystemItem::FullNameTL() const
{
    const QString tl = TagItem(u"tl");
    return withExtension(tl.isEmpty() ? Name() : Name() + u"/TL"_qs + tl, NameExt());
}

bool clsSystemItem::isReadOnly() const { return m_library && m_library->isComplete(); }

const SolverCharacter *clsSystemItem::ownerCharacter() const { return m_library ? m_library->needsCharacter() : nullptr; }

QString clsSystemItem::TagList() const
{
    QString text = u",name("_qs;
    text.append(nameView()).append(u')');
    if (const QStringView nameExt = nameExtView(); !nameExt.isEmpty())
        text.append(u",nameext(").append(nameExt).append(u')');
    return text.append(u",cat(").append(m_category).append(u')').append(m_tags);
}

void clsSystemItem::restore(QStringView name, QStringView nameExt, const QString &category, const QString &storedTags)
{
    setNames(name, nameExt);
    m_category = category;
    m_tags = storedTags;
}

static bool isLowerCase(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80 && !(c >= u'A' && c <= u'Z'); });
}

void clsSystemItem::NewTagList(QStringView tags)
{
    if (isReadOnly())
        return;
    QStringView name = nameView();
    QStringView nameExt = nameExtView();
    QVarLengthArray<QChar, 1024> stored;
    bool hasDisplay = false;
    forEachTag(tags, [&](QStringView tag, QStringView value) {
        QString lowered;
        if (!isLowerCase(tag))
            tag = lowered = tag.toString().toLower();

        if (tag == u"name") {
            name = value;
        } else if (tag == u"nameext") {
            nameExt = value;
        } else if (tag == u"cat") {
            m_category = value.toString();
        } else {
            hasDisplay |= tag == u"display";
            stored.append(u',');
            stored.append(tag.data(), tag.size());
            stored.append(u'(');
            stored.append(value.data(), value.size());
            stored.append(u')');
        }
    });
    setNames(name, nameExt);
    m_tags = QString(stored.data(), stored.size());
    if (hasDisplay && TagItem(u"display").toLower() == u"yes")
        DeleteTag(u"display");
    if (hasDisplay && TagItem(u"display") == u"-1")
        DeleteTag(u"display");
}

QString clsSystemItem::TagItem(QStringView tag) const
{
    if (equalsNoCase(tag, u"name"))
        return Name();
    if (equalsNoCase(tag, u"nameext"))
        return NameExt();
    if (equalsNoCase(tag, u"cat"))
        return m_category;
    if (equalsNoCase(tag, u"fullname"))
        return m_fullName;
    if (equalsNoCase(tag, u"itemtype"))
        return ListNameFromType(m_itemType);
    return trimBlanks(tagValue(m_tags, tag)).toString();
}

void clsSystemItem::setTagItem(QStringView tag, QStringView value)
{
    if (isReadOnly())
        return;
    value = trimBlanks(value);
    if (equalsNoCase(tag, u"name"))
        setNames(value, NameExt());
    else if (equalsNoCase(tag, u"nameext"))
        setNames(Name(), value);
    else if (equalsNoCase(tag, u"cat"))
        m_category = value.toString();
    else
        setTag(m_tags, tag, value);
}

void clsSystemItem::DeleteTag(QStringView tag)
{
    if (!isReadOnly() && !equalsNoCase(tag, u"name") && !equalsNoCase(tag, u"nameext") && !equalsNoCase(tag, u"fullname"))
        DeleteTagFromTagString(m_tags, tag);
}

template<typename NewValue>
bool clsSystemItem::changeSegment(QStringView segment, QStringView refusal, NewValue newValue)
{
    if (isReadOnly())
        return false;
    bool allDone = true;
    for (const Tag &tag : ReturnTagItems(segment)) {
        if (tag.name == u"name" || tag.name == u"nameext") {
            LogWrite(u"%1 Name or NameExt of item '%2' refused."_qs.arg(refusal, m_fullName));
            allDone = false;
        } else if (!isTagName(tag.name) || !hasPairedParens(tag.value)) {
            allDone = false; // it would take the tags after it along
        } else {
            setTagItem(tag.name, newValue(tag));
        }
    }
    return allDone;
}

bool clsSystemItem::TagListSegmentReplace(QStringView segment)
{
    return changeSegment(segment, u"Request to replace", [](const Tag &tag) { return tag.value; });
}

bool clsSystemItem::TagListSegmentInsert(QStringView segment)
{
    return changeSegment(segment, u"Request to insert into", [this](const Tag &tag) {
        QString list = TagItem(tag.name);
        insertIntoTag(tag.name, tag.value, list);
        return list;
    });
}

bool clsSystemItem::BuildIcon() const
{
    static constexpr QStringView asking[] = {u"#buildit", u"#buildcombo", u"#edit", u"#input", u"#choice", u",select"};
    const QString tags = TagList();
    return std::any_of(std::begin(asking), std::end(asking),
                       [&](QStringView word) { return tags.contains(word, Qt::CaseInsensitive); });
}

QString clsSystemItem::DisplayString() const { return displayRow(*this, libraryColumns(m_itemType)); }

QString clsSystemItem::DisplayStringShort() const { return displayRow(*this, shortLibraryColumns(m_itemType)); }
