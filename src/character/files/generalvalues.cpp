#include "generalvalues.h"

#include "folders.h"
#include "numbers.h"
#include "recordfields.h"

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
template<auto Texts, auto setOfLocation, int Part>
constexpr GeneralValue protection(const char *key)
{
    return {QLatin1StringView(key), [](const C &c) { return (c.*Texts)[Part]; },
            [](C &c, const QString &text) {
                (c.*Texts)[Part] = text;
                clsBodyItem *location = c.Body->item(QString::fromLatin1(locations[Part]));
                if (!text.isEmpty() && location)
                    (location->*setOfLocation)(text);
            }};
}

struct FormerLocation
{
    QString bodyType;
    const clsBodyItem *location;
};

/// The bodies that the character had with other races, where something was typed for them.
QList<FormerLocation> formerLocations(const C &c)
{
    QList<FormerLocation> all;
    QStringList types = c.formerBodies.keys();
    types.sort();
    for (const QString &type : std::as_const(types)) {
        const std::shared_ptr<clsBody> body = c.formerBodies[type];
        const auto isTyped = [](const clsBodyItem &location) {
            return location.DB() != location.BaseDB || location.DR() != location.BaseDR || location.HP != location.BaseHP;
        };
        if (type == c.BodyType || std::none_of(body->begin(), body->end(), isTyped))
            continue;
        for (const clsBodyItem &location : *body)
            all.append({type, &location});
    }
    return all;
}

QString savedFormerLocation(const C &c, int position)
{
    const FormerLocation former = formerLocations(c)[position];
    return SavedRecord::fromItems(QList<Tag>{{u"bodytype"_qs, former.bodyType}} + itemsOf(*former.location, locationFields));
}

void takeFormerLocation(C &c, const QString &text)
{
    const SavedRecord saved(text, QStringList{u"bodytype"_qs} + keysOfFields(locationFields));
    const auto location = std::make_shared<clsBodyItem>();
    takeFields(*location, locationFields, saved);
    std::shared_ptr<clsBody> &body = c.formerBodies[saved.text(u"bodytype")];
    if (!body)
        body = std::make_shared<clsBody>();
    body->add(location, location->Name);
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
    {QLatin1StringView("formerlocation"), nullptr, takeFormerLocation, [](const C &c) { return int(formerLocations(c).size()); },
     savedFormerLocation},
    textValue<&C::Height>("height"),
    textValue<&C::Weight>("weight"),
    textValue<&C::Age>("age"),
    textValue<&C::Appearance>("appearance"),
    protection<&C::PD, &clsBodyItem::setDB, 0>("pdhead"),
    protection<&C::PD, &clsBodyItem::setDB, 1>("pdbody"),
    protection<&C::PD, &clsBodyItem::setDB, 2>("pdarms"),
    protection<&C::PD, &clsBodyItem::setDB, 3>("pdlegs"),
    protection<&C::PD, &clsBodyItem::setDB, 4>("pdhands"),
    protection<&C::PD, &clsBodyItem::setDB, 5>("pdfeet"),
    textValue<&C::OtherPD>("otherpd"),
    protection<&C::DR, &clsBodyItem::setDR, 0>("drhead"),
    protection<&C::DR, &clsBodyItem::setDR, 1>("drbody"),
    protection<&C::DR, &clsBodyItem::setDR, 2>("drarms"),
    protection<&C::DR, &clsBodyItem::setDR, 3>("drlegs"),
    protection<&C::DR, &clsBodyItem::setDR, 4>("drhands"),
    protection<&C::DR, &clsBodyItem::setDR, 5>("drfeet"),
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
