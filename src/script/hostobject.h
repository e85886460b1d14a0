#pragma once

#include "value.h"

#include <QHash>

#include <functional>
#include <span>

/// The arguments of one call, as the object called sees them.
class Arguments
{
public:
    Arguments(Value *first, int count) : m_first(first), m_count(count) { }

    int count() const { return m_count; }
    /// Left out, at the end or between commas.
    bool isMissing(int position) const { return position >= m_count || (*this)[position].isMissing(); }
    const Value &operator[](int position) const { return position < m_count ? m_first[position].variable() : leftOut(); }

    // These throw what the script's own conversions throw; one left out is error 450 unless a
    // default is given.
    QString text(int position) const { return present(position).toText(); }
    int integer(int position) const { return present(position).toInt(); }
    double number(int position) const { return present(position).toDouble(); }
    bool boolean(int position) const { return present(position).toBool(); }
    Object *object(int position) const { return present(position).toObject(); }
    QString text(int position, const QString &missing) const { return isMissing(position) ? missing : text(position); }
    int integer(int position, int missing) const { return isMissing(position) ? missing : integer(position); }
    double number(int position, double missing) const { return isMissing(position) ? missing : number(position); }
    bool boolean(int position, bool missing) const { return isMissing(position) ? missing : boolean(position); }

    /// A result by reference. Lost without an error when the script gave no variable there.
    void assign(int position, const Value &result);

    Value *begin() const { return m_first; }

private:
    const Value &present(int position) const;
    static const Value &leftOut();

    Value *m_first;
    int m_count;
};

/// Gives the next item of a For Each; false when there is none.
using Enumerator = std::function<bool(Value &item)>;

class Instance;

/// Anything a script can hold as an object. Most host objects are a HostObject with a table of members.
class Object
{
public:
    virtual ~Object() = default;
    Object(const Object &) = delete;
    Object &operator=(const Object &) = delete;

    void addReference() { ++m_references; }
    void release()
    {
        if (--m_references == 0)
            end();
    }

    virtual QString typeName() const = 0;
    /// \a name is in lower case. -1 if there is none.
    virtual int memberPosition(QStringView name) const = 0;
    /// The member that stands for the whole object, as in `o(2)` and `x = o`. -1 if there is none.
    virtual int defaultMember() const { return -1; }

    /// Calls a method or reads a property.
    virtual Value read(int member, Arguments &arguments) = 0;
    /// \a set tells `Set o.P = x` from `o.P = x`.
    virtual void write(int member, Arguments &arguments, const Value &value, bool set) = 0;
    /// False when the thing behind it has gone; any use is then error 424.
    virtual bool isAlive() const { return true; }
    /// Nothing if this is no collection.
    virtual Enumerator enumerator() { return {}; }

    /// Objects with the same shape have their members at the same positions.
    const void *shape() const { return m_shape; }
    /// Itself, if a script defines its class.
    Instance *asInstance() const { return m_instance; }

protected:
    explicit Object(const void *shape, Instance *instance = nullptr) : m_shape(shape), m_instance(instance) { }
    /// Called when the last reference goes.
    virtual void end() noexcept;

    int m_references = 0;

private:
    const void *m_shape;
    Instance *m_instance;
};

/// One line in the table of what a host object offers to scripts:
///
///     using M = HostMember<Purse>;
///     static constexpr M purseMembers[] = {
///         M::method("Spend", 1, 2, [](Purse &p, Arguments &a) -> Value { return p.spend(a.integer(0), a.text(1, {})); }),
///         M::property("Owner", [](Purse &p, Arguments &) -> Value { return p.owner; },
///                     [](Purse &p, Arguments &, const Value &v) { p.owner = v.toText(); }),
///         M::property("Item", 1, 1, [](Purse &p, Arguments &a) -> Value { return p.coin(a.integer(0)); }).standard(),
///     };
template<class T>
struct HostMember
{
    using Read = Value (*)(T &, Arguments &);
    using Write = void (*)(T &, Arguments &, const Value &);

    const char *name;
    bool isMethod;
    int least; ///< arguments that must be there
    int most;  ///< arguments that may be there; -1: any number
    Read read;
    Write write; ///< null: read-only
    bool isDefault = false;
    bool givesList = false;

