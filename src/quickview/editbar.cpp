#include "editbar.h"

#include "numbers.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitblock.h"

namespace {

constexpr int leastSpace = 60;

struct CellName
{
    FieldEditor bar;
    QStringView name;
    BarCell cell;
};

constexpr CellName cellNames[] = {
    {FieldEditor::SkillBar, u"name", BarCell::Name},         {FieldEditor::SkillBar, u"level", BarCell::Level},
    {FieldEditor::SkillBar, u"updown", BarCell::UpDown},     {FieldEditor::SkillBar, u"rellevel", BarCell::RelativeLevel},
    {FieldEditor::SkillBar, u"points", BarCell::Points},     {FieldEditor::AdvantageBar, u"name", BarCell::Name},
    {FieldEditor::AdvantageBar, u"updown", BarCell::UpDown}, {FieldEditor::AdvantageBar, u"points", BarCell::Points},
    {FieldEditor::EquipmentBar, u"name", BarCell::Name},     {FieldEditor::EquipmentBar, u"count", BarCell::Count},
    {FieldEditor::EquipmentBar, u"updown", BarCell::UpDown}, {FieldEditor::EquipmentBar, u"cost", BarCell::Cost},
    {FieldEditor::EquipmentBar, u"weight", BarCell::Weight},
};

/// Cuts the number off after the last \a mark.
std::optional<double> cutNumber(QStringView &part, QChar mark)
{
    const qsizetype at = part.lastIndexOf(mark);
    if (at < 0)
        return {};
    const double number = leadingNumber(part.mid(at + 1));
    part = part.first(at);
    return number;
}

Alignment cutAlignment(QStringView &part)
{
    const QChar mark = part.isEmpty() ? QChar() : part.front();
    if (mark != u'<' && mark != u'>' && mark != u'^')
        return Alignment::Left;
    part = part.mid(1);
    return mark == u'<' ? Alignment::Left : mark == u'>' ? Alignment::Right : Alignment::Center;
}

/// "barwidth=6000|" in front of a skill format, in twips.
int cutBarWidth(QStringView &format, int usual)
{
    const qsizetype word = format.indexOf(u"barwidth=", 0, Qt::CaseInsensitive);
    const qsizetype end = word < 0 ? -1 : format.indexOf(u'|', word);
    if (end < 0)
        return usual;
    const int width = toInt(leadingNumber(format.mid(format.indexOf(u'=') + 1)));
    format = format.mid(end + 1);
    return width < 1 ? usual : width;
}

} // namespace

EditBarLayout EditBarLayout::of(FieldEditor bar, const EditBarFormats &formats)
{
    const bool forSkills = bar == FieldEditor::SkillBar;
    const QString &text = forSkills ? formats.skill : bar == FieldEditor::EquipmentBar ? formats.equipment : formats.ad;
    QStringView format = text;
    EditBarLayout layout;
    if (forSkills)
        layout.width = cutBarWidth(format, layout.width);

    int end = 0;
    for (const QString &each : ParseToArray(format, u"|", Nesting::None)) {
        QStringView part = trimBlanks(each);
        const std::optional<double> twips = forSkills ? cutNumber(part, u'+') : std::nullopt;
        const std::optional<double> percent = cutNumber(part, u'%');
        int width = toInt(percent ? *percent / 100 * layout.width : twips.value_or(0.11 * layout.width));
        const Alignment alignment = cutAlignment(part);
        if (equalsNoCase(part, u"space")) {
            end += width == 0 ? leastSpace : width;
            continue;
        }
        const auto known = std::ranges::find_if(cellNames,
                                                [&](const CellName &c) { return c.bar == bar && equalsNoCase(c.name, part); });
        if (known == std::end(cellNames))
            continue;
        if (known->cell == BarCell::UpDown)
            width = EditBarFormats::upDownWidth;
        // Named twice, a cell stands at the first place in the skill bar and at the last in the others.
        if (!forSkills)
            layout.places.removeIf([&](const Place &place) { return place.cell == known->cell; });
        if (!layout.find(known->cell))
            layout.places.push_back({known->cell, end, width, alignment});
        end += width;
    }
    if (forSkills) { // what is left over is at the left
        for (Place &place : layout.places)
            place.left += layout.width - end;
    }
    return layout;
}

const EditBarLayout::Place *EditBarLayout::find(BarCell cell) const
{
    const auto place = std::ranges::find(places, cell, &Place::cell);
    return place == places.end() ? nullptr : &*place;
}

static bool isCombination(const clsItem &item) { return leadingNumber(item.TagItem(u"sd")) == 2; }

bool isLevelFixed(const PageField &field)
{
    const clsItem *item = field.trait();
    return item && isCombination(*item);
}

QString barText(const PageField &field, BarCell cell)
{
    clsItem *item = field.trait();
    if (!item)
        return {};
    switch (cell) {
    case BarCell::Name:
        return editorOf(field) == FieldEditor::AdvantageBar ? nameWithLevel(*field.character, *item) : item->FullNameTL();
    case BarCell::Level: return isCombination(*item) ? item->TagItem(u"combolevel") : QString::number(item->Level);
    case BarCell::Count: return regionalText(item->TagItem(u"count"));
    case BarCell::RelativeLevel: return isCombination(*item) ? QString() : item->TagItem(u"stepoff") + item->TagItem(u"step");
    case BarCell::Cost: return regionalText(item->TagItem(u"cost"));
    case BarCell::Weight: return regionalText(item->TagItem(u"weight"));
    case BarCell::Points: return u'[' + regionalText(item->Points.toText()) + u']';
    case BarCell::UpDown: break;
    }
    return {};
}

bool barHas(const PageField &field, BarCell cell)
{
    if (cell == BarCell::RelativeLevel)
        return !equalsNoCase(field.tag, u"*spell");
    if (cell == BarCell::UpDown)
        return !equalsNoCase(field.tag, u"*quirk") && !equalsNoCase(field.tag, u"*template");
    return true;
}
