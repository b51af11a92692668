#pragma once
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/Tools/SingleSelectionTool.h"
#include "Support/Editing/TestEditor.h"

namespace PLOQ {
// The editor with its placing tool, and with the single selection as the default tool.
//
//     class CloneToolTest : public testing::Test, public TestTools {};
//     TEST_F(CloneToolTest, AClickClones) {
//         const SceneEdits::Bricks row = PlaceRow(3);
//         Choose<CloneTool>();
//         Click(ToScreen(*row[1]));
//         EXPECT_TRUE(placing->IsCarrying());
//     }
class TestTools : public TestEditor {
public:
    TestTools();
    ~TestTools();

    // Makes a SelectionTool of that kind, and makes it the present tool.
    template <class Tool> RefPointer<Tool> Choose() {
        const RefPointer<Tool> tool(new Tool(*placing));
        Begin(*tool);
        return tool;
    }
    // As from the palette.
    void Take(unsigned design, unsigned material = Red);
    // Presses there and drags a little; the button is up again afterwards.
    void PickUpAt(const Vector3& point);
    // Moves the mouse there and lets the tool see it.
    void PointAt(const Vector3& point);
    // The box of what the placing tool carries, where it is shown.
    BoundingBox GetCarriedBox() const;

    const RefPointer<ClickStickTool> placing;
    const RefPointer<SingleSelectionTool> singleSelection;

private:
    void Begin(SelectionTool& tool);
};
}
