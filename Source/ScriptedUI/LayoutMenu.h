#pragma once
#include "Platform/Menu.h"

namespace PLOQ {
class LayoutElement;
class LuaObject;

// The menu that the element's children MenuItem and Access describe. Paths of commands count from `environment`, a
// table, which the scripts of Access elements get as their argument.
RefPointer<Menu> BuildMenuFromLayout(const LayoutElement& element, const LuaObject& environment);
}
