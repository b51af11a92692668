/*
 * Sets up a test's Lua state for controls, and builds controls from layout text as children of the
 * main background.
 */
#include "Support/ScriptedUI/ScriptedUITest.h"

namespace PLOQ {
TestUIScripts::TestUIScripts(ControlManager& controlManager, const RefPointer<Directory>& baseDirectory)
    : TestScripts(baseDirectory) {
    // The script on the next line needs the classes registered here.
    RegisterScriptClasses(GetManager(), controlManager);
    Run("background = controlManager:GetBackground()");
}

void TestUIScripts::Build(const std::string& name, const std::string& xml) {
    AddLayouts(xml);
    Run(name + " = Layout:NewFromLayout(background, '" + name + "', '" + name + "')");
}
}
