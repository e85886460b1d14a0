#pragma once

#include "hostobject.h"

#include <initializer_list>

/// An object that must be there.
Object &required(const Value &value);

/// Reads a member of any script object by its name, as a script would: readMember(character, u"body").
/// \a name is in lower case.
Value readMember(Object &object, QStringView name, std::initializer_list<Value> arguments = {});

/// An element of a collection, through its default member. Positions from 1.
Value readItem(const Value &collection, int position);
