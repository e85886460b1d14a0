#include "body.h"

#include "tagtext.h"

void clsBodyItem::InitializeData()
{
    clsBodyItem fresh;
    fresh.Cat = Cat;
    fresh.Freeze = Freeze;
    *this = fresh;
}

void clsBodyItem::CopyTo(clsBodyItem &target) const
{
    clsBody *const owner = target.Owner;
    target = *this;
    target.Owner = owner;
    target.Freeze = false;
}

void clsBodyItem::change(QString &member, const QString &value)
{
    if (member == value)
        return;
    member = value;
    if (!Freeze && Owner)
        Owner->PartChanged(*this);
}

bool clsBody::add(std::shared_ptr<clsBodyItem> location, const QString &key)
{
    if (!location)
        return false;
    location->Owner = this;
    return m_locations.add(std::move(location), key);
}

void clsBody::release(clsBodyItem &location)
{
    if (location.Owner == this)
        location.Owner = nullptr;
}

bool clsBody::removeAt(int position)
{
    if (clsBodyItem *location = at(position))
        release(*location);
    return m_locations.removeAt(position);
}

void clsBody::Clear()
{
    for (clsBodyItem &location : m_locations)
        release(location);
    m_locations.clear();
}

void clsBody::CopyTo(clsBody &copy) const
{
    if (&copy == this)
        return;
    copy.Clear();
    for (const clsBodyItem &location : m_locations) {
        auto copied = std::make_shared<clsBodyItem>();
        location.CopyTo(*copied);
        copy.add(copied, copied->Name);
    }
}

void clsBody::PartChanged(const clsBodyItem &changed)
{
    for (clsBodyItem &location : m_locations) {
        if (location.Name == changed.Name || !IsInList(changed.Name, location.Group))
            continue;
        // These pass the change on in turn. It ends where a location already has the values.
        location.setDB(changed.DB());
        location.setDR(changed.DR());
    }
}

QStringList clsBody::protection() const
{
    QStringList values;
    for (const clsBodyItem &location : m_locations)
        values << location.Name << location.BaseDB << location.BaseDR << location.BaseHP << location.DB() << location.DR()
               << location.HP << QString::number(location.Display) << QString::number(location.PosX)
               << QString::number(location.PosY);
    return values;
}
