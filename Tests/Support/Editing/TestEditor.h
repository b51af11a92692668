#pragma once
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneDocument.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Editing/UndoManager.h"
#include "Model/BrickGroup.h"
#include "Model/PartSelection.h"
#include "Support/TestScene.h"
#include "Support/UI/ControlDriver.h"
#include "Support/View/TestBricks.h"

namespace PLOQ {
// A scene control with an empty model that fills the window and has the keyboard, with the hands and eyes of
// ControlDriver. The application's palette holds the built bags. There is no tool; it lets go of those that a test
// sets.
//
//     class HideToolTest : public testing::Test, public TestEditor {};
//     TEST_F(HideToolTest, AClickHides) {
//         const SceneEdits::Bricks row = PlaceRow(3);
//         sceneManager.SetCurrentTool(new HideTool);
//         Click(ToScreen(*row[1]));
//         EXPECT_TRUE(row[1]->IsHidden());
//     }
//
// See also SceneState.h, for comparing scenes and trying the way back, and EditorNews.h.
class TestEditor : public ControlDriver {
public:
    // Designs, a decoration of the tile's face 1, and materials.
    static constexpr unsigned Brick2x2 = 1007, Brick2x4 = 1009, Tile2x2 = 1205, ClockPrint = 530;
    static constexpr unsigned Red = 21, Yellow = 190, Blue = 195;

    TestEditor();
    ~TestEditor();

    // One step of the history, as if a tool had dropped it there. Null when it doesn't fit.
    Brick* Place(unsigned design, KnobPlace place, unsigned material = Red);
    // 2 x 2 bricks on the ground along x, a knob apart. The camera shows them all.
    SceneEdits::Bricks PlaceRow(int count);
    RefPointer<Scene> NewScene() const;

    // These return when the model is in the control; false when it couldn't be loaded.
    bool Load(StorageScene2& model);
    bool Open(const Path& file);
    // "House", "Car" or "Crane".
    void OpenSample(const String& name);
    RefPointer<StorageScene2> Save();

    Vector2 ToScreen(const Vector3& point) const { return camera.WorldToScreen(point); }
    // The middle of its box.
    Vector2 ToScreen(const Brick& brick) const;
    // The window, once every brick has its mesh.
    QImage ReadFinishedPicture();

    // One for the process.
    BrickConnectSceneManager& sceneManager;
    const RefPointer<UndoManager> history;
    const RefPointer<BrickConnectSceneControl> control;
    Scene& scene;
    SceneEdits& edits;
    GroupEdits& groups;
    SceneSelection& selection;
    SceneCamera& camera;
    SceneRenderer& renderer;
};
}
