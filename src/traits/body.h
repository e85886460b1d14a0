#pragma once

#include "keyedlist.h"

#include <QString>
#include <QStringList>

class clsBody;

/// One hit location. Its values are texts, as armour may write "4/2".
class clsBodyItem
{
public:
    clsBody *Owner = nullptr; ///< the body it was added to
    QString Name;
    QString Cat; ///< in the library: the body type it belongs to
    QString BaseDB = QStringLiteral("0");
    QString BaseDR = QStringLiteral("0");
    QString BaseHP = QStringLiteral("0");
    QString HP = QStringLiteral("0");
    QString Group; ///< comma list of the locations and areas that this one is part of
    bool Display = false; ///< has its own entry on the body picture, at PosX, PosY
    float PosX = 0;
    float PosY = 0;
    bool Expanded = false;
    bool Freeze = false; ///< set while filling the location: changes then stay with it

    const QString &DB() const { return m_db; }
    const QString &DR() const { return m_dr; }
    /// A change of either is passed on, DB and DR together, to every location whose group names this one.
    void setDB(const QString &value) { change(m_db, value); }
    void setDR(const QString &value) { change(m_dr, value); }

    void InitializeData();
    /// Copies all but the owner; \a target ends unfrozen.
    void CopyTo(clsBodyItem &target) const;

private:
    void change(QString &member, const QString &value);

    QString m_db = QStringLiteral("0");
    QString m_dr = QStringLiteral("0");
};

/// The hit locations of a character, each under its name.
class clsBody : public std::enable_shared_from_this<clsBody>
{
public:
    clsBody() = default;
    ~clsBody() { Clear(); }
    Q_DISABLE_COPY_MOVE(clsBody) // its locations point to it

    int count() const { return m_locations.count(); }
    clsBodyItem *at(int position) const { return m_locations.at(position); }
    clsBodyItem *item(QStringView name) const { return m_locations.item(name); }
    /// For a caller that keeps the location beyond its removal.
    std::shared_ptr<clsBodyItem> share(int position) const { return m_locations.share(position); }
    /// -1 if there is none.
    int positionOf(QStringView name) const { return m_locations.positionOf(name); }
    auto begin() const { return m_locations.begin(); }
    auto end() const { return m_locations.end(); }

    /// Returns false, and adds nothing, when the key is already used.
    bool add(std::shared_ptr<clsBodyItem> location, const QString &key);
    bool remove(QStringView name) { return removeAt(positionOf(name)); }
    bool removeAt(int position);
    void Clear();
    void CopyTo(clsBody &copy) const;
    void PartChanged(const clsBodyItem &location);
    /// What the user may have set, to tell whether any of it has changed.
    QStringList protection() const;

private:
    void release(clsBodyItem &location);

    KeyedList<clsBodyItem> m_locations;
};
