#pragma once

#include "hostobject.h"

#include <QStringList>

#include <functional>

/// A list of the character as scripts know it: Count, Item, For Each and the rest, with positions from 1.
class ListObject : public HostObject<ListObject>
{
public:
    static constexpr const char *scriptName = "Collection";

    /// A missing member is the first one, and `Error` is 5; what isn't forgiven is an error of the script.
    enum Forgiveness { Nothing, UnknownKeys, Anything };

    /// Where the members come from; positions are counted from 0. What is left out, the list can't do.
    struct Source
    {
        std::function<int()> count;
        std::function<Value(int position)> at;
        std::function<int(const QString &key)> find = {}; ///< -1 when there is none
        std::function<void(int position)> remove = {};
        std::function<void(const Value &member)> append = {};
        Forgiveness forgives = Nothing;
        int *error = nullptr; ///< where `Error` outlives this object

        std::function<void(const QString &format)> orderBy = {};
        std::function<void()> orderItems = {};
        std::function<int(int place)> ordered = {};
        std::function<int(int itemType)> typeCount = {};
        /// Group, name, extension and type; without an extension any will do.
        std::function<int(const QStringList &names, int itemType)> reference = {};
        std::function<bool()> isAlive = {};
        const char *typeName = scriptName;
    };

    static std::span<const HostMember<ListObject>> members();

    explicit ListObject(Source source) : m_source(std::move(source)) { }
    QString typeName() const override { return QString::fromLatin1(m_source.typeName); }
    bool isAlive() const override { return !m_source.isAlive || m_source.isAlive(); }
    Enumerator enumerator() override;

    int count() const { return m_source.count(); }
    int &error() { return m_source.error ? *m_source.error : m_error; }
    Value item(const Value &index);
    void add(const Value &member, const QString &key);
    void remove(const Value &index);
    const Source &source() const { return m_source; }

private:
    /// -1 when there is none.
    int find(const Value &index) const;

    Source m_source;
    int m_error = 0;
};
