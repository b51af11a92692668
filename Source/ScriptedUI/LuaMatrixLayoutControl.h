#pragma once
#include "ScriptedUI/LuaControl.h"

namespace PLOQ {
// The script class "MatrixControl", for a control of the class MatrixLayoutControl.
class LuaMatrixLayoutControl : public LuaControl {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
};
}
