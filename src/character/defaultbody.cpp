#include "character.h"

#include "kivsystem.h"
#include "protection.h"

namespace {

struct LocationRow
{
    const char16_t *name;
    const char16_t *group;
    // Only these are shown on the body picture.
    bool display = false;
    float x = 0;
    float y = 0;
    const char16_t *dr = u"0";
};

/// For body types that no data file describes.
constexpr LocationRow humanoid[] = {
    {u"Head", u"Head, All"},
    {u"Eyes", u"Head, Eyes, All", true, 6, 0},
    {u"LeftEye", u"Head, LeftEye, Eyes, All"},
    {u"RightEye", u"Head, RightEye, Eyes, All"},
    {u"Neck", u"Neck, Body, Full Suit, All", true, 6, 50},
    {u"Skull", u"Head, Skull, All", true, 155, 0, u"2"},
    {u"Face", u"Head, Face, All", true, 155, 50},
    {u"Torso", u"Torso, Body, Full Suit, All", true, 4, 110},
    {u"Groin", u"Groin, Body, Full Suit, All", true, 195, 275},
    {u"Arms", u"Arms, Limbs, Full Suit, All", true, 200, 130},
    {u"LeftArm", u"LeftArm, Arms, Limbs, Full Suit, All"},
    {u"RightArm", u"RightArm, Arms, Limbs, Full Suit, All"},
    {u"Hands", u"Hands, Full Suit, All", true, 210, 180},
    {u"LeftHand", u"LeftHand, Hands, Full Suit, All"},
    {u"RightHand", u"RightHand, Hands, Full Suit, All"},
    {u"Legs", u"Legs, Limbs, Full Suit, All", true, 168, 340},
    {u"LeftLeg", u"LeftLeg, Legs, Limbs, Full Suit, All"},
    {u"RightLeg", u"RightLeg, Legs, Limbs, Full Suit, All"},
    {u"Feet", u"Feet, Full Suit, All", true, 168, 392},
    {u"LeftFoot", u"LeftFoot, Feet, Full Suit, All"},
    {u"RightFoot", u"RightFoot, Feet, Full Suit, All"},
    {u"Body", u"Body, Full Suit, All"},
    {u"Full Suit", u"Full Suit, All"},
    {u"All", u"All"},
};

std::shared_ptr<clsBodyItem> locationOf(const LocationRow &row)
{
    auto location = std::make_shared<clsBodyItem>();
    location->Name = QString::fromUtf16(row.name);
    location->Group = QString::fromUtf16(row.group);
    location->BaseDR = QString::fromUtf16(row.dr);
    location->setDR(location->BaseDR);
    location->Display = location->Expanded = row.display;
    location->PosX = row.x;
    location->PosY = row.y;
    return location;
}

} // namespace

void KIVCharacter::InitBodyParts()
{
    Body = std::make_shared<clsBody>();
    for (const clsBodyItem &part : library().BodyParts) {
        if (part.Cat != BodyType)
            continue;
        auto location = std::make_shared<clsBodyItem>();
        part.CopyTo(*location);
        Body->add(location, location->Name);
    }
    if (Body->count() > 0)
        return;
    for (const LocationRow &row : humanoid) {
        const auto location = locationOf(row);
        Body->add(location, location->Name);
    }
}

void KIVCharacter::updateBody()
{
    // The user may have changed both a value and its base. Plain zeros give way to what the new location has of its own.
    const auto isOwn = [](const QString &value, const QString &base) { return value != base || value != u"0"; };
    const std::shared_ptr<clsBody> old = std::move(Body);
    InitBodyParts();
    protectByArmor(*this);
    for (clsBodyItem &location : *Body) {
        const auto before = std::ranges::find(*old, location.Name, &clsBodyItem::Name);
        if (before == old->end())
            continue;
        location.Freeze = true; // these values are the location's own and not its group's
        if (isOwn(before->DB(), before->BaseDB))
            location.setDB(before->DB());
        if (isOwn(before->DR(), before->BaseDR))
            location.setDR(before->DR());
        if (isOwn(before->HP, before->BaseHP))
            location.HP = before->HP;
        location.Freeze = false;
    }
}
