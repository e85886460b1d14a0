#include "scriptprogram.h"

#include <cstdlib>

ScriptProgram::ScriptProgram() : m_variables(static_cast<Value *>(std::calloc(mostVariables, sizeof(Value))))
{
    if (!m_variables)
        throw std::bad_alloc();
}

ScriptProgram::~ScriptProgram()
{
    clearVariables();
    std::free(m_variables);
}

void ScriptProgram::clearVariables()
{
    // The host's objects go last: the end of a script's object may still use them.
    for (const bool isHosts : {false, true}) {
        for (size_t i = 0; i < m_variableNames.size(); ++i) {
            if ((find(m_variableNames[i]).kind == GlobalName::Object) == isHosts)
                m_variables[i].clear();
        }
    }
}

GlobalName &ScriptProgram::at(int name)
{
    if (name >= int(m_globals.size()))
        m_globals.resize(name + 1);
    return m_globals[name];
}

int ScriptProgram::variable(int name)
{
    GlobalName &global = at(name);
    if (global.kind == GlobalName::None) {
        if (m_variableNames.size() == mostVariables)
            throw ScriptError(ScriptError::OutOfMemory);
        global = {GlobalName::Variable, int(m_variableNames.size())};
        m_variableNames.push_back(name);
        m_variables[global.index].markUnborn();
    }
    return global.index;
}

void ScriptProgram::declare(int name, GlobalName::Kind kind, const Value &value)
{
    GlobalName &global = at(name);
    const bool isBorn = global.kind == GlobalName::Variable && !m_variables[global.index].isUnborn();
    if (kind == GlobalName::Variable && isBorn)
        return; // declared again by a later module: it keeps its content
    if (global.kind >= GlobalName::Procedure)
        throw ScriptError(ScriptError::NameRedefined);
    if (global.kind == GlobalName::Object)
        global = {}; // a script's own name hides the host's
    const int position = variable(name);
    at(name).kind = kind;
    m_variables[position] = value;
}

/// Whether a script may give the name a new meaning.
bool ScriptProgram::isFree(const GlobalName &global) const
{
    return global.kind == GlobalName::None || global.kind == GlobalName::Object
        || (global.kind == GlobalName::Variable && m_variables[global.index].isUnborn());
}

void ScriptProgram::addProcedure(std::unique_ptr<ScriptProcedure> procedure)
{
    GlobalName &global = at(procedure->syntax->name);
    if (global.kind == GlobalName::Procedure) {
        m_procedures[global.index] = procedure.get();
    } else {
        if (!isFree(global))
            throw ScriptError(ScriptError::NameRedefined);
        global = {GlobalName::Procedure, int(m_procedures.size())};
        m_procedures.push_back(procedure.get());
    }
    m_allProcedures.push_back(std::move(procedure));
}

void ScriptProgram::addClass(std::unique_ptr<ScriptClass> declared)
{
    GlobalName &global = at(declared->name);
    if (!isFree(global))
        throw ScriptError(ScriptError::NameRedefined);
    global = {GlobalName::Class, int(m_classes.size())};
    m_classes.push_back(std::move(declared));
}

void ScriptProgram::addHostObject(int name, const Shared<Object> &object, bool membersAreGlobal)
{
    GlobalName &global = at(name);
    if (global.kind != GlobalName::Object)
        global = {};
    const int position = variable(name);
    at(name).kind = GlobalName::Object;
    m_variables[position] = Value(object);
    if (membersAreGlobal)
        m_openObjects.push_back(Place(Globals, position));
}
