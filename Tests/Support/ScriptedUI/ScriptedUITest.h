#pragma once
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/BindableLuaObject.h"
#include "Support/Scripting/TestScripts.h"
#include "Support/UI/ControlTest.h"

namespace PLOQ {
// TestScripts with all script classes, for a control manager that outlives them. The global `background` is the table
// of the main root.
class TestUIScripts : public TestScripts {
public:
    // With the assets folder as `baseDirectory`, the program's own layouts can be loaded.
    explicit TestUIScripts(ControlManager& controlManager, const RefPointer<Directory>& baseDirectory = nullptr);

    // Makes the global `name`, a child of the background, of the layout of that name, which `xml` holds among others.
    void Build(const std::string& name, const std::string& xml);
    // The object of the table at a path from the globals; null when there is no T.
    template <class T = Control> RefPointer<T> Find(const String& path) const { return ObjectOf<T>(Get(path)); }
};

// For tests of what scripts and layouts do with controls.
//
//     scripts.Build("ok", R"(<ok class="ButtonControl"
//     size="40,20"><OnMouseClicked>Note(button)</OnMouseClicked></ok>)"); Click(*scripts.Find("ok"));
//     EXPECT_EQ(scripts.TakeNotes(), "0");
class ScriptedUITest : public ControlTest {
public:
    TestUIScripts scripts{manager};
};
}
