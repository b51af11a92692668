#pragma once
#include "ScriptedUI/LuaControl.h"

namespace PLOQ {
// The script class "ArrayControl", for a control of the class ArrayLayoutControl.
class LuaArrayLayoutControl : public LuaControl {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
};
}
