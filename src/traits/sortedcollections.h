#pragma once

#include "itemtypes.h"
#include "keyedlist.h"
#include "smallrecords.h"

#include <QString>

#include <array>

class clsItem;
class clsMod;

/// The halving search that places and finds members of the sorted lists. Its middle is rounded half to
/// even, which decides where a member goes that sorts equal to others, and so the order of whole lists.
///
/// \a compare is given a position and returns negative, 0 or positive, as the wanted member comes before,
/// with or after the one that stands there.
struct HalvingSearch
{
    int position = -1; ///< the equal member that was met; -1 if there is none
    int place = 0;     ///< where a new member belongs

    template<class Compare>
    static HalvingSearch run(int first, int count, Compare compare)
    {
        int low = first + 1; // counted from 1, as the rounding depends on it
        int high = count;
        while (low <= high) {
            const int half = (low + high) / 2;
            const int middle = (low + high) % 2 == 0 ? half : half + half % 2;
            const int order = compare(middle - 1);
            if (order == 0)
                return {middle - 1, middle};
            if (order > 0)
                low = middle + 1;
            else
                high = middle - 1;
        }
        return {-1, high};
    }
};

/// Members in the order of their names, each also under a unique key. \a Order compares two members; it is
/// asked anew for each member that is added. Renaming a member does not move it: take it out and add it again.
template<class T, class Order>
class SortedCollection
{
public:
    using Pointer = std::shared_ptr<T>;

    int count() const { return m_members.count(); }
    bool isEmpty() const { return m_members.isEmpty(); }
    T *at(int position) const { return m_members.at(position); }
    T *item(QStringView key) const { return m_members.item(key); }
    bool contains(QStringView key) const { return m_members.contains(key); }
    Pointer share(int position) const { return m_members.share(position); }
    Pointer share(QStringView key) const { return m_members.share(key); }
    QString keyAt(int position) const { return m_members.keyAt(position); }
    template<class What>
    int positionOf(const What &keyOrMember) const
    {
        return m_members.positionOf(keyOrMember);
    }
    auto begin() const { return m_members.begin(); }
    auto end() const { return m_members.end(); }

    /// Returns false, and adds nothing, when the key is already used.
    bool add(Pointer member, const QString &key, const Order &order = {})
    {
        if (!member)
            return false;
        const int place = placeFor(*member, order);
        return m_members.insert(place, std::move(member), key);
    }
    /// Behind all members that sort equal, so that members read from a file stand as they did when it was written.
    bool addSaved(Pointer member, const QString &key, const Order &order = {})
    {
        if (!member)
            return false;
        int place = placeFor(*member, order);
        while (place < count() && order(*member, *at(place)) == 0)
            ++place;
        return m_members.insert(place, std::move(member), key);
    }
    bool add(T value, const QString &key, const Order &order = {})
        requires std::is_move_constructible_v<T>
    {
        return add(std::make_shared<T>(std::move(value)), key, order);
    }
    /// For members that come in the order in which another collection had them: it is kept as it is.
    bool append(Pointer member, const QString &key) { return m_members.add(std::move(member), key); }
    bool append(T value, const QString &key)
        requires std::is_move_constructible_v<T>
    {
        return append(std::make_shared<T>(std::move(value)), key);
    }

    bool remove(QStringView key) { return m_members.remove(key); }
    bool removeAt(int position) { return m_members.removeAt(position); }
    void clear() { m_members.clear(); }

private:
    int placeFor(const T &member, const Order &order) const
    {
        return HalvingSearch::run(0, count(), [&](int position) { return order(member, *at(position)); }).place;
    }

    KeyedList<T> m_members;
};

/// The first difference decides: firstDifference(compare names, compare types).
template<class... Rest>
int firstDifference(int first, Rest... rest)
{
    if constexpr (sizeof...(rest) > 0)
        return first ? first : firstDifference(rest...);
    else
        return first;
}

struct TraitOrder
{
    template<class Trait>
    int operator()(const Trait &a, const Trait &b) const
    {
        return firstDifference(Caseless::compare(a.Name(), b.Name()), Caseless::compare(a.NameExt(), b.NameExt()),
                               a.ItemType() - b.ItemType());
    }
};

struct CategoryOrder
{
    int operator()(const clsCategory &a, const clsCategory &b) const
    {
        return firstDifference(Caseless::compare(a.Name, b.Name), a.ItemType - b.ItemType);
    }
};

struct ReferenceOrder
{
    int operator()(const clsRefItem &a, const clsRefItem &b) const
    {
        return firstDifference(Caseless::compare(a.Group, b.Group), Caseless::compare(a.Name, b.Name),
                               Caseless::compare(a.NameExt, b.NameExt), a.ItemType - b.ItemType);
    }
};

struct PackageOrder
{
    int operator()(const clsPackage &a, const clsPackage &b) const
    {
        return firstDifference(Caseless::compare(a.Name, b.Name), Caseless::compare(a.Comment, b.Comment),
                               Caseless::compare(a.Group, b.Group));
    }
};

struct TextOrder
{
    int operator()(const QString &a, const QString &b) const { return Caseless::compare(a, b); }
};

/// By name, extension and group; or, as the user may choose, by the kind of value, name and extension.
/// The choice counts for the modifier being added only: the others stay where they are.
struct ModifierOrder
{
    bool byValueType = false; ///< Config::ModifierGroupByType
    int operator()(const clsMod &a, const clsMod &b) const;
};

class clsSortedCatCollection : public SortedCollection<clsCategory, CategoryOrder>
{
public:
    /// A category without a name is passed over; that is no failure.
    bool add(clsCategory category, const QString &key);
    /// How many categories of the type were ever added.
    int TypeCount(int itemType) const;

private:
    std::array<int, ItemTypes::Count> m_typeCounts{};
};

class clsSortedRefCollection : public SortedCollection<clsRefItem, ReferenceOrder>
{
public:
    /// Positions from 0; -1 if there is none.
    int itemPosition(QStringView group, QStringView name, QStringView nameExt, int itemType) const;
    /// The first reference that names no extension. Type 0 stands for any.
    int itemPositionNoExt(QStringView group, QStringView name, int itemType) const;
};

using clsSortedItemCollection = SortedCollection<clsItem, TraitOrder>;
using clsSortedModCollection = SortedCollection<clsMod, ModifierOrder>;
using clsSortedStringCollection = SortedCollection<QString, TextOrder>;
using clsSortedPackageCollection = SortedCollection<clsPackage, PackageOrder>;
