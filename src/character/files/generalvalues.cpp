#include "generalvalues.h"

#include "folders.h"
#include "numbers.h"

namespace {

using C = KIVCharacter;

int wholeNumber(const QString &text) { return toInt(leadingNumber(text)); }

template<auto Field>
constexpr GeneralValue textValue(const char *key)
{
    return {QLatin1StringView(key), [](const C &c) -> QString { return c.*Field; },
            [](C &c, const QString &text) { c.*Field = text; }};
}

template<auto Field>
constexpr GeneralValue numberValue(const char *key)
{
    return {QLatin1StringView(key), [](const C &c) { return QString::number(c.*Field); },
            [](C &c, const QString &text) { c.*Field = wholeNumber(text); }};
}

constexpr const char *locations[] = {"Head", "Body", "Arms", "Legs", "Hands", "Feet"};

/// "pdhead" and its kin. Older files know the body by these alone.
template<int Part>
constexpr GeneralValue defenceBonus(const char *key)
{
    return {QLatin1StringView(key), [](const C &c) { return c.PD[Part]; },
            [](C &c, const QString &text) {
                c.PD[Part] = text;
                clsBodyItem *location = c.Body->item(QString::fromLatin1(locations[Part]));
                if (!text.isEmpty() && location)
                    location->setDB(text);
            }};
}

template<int Part>
constexpr GeneralValue resistance(const char *key)
{
    return {QLatin1StringView(key), [](const C &c) { return c.DR[Part]; },
            [](C &c, const QString &text) {
                c.DR[Part] = text;
                clsBodyItem *location = c.Body->item(QString::fromLatin1(locations[Part]));
                if (!text.isEmpty() && location)
                    location->setDR(text);
            }};
}

constexpr GeneralValue values[] = {
    textValue<&C::Name>("charname"),
    textValue<&C::Player>("playername"),
    textValue<&C::DateCreated>("datecreated"),
    {QLatin1StringView("portraitfile"), [](const C &c) { return MakeAliasPath(PathKind::Characters, c.Portrait); },
     [](C &c, const QString &text) {
         if (!text.isEmpty())
             c.Portrait = ResolveAliasPath(PathKind::Characters, BareName::InUserFolder, text);
     }},
    {QLatin1StringView("charactersheet"), [](const C &c) { return MakeAliasPath(PathKind::Sheets, c.FlexFile); },
     [](C &c, const QString &text) { c.FlexFile = text; }},
    {QLatin1StringView("altcharactersheet"), nullptr, [](C &c, const QString &text) { c.AltFlexFiles += text; },
     [](const C &c) { return int(c.AltFlexFiles.size()); },
     [](const C &c, int i) { return MakeAliasPath(PathKind::Sheets, c.AltFlexFiles[i]); }},
    {QLatin1StringView("quickviewsheet"),
     [](const C &c) { return MakeAliasPath(PathKind::Sheets, c.QuickViewPath) + c.QuickView; },
     [](C &c, const QString &text) {
         const auto [folder, name] = SplitPath(text);
         c.QuickView = name;
         c.QuickViewPath = folder;
     }},
    {QLatin1StringView("charinplay"), [](const C &c) { return c.inPlay ? u"-1"_qs : u"0"_qs; },
     [](C &c, const QString &text) { c.inPlay = wholeNumber(text) != 0; }},
    textValue<&C::Race>("race"),
    textValue<&C::BodyType>("bodytype"),
    textValue<&C::Height>("height"),
    textValue<&C::Weight>("weight"),
    textValue<&C::Age>("age"),
    textValue<&C::Appearance>("appearance"),
    defenceBonus<0>("pdhead"),
    defenceBonus<1>("pdbody"),
    defenceBonus<2>("pdarms"),
    defenceBonus<3>("pdlegs"),
    defenceBonus<4>("pdhands"),
    defenceBonus<5>("pdfeet"),
    textValue<&C::OtherPD>("otherpd"),
    resistance<0>("drhead"),
    resistance<1>("drbody"),
    resistance<2>("drarms"),
    resistance<3>("drlegs"),
    resistance<4>("drhands"),
    resistance<5>("drfeet"),
    textValue<&C::OtherDR>("otherdr"),
    textValue<&C::CurrentLoadout>("currentloadout"),
    {QLatin1StringView("currentload"), [](const C &c) { return c.CurrentLoad.toText(); },
     [](C &c, const QString &text) { c.CurrentLoad = Money::fromDouble(leadingNumber(text)); }},
    numberValue<&C::EncumbranceLevel>("encumbrancelevel"),
    numberValue<&C::ParryIDKey>("parryidkey"),
    textValue<&C::ParryUsing>("parryusing"),
    numberValue<&C::ParryScore>("parryscore"),
    numberValue<&C::BlockIDKey>("blockidkey"),
    textValue<&C::BlockUsing>("blockusing"),
    numberValue<&C::BlockScore>("blockscore"),
};

} // namespace

std::span<const GeneralValue> generalValues() { return values; }
