#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/HingeAlignTool.h"
#include "Editing/Tools/HingeTool.h"
#include "Editing/Tools/MoveTool.h"
#include "Editing/Tools/StringPullTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"
#include <random>

namespace PLOQ {
class RandomPosingTest : public testing::Test, public TestPosing {
public:
    RandomPosingTest() {
        EXPECT_TRUE(hinge->Initialise(manager, sceneManager) && align->Initialise(manager.GetRender()) &&
                    move->Initialise() && stringPull->Initialise(manager.GetRender()) &&
                    clickPull->Initialise(sceneManager));
        PassTime(0);
    }
    Vector2 ChoosePixel() {
        const auto& elements = scene.GetPrimitiveElements();
        return RoundToPixel(ToScreen(elements[random() % elements.Size()]->GetWorldSphere().center));
    }
    float ChooseWay() { return static_cast<float>(random() % 61) / 10 - 3; }

    void DoAnything() {
        BrickConnectSceneControlTool* const tools[] = {hinge.Get(), align.Get(), move.Get(), stringPull.Get(),
                                                       clickPull.Get()};
        const Key keys[] = {Key::Left, Key::Right, Key::Tab, Key::Delete};
        const Vector2 pixel = ChoosePixel();
        const Vector3 way{ChooseWay(), ChooseWay(), ChooseWay()};
        switch (random() % 12) {
        case 0: sceneManager.SetCurrentTool(tools[random() % 5]); break;
        case 1:
        case 2: PressKey(keys[random() % 4]); break;
        case 3:
        case 4: Drag(pixel, pixel + RoundToPixel({way.x * 10, way.y * 10})); break;
        case 5:
        case 6:
            if (move->IsMoving() || stringPull->IsPulling())
                DragHandle(move->IsMoving() ? move->GetHandle() : stringPull->GetHandle(0), random() % 3, way);
            break;
        case 7:
            if (random() % 4 == 0)
                random() % 3 ? history->Undo() : history->Redo();
            break;
        default: Click(pixel);
        }
        for (int i = 0; i < 3; ++i)
            PassTime(20);
    }

    std::mt19937 random;
    const RefPointer<HingeTool> hinge{new HingeTool};
    const RefPointer<HingeAlignTool> align{new HingeAlignTool};
    const RefPointer<MoveTool> move{new MoveTool(sceneManager)};
    const RefPointer<StringPullTool> stringPull{new StringPullTool};
    const RefPointer<ClickPullTool> clickPull{new ClickPullTool};
};

TEST_F(RandomPosingTest, WhateverIsDoneToTheSamplesCanBeUndone) {
    for (const char* name : {"Crane", "House"})
        for (int seed = 1; seed <= 3; ++seed) {
            SCOPED_TRACE(testing::Message() << name << ", seed " << seed);
            random.seed(seed);
            OpenSample(name);
            const SceneState before(scene);
            for (int i = 0; i < 300; ++i)
                DoAnything();
            sceneManager.SetCurrentTool(nullptr);
            EXPECT_FALSE(manager.GetModalControl());
            EXPECT_TRUE(IsSound(scene));
            EXPECT_TRUE(history->CanUndo());
            while (history->CanUndo())
                history->Undo();
            EXPECT_TRUE(before.Matches(scene));
        }
}
}
