/*
 * Adds the reading of addresses and filters to the general control wrapper.
 */
#pragma once
#include "ScriptedUI/LuaControl.h"

namespace PLOQ {
// The script class "WebBrowserControl".
class LuaWebBrowserControl : public LuaControl {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
};
}
