#pragma once
#include "Model/Scene.h"
#include "Support/Model/GeneratedModels.h"
#include "View/QMZBrick.h"
#include "View/SceneResources.h"

class QImage;

// Bricks of the built catalogue, for tests that draw them:
//
//     RefPointer<Scene> scene = LoadScene(*LoadSampleModel("House"));
//     Brick& red = AddBrick(*scene, {1009, 21, {40, 0, 0}});
namespace PLOQ {
class Bitmap;

// With the renderer and the catalogue of the TestProgram. For resources of one's own, such as a scene manager.
void InitialiseForTest(SceneResources& resources);
// One for the process.
SceneResources& GetTestResources();

struct TestBrick {
    unsigned design = 1009; // 2 x 4
    // Of all its parts.
    unsigned material = 21; // red
    // In knobs, low bodies and knobs.
    Vector3 place = {};
};
// In no scene, and without an entry of the palette.
RefPointer<Brick> MakeBrick(const TestBrick& brick, SceneResources& resources = GetTestResources());
// It connects with what it fits, and nothing is in its way.
// `brick` is a copy, or g++ would suspect the answer of referring to it.
Brick& AddBrick(Scene& scene, TestBrick brick, SceneResources& resources = GetTestResources());

// All its parts in one colour. It is in no palette.
RefPointer<BrickPalette::Brick> MakePaletteBrick(unsigned design, unsigned material);

// Without asking the physics.
RefPointer<Scene> LoadScene(const StorageScene2& model, SceneResources& resources = GetTestResources());

QImage ToImage(const Bitmap& bitmap);
}