    static constexpr HostMember method(const char *name, int least, int most, Read read)
    {
        return {name, true, least, most, read, nullptr};
    }
    /// One without a result.
    template<class Run>
        requires std::is_empty_v<Run> && std::is_void_v<std::invoke_result_t<Run, T &, Arguments &>>
    static constexpr HostMember method(const char *name, int least, int most, Run)
    {
        return method(name, least, most, [](T &object, Arguments &arguments) -> Value {
            Run()(object, arguments);
            return {};
        });
    }
    static constexpr HostMember property(const char *name, Read read, Write write = nullptr)
    {
        return {name, false, 0, 0, read, write};
    }
    /// The arguments are those before the assigned value.
    static constexpr HostMember property(const char *name, int least, int most, Read read, Write write = nullptr)
    {
        return {name, false, least, most, read, write};
    }
    /// Makes this the default member.
    constexpr HostMember standard() const
    {
        HostMember copy = *this;
        copy.isDefault = true;
        return copy;
    }
    /// A method without arguments whose result takes them: `d.Keys(0)`.
    constexpr HostMember indexable() const
    {
        HostMember copy = *this;
        copy.givesList = true;
        return copy;
    }
};

/// Where each name of a table stands; made once for each class of host objects.
class MemberNames
{
public:
    template<class T>
    explicit MemberNames(std::span<const HostMember<T>> members)
    {
        for (int i = 0; i < int(members.size()); ++i) {
            m_positions.insert(QString::fromLatin1(members[i].name).toLower(), i);
            if (members[i].isDefault)
                m_default = i;
        }
    }
    int position(QStringView name) const { return m_positions.value(name.toString(), -1); }
    int standard() const { return m_default; }

private:
    QHash<QString, int> m_positions;
    int m_default = -1;
};

/// What `container(arguments)` gives: an element of an array, or an object's default member.
Value readElement(const Value &container, Arguments &arguments);
void writeElement(const Value &container, Arguments &arguments, const Value &value);

template<class T>
void checkLeast(const HostMember<T> &member, const Arguments &arguments)
{
    for (int i = 0; i < member.least; ++i) {
        if (arguments.isMissing(i))
            throw ScriptError(ScriptError::WrongArguments);
    }
}

/// Whether arguments are meant for what the member gives, as in `o.Names(2)`.
template<class T>
bool arePassedOn(const HostMember<T> &member, const Arguments &arguments)
{
    if (arguments.count() <= member.most || member.most < 0)
        return false;
    if (member.most > 0 || (member.isMethod && !member.givesList))
        throw ScriptError(ScriptError::WrongArguments);
    return true;
}

template<class T>
Value readMember(T &object, const HostMember<T> &member, Arguments &arguments)
{
    if (arePassedOn(member, arguments)) {
        Arguments none(nullptr, 0);
        return readElement(member.read(object, none), arguments);
    }
    checkLeast(member, arguments);
    return member.read(object, arguments);
}

template<class T>
void writeMember(T &object, const HostMember<T> &member, Arguments &arguments, const Value &value)
{
    if (arePassedOn(member, arguments)) {
        Arguments none(nullptr, 0);
        return writeElement(member.read(object, none), arguments, value);
    }
    if (!member.write)
        throw ScriptError(member.isMethod ? ScriptError::WrongArguments : ScriptError::NoSuchMember);
    checkLeast(member, arguments);
    member.write(object, arguments, value);
}

/// A host object described by a table. The class says:
///
///     class Purse : public HostObject<Purse>
///     {
///     public:
///         static constexpr const char *scriptName = "Purse";
///         static std::span<const HostMember<Purse>> members();
///         bool isAlive() const override { return m_thing; }   // a QPointer or the like
///         Enumerator enumerator() override;                   // only for collections
///     };
///
/// Host objects are made with makeShared<Purse>(…). One whose subject has gone answers each use with
/// error 424 when isAlive() says so.
template<class T>
class HostObject : public Object
{
public:
    HostObject() : Object(&identity) { }

    QString typeName() const override { return QString::fromLatin1(T::scriptName); }
    int memberPosition(QStringView name) const override { return names().position(name); }
    int defaultMember() const override { return names().standard(); }

    Value read(int position, Arguments &arguments) override
    {
        return readMember(static_cast<T &>(*this), at(position), arguments);
    }
    void write(int position, Arguments &arguments, const Value &value, bool) override
    {
        writeMember(static_cast<T &>(*this), at(position), arguments, value);
    }

private:
    static inline const char identity = 0;

    static const MemberNames &names()
    {
        static const MemberNames names(T::members());
        return names;
    }
    const HostMember<T> &at(int position) const
    {
        if (!isAlive())
            throw ScriptError(ScriptError::ObjectRequired);
        return T::members()[position];
    }
};
