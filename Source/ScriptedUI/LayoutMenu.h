#pragma once
#include "Platform/Menu.h"

namespace PLOQ {
class LayoutElement;
class LayoutStore;
class LuaObject;

// The menu that the element's children MenuItem, Access and Items describe. Paths of commands count from `environment`,
// a table, which the scripts of Access elements get as their argument.
RefPointer<Menu> BuildMenuFromLayout(const LayoutElement& element, const LayoutStore& store,
                                     const LuaObject& environment);
}
