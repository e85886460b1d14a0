// The ways in which a weapon can be used. The tag "mode" lists their names, "Swing|Thrust", and every other tag of
// a mode holds its values in the same order. The last value serves all further modes.

#include "item.h"
#include "log.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>

namespace {

/// A "|" inside these belongs to a value when it is written; readers split at every one.
constexpr Nesting insideValues = allNesting;

/// The tags that get a value for a new mode, in their order: calculating one may read an earlier one.
constexpr QStringView modeTags[] = {
    u"mode",  u"damage", u"armordivisor", u"damtype", u"acc",          u"rangehalfdam",  u"rangemax",
    u"rof",   u"shots",  u"skillused",    u"minst",   u"minstbasedon", u"damagebasedon", u"parry",
    u"reach", u"notes",  u"lc",           u"rcl",     u"radius",       u"damageistext",
};

/// "%copyprev" takes over the value of the mode before, "%copyfirst" that of the first.
void fillCopies(QString &value, const QString &previous, const QString &first)
{
    if (value.contains(u"%copyprevious"))
        ReplaceNoCase(value, u"%copyprevious", previous);
    if (value.contains(u"%copyprev"))
        ReplaceNoCase(value, u"%copyprev", previous);
    if (value.contains(u"%copyfirst"))
        ReplaceNoCase(value, u"%copyfirst", first);
}

}

int clsItem::DamageModesCount() const { return int(TagItem(u"mode").count(u'|')) + 1; }

QString clsItem::DamageModeTagItem(int mode, QStringView tag) const
{
    const QString values = TagItem(tag);
    if (!values.contains(u'|'))
        return values;
    const TextViews parts = ParseByChars(values, u"|", Nesting::None);
    return trimBlanks(parts[std::clamp<qsizetype>(mode, 1, parts.size()) - 1]).toString();
}

QString clsItem::DamageModeName(int mode) const { return DamageModeTagItem(mode, u"mode"); }

QString clsItem::DamageModeDamage(int mode) const { return DamageModeTagItem(mode, u"chardamage"); }

QString clsItem::DamageModeType(int mode) const { return DamageModeTagItem(mode, u"chardamtype"); }

int clsItem::DamageModeTagItemCount(QStringView tag) const
{
    int count = 0;
    for (int mode = 1; mode <= DamageModesCount(); ++mode)
        count += !DamageModeTagItem(mode, tag).isEmpty();
    return count;
}

int clsItem::DamageModeTagItemAt(QStringView tag, int startMode) const
{
    for (int mode = startMode == 0 ? 1 : startMode; mode <= DamageModesCount(); mode = std::max(mode, 0) + 1) {
        if (!DamageModeTagItem(mode, tag).isEmpty())
            return mode;
    }
    return 0;
}

void clsItem::DamageModeTagItemSet(int mode, QStringView tag, const QString &value)
{
    if (mode < 1)
        return;
    QStringList values = ParseToArray(TagItem(tag), u"|", insideValues);
    while (values.size() < mode)
        values += QString();
    values[mode - 1] = value;
    setTagItem(tag, values.join(u'|'));
}

int clsItem::AddNewMode(const QString &modeData, const PrepareModeValue &prepare)
{
    const qsizetype comma = InStrTopLevel(modeData, u",", insideValues);
    if (comma < 0) {
        LogWrite(u"Tried to add new mode to "_qs + FullName() + u" but the data was formatted incorrectly: "_qs + modeData,
                 LogKind::Warning);
        return 0;
    }
    const QString name = trimBlanks(QStringView(modeData).first(comma)).toString();
    QList<Tag> data = ReturnTagItems(QStringView(modeData).sliced(comma + 1));
    if (TagItem(u"mode").isEmpty())
        setTagItem(u"mode", u"Primary"_qs);

    const QStringList names = ParseToArray(TagItem(u"mode"), u"|", insideValues);
    const auto existing = std::ranges::find_if(names, [&](const QString &other) { return equalsNoCase(other, name); });
    if (existing != names.end()) {
        LogWrite(FullName() + u" mode '"_qs + name + u"' already exists, updating data instead."_qs);
        updateMode(int(existing - names.begin()) + 1, data, prepare);
        return -1;
    }

    data += Tag{u"mode"_qs, name};
    const int count = int(names.size());
    for (const QStringView tag : modeTags)
        addModeValue(tag, count, data, prepare);
    return count + 1;
}

void clsItem::addModeValue(QStringView tag, int modeCount, const QList<Tag> &data, const PrepareModeValue &prepare)
{
    QStringList values = ParseToArray(TagItem(tag), u"|", insideValues);
    if (values.size() > modeCount) {
        LogWrite(u"Tried to add new mode to "_qs + FullName() + u" but there were too many modes already in tag: "_qs
                     + tag.toString(),
                 LogKind::Warning);
        return;
    }
    while (values.size() < modeCount) // the last value served these modes too
        values += values.last();

    QString value;
    const auto given = std::ranges::find(data, tag, &Tag::name);
    if (given != data.end()) {
        value = given->value;
        fillCopies(value, values.last(), values.first());
        if (value.contains(u"%calcme"))
            ReplaceNoCase(value, u"%calcme", u"");
        value = prepare(modeCount + 1, tag, value, true);
    }
    values += value;
    setTagItem(tag, values.join(u'|'));
}

/// A tag whose list is too short for the mode drops the new value.
void clsItem::updateMode(int mode, const QList<Tag> &data, const PrepareModeValue &prepare)
{
    for (const Tag &tag : data) {
        QStringList values = ParseToArray(TagItem(tag.name), u"|", insideValues);
        if (values.size() >= mode) {
            QString value = tag.value;
            fillCopies(value, mode > 1 ? values[mode - 2] : QString(), values.first());
            values[mode - 1] = prepare(mode, tag.name, value, false);
        }
        setTagItem(tag.name, values.join(u'|'));
    }
}
