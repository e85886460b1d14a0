#pragma once

#include "code.h"
#include "hostobject.h"

class Interpreter;

/// An object that holds other values and so could hold itself. The interpreter empties those that are
/// left when it ends.
class Container : public Object
{
public:
    explicit Container(Interpreter &interpreter, const void *shape, Instance *instance = nullptr);
    ~Container() override;
    virtual void empty() = 0;

protected:
    void end() noexcept override;

    Interpreter &m_interpreter;

private:
    friend class Interpreter;
    Container *m_previous = nullptr;
    Container *m_next = nullptr;
};

/// An object of a class that a script defines.
class Instance final : public Container
{
public:
    Instance(Interpreter &interpreter, const ScriptClass &scriptClass);
    ~Instance() override;

    QString typeName() const override { return m_class.spelling; }
    int memberPosition(QStringView name) const override;
    int defaultMember() const override { return m_class.standard; }
    Value read(int member, Arguments &arguments) override;
    void write(int member, Arguments &arguments, const Value &value, bool set) override;
    void empty() override;

    const ScriptClass &scriptClass() const { return m_class; }
    Value *fields() const { return m_fields; }
    /// Whether it is a field that holds neither an array nor an object, and so takes no arguments.
    bool isPlain(const ClassMember &member) const;

protected:
    void end() noexcept override;

private:
    const ScriptClass &m_class;
    Value *m_fields;
    bool m_hasTerminated = false;
};
