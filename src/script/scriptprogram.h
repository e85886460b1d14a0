#pragma once

#include "code.h"
#include "hostobject.h"
#include "lexer.h"

/// What a name means outside procedures.
struct GlobalName
{
    enum Kind : quint8 { None, Variable, Constant, Object, Procedure, Class };
    Kind kind = None;
    int index = -1; ///< among the variables, procedures or classes
};

/// All that the scripts of one host have declared so far.
class ScriptProgram
{
public:
    ScriptProgram();
    ~ScriptProgram();
    ScriptProgram(const ScriptProgram &) = delete;
    ScriptProgram &operator=(const ScriptProgram &) = delete;

    GlobalName find(int name) const { return name < int(m_globals.size()) ? m_globals[name] : GlobalName(); }
    Value *variables() const { return m_variables; }
    int nameOfVariable(int index) const { return m_variableNames[index]; }

    /// The position of a new or known variable; a new one is unborn.
    int variable(int name);
    void declare(int name, GlobalName::Kind kind, const Value &value);
    void addProcedure(std::unique_ptr<ScriptProcedure> procedure);
    void addClass(std::unique_ptr<ScriptClass> declared);
    void addHostObject(int name, const Shared<Object> &object, bool membersAreGlobal);

    ScriptProcedure *procedure(int index) const { return m_procedures[index]; }
    ScriptClass *scriptClass(int index) const { return m_classes[index].get(); }
    const std::vector<ScriptProcedure *> &procedures() const { return m_procedures; }

    /// Places of the objects whose members scripts may use without a prefix.
    const std::vector<Place> &openObjects() const { return m_openObjects; }

    void clearVariables();

    Names names;

private:
    GlobalName &at(int name);
    bool isFree(const GlobalName &global) const;

    static constexpr int mostVariables = 1 << 16;

    std::vector<GlobalName> m_globals; ///< by name
    Value *m_variables;                ///< never moves: running code points into it
    std::vector<int> m_variableNames;
    std::vector<Place> m_openObjects;
    std::vector<ScriptProcedure *> m_procedures; ///< the latest of each name
    std::vector<std::unique_ptr<ScriptProcedure>> m_allProcedures;
    std::vector<std::unique_ptr<ScriptClass>> m_classes;
};
