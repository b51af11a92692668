#pragma once
#include "Scripting/BindableLuaObject.h"
#include <cstdint>

namespace PLOQ {
class LayoutContext;
class LayoutElement;
class LayoutStore;

// A bound object that layouts can configure.
class LuaLayout : public BindableLuaObject {
public:
    // Reads one element: first each that is inherited, then the object's own. This one runs the element's OnLoad, so
    // every override calls it.
    //
    // Scripts run in between and may unbind the object, which stays alive until the element is done.
    virtual void Layout(const LayoutElement& element, LayoutContext& context);

private:
    friend class LayoutContext;

    std::uint64_t firstPass = 0; // the number of the pass that has laid it out first
};

// The script class "Layout", base of all classes whose objects are a LuaLayout. The store outlives the state.
void RegisterLayoutClass(LuaState& state, const LayoutStore& store);
}
