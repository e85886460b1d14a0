#include "bodyformat.h"

#include "numbers.h"
#include "pagecodes.h"
#include "pagescripting.h"
#include "scriptmembers.h"

#include <algorithm>

namespace {

QRgb colorOf(Object &item, QStringView member) { return rgbFromColor(quint32(readMember(item, member).toInt())); }

template<auto Member>
constexpr HostMember<clsBodyFormatItem> value(const char *name)
{
    return HostMember<clsBodyFormatItem>::property(
        name, [](clsBodyFormatItem &i, Arguments &) -> Value { return settingValue(i.values.*Member); },
        [](clsBodyFormatItem &i, Arguments &, const Value &v) { setSetting(i.values.*Member, v); });
}

template<auto Member>
constexpr HostMember<clsBodyFormat> flag(const char *name)
{
    return HostMember<clsBodyFormat>::property(
        name, [](clsBodyFormat &f, Arguments &) -> Value { return f.*Member; },
        [](clsBodyFormat &f, Arguments &, const Value &v) { f.*Member = v.toBool(); });
}

} // namespace

std::span<const HostMember<clsBodyFormatItem>> clsBodyFormatItem::members()
{
    using M = HostMember<clsBodyFormatItem>;
    using Item = clsBodyFormatItem;
    static constexpr M table[] = {
        M::method("Clear", 0, 0, [](Item &i, Arguments &) { i.values = {}; }),
        value<&Values::BoxColor>("BoxColor"),
        value<&Values::BoxShadeColor>("BoxShadeColor"),
        value<&Values::CaptionShadeColor>("CaptionShadeColor"),
        value<&Values::CaptionColor>("CaptionColor"),
        value<&Values::TextColor>("TextColor"),
        value<&Values::Name>("Name"),
    };
    return table;
}

std::span<const HostMember<clsBodyFormat>> clsBodyFormat::members()
{
    using M = HostMember<clsBodyFormat>;
    using Format = clsBodyFormat;
    static constexpr M table[] = {
        M::property(
            "BodyParts", [](Format &f, Arguments &) -> Value { return f.BodyParts; },
            [](Format &f, Arguments &, const Value &v) {
                v.toObject();
                f.BodyParts = v;
            }),
        flag<&Format::ShrinkToFit>("ShrinkToFit"),
        M::method("InitializeBody", 1, 1, [](Format &f, Arguments &a) { f.InitializeBody(required(a[0])); }),
        M::property(
            "MinShrinkSize", [](Format &f, Arguments &) -> Value { return f.MinShrinkSize; },
            [](Format &f, Arguments &, const Value &v) { f.MinShrinkSize = std::clamp(v.toInt(), 4, 50); }),
        flag<&Format::DrawAreaBoxes>("DrawAreaBoxes"),
        flag<&Format::PrintDBValues>("PrintDBValues"),
        M::property(
            "FontName", [](Format &f, Arguments &) -> Value { return f.font.name; },
            [](Format &f, Arguments &, const Value &v) {
                const QString name = v.toText();
                f.font.name = name.isEmpty() ? PictureFont().name : name;
            }),
        M::property(
            "FontSize", [](Format &f, Arguments &) -> Value { return f.font.size; },
            [](Format &f, Arguments &, const Value &v) {
                const int size = v.toInt();
                f.font.size = size < 1 ? PictureFont().size : size;
            }),
        flag<&Format::PrintHPValues>("PrintHPValues"),
    };
    return table;
}

void clsBodyFormat::InitializeBody(Object &character)
{
    const auto items = makeShared<ScriptCollection>();
    BodyParts = items;
    const Value body = readMember(character, u"body");
    const int count = readMember(required(body), u"count").toInt();
    for (int i = 1; i <= count; ++i) {
        const auto item = makeShared<clsBodyFormatItem>();
        const Value location = readItem(body, i);
        item->values.Name = readMember(required(location), u"name").toText();
        items->add(item, item->values.Name);
    }
}

BodyPicture clsBodyFormat::picture(Object &character) const
{
    BodyPicture result{font, {}};
    if (!DrawAreaBoxes)
        return result;
    const Value body = readMember(character, u"body");
    const int count = readMember(required(body), u"count").toInt();
    for (int i = 1; i <= count; ++i) {
        const Value holder = readItem(body, i);
        Object &location = required(holder);
        if (!readMember(location, u"display").toBool())
            continue;
        const Value look = readItem(BodyParts, i);
        Object &item = required(look);
        const auto value = [&](QStringView name) { return readMember(location, name).toText(); };
        BodyBox box;
        box.caption = value(u"name");
        box.lines << u"DR: "_qs + value(u"dr");
        if (PrintHPValues)
            box.lines << u"HP: "_qs + value(u"hp");
        else if (PrintDBValues)
            box.lines << u"DB: "_qs + value(u"db");
        box.position = {toInt(readMember(location, u"posx").toDouble()), toInt(readMember(location, u"posy").toDouble())};
        box.boxColor = colorOf(item, u"boxcolor");
        box.fillColor = colorOf(item, u"boxshadecolor");
        box.captionFillColor = colorOf(item, u"captionshadecolor");
        box.captionColor = colorOf(item, u"captioncolor");
        box.textColor = colorOf(item, u"textcolor");
        result.boxes.push_back(box);
    }
    return result;
}

ShieldPicture clsBodyFormat::shield(Object &character) const
{
    ShieldPicture result;
    result.font = font;
    result.mask = readMember(character, u"shieldfacinghexmask").toText();
    for (int side = 0; side < 6; ++side)
        result.defenses[size_t(side)] = readMember(character, u"shieldfacingdb", {Value(side + 1)}).toInt();
    return result;
}
