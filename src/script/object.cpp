#include "hostobject.h"

void Object::end() noexcept
{
    delete this;
}
