/*
 * Builds bricks, palette entries and scenes from the built catalogue. MakeBrick puts a brick
 * together from the parts that the catalogue lists, AddBrick inserts such a brick into a scene,
 * and LoadScene fills a new scene from a stored model. They share one set of resources, made at
 * first use, unless the caller passes another. A design that the catalogue lacks, or a brick lost
 * in loading, ends in an exception.
 */
#include "Support/View/TestBricks.h"
#include "Foundation/TimeSampler.h"
#include "Model/PrimitiveElement.h"
#include "Model/SceneMaps.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Support/Program/TestProgram.h"
#include "View/SceneImage.h"
#include <QImage>
#include <stdexcept>

namespace PLOQ {
void InitialiseForTest(SceneResources& resources) {
    TestProgram& program = TestProgram::Get();
    // A switch for the whole process, which stays off afterwards.
    TimeSampler::SamplingEnabled = false;
    if (!resources.Initialise(program.GetRender(), program.GetDatabase(), *CreateKitBrickPhysics()))
        throw std::runtime_error("The resources of scenes can't be made");
}

SceneResources& GetTestResources() {
    static SceneResources& resources = []() -> SceneResources& {
        SceneResources* made = new SceneResources;
        // This reference is never given back, so the resources last until the process ends,
        // whatever pointers tests make to them and drop.
        made->AddRef();
        InitialiseForTest(*made);
        return *made;
    }();
    return resources;
}

RefPointer<Brick> MakeBrick(const TestBrick& wanted, SceneResources& resources) {
    const auto* parts = resources.GetDatabase().GetPartsOf(wanted.design);
    if (!parts)
        throw std::runtime_error("The catalogue has no design " + std::to_string(wanted.design));
    Matrix3D place;
    // A place of {40, 3, 0} becomes (32, 0.96, 0): 40 knobs of 0.8 and three low bodies of 0.32.
    place.SetTranslation({0.8f * wanted.place.x, 0.32f * wanted.place.y, 0.8f * wanted.place.z});
    BrickConnect& brickConnect = resources.GetBrickConnect();
    const RefPointer<Brick> brick = brickConnect.CreateBrick(wanted.design);
    for (const KnownDesigns::Part& listed : *parts) {
        const Primitive* design = resources.GetDatabase().GetPrimitive(listed.designID);
        const RefPointer<Part> part = brickConnect.CreatePart(design);
        part->SetBrick(brick.Get());
        // A part has one element for each bone, at the bone's listed transform combined with the
        // place of the brick.
        for (unsigned bone = 0; bone < listed.boneTransforms.Size(); ++bone)
            brickConnect.CreatePrimitiveElement(design, bone, place * listed.boneTransforms[bone])->SetPart(part.Get());
        part->SetMaterials({wanted.material});
    }
    return brick;
}

Brick& AddBrick(Scene& scene, TestBrick wanted, SceneResources& resources) {
    const RefPointer<Brick> brick = MakeBrick(wanted, resources);
    scene.InsertBricks({brick});
    // The local pointer ends here, so the answer is valid as long as the scene holds the brick.
    return *brick;
}

RefPointer<BrickPalette::Brick> MakePaletteBrick(unsigned design, unsigned material) {
    const BrickDatabase& database = TestProgram::Get().GetDatabase();
    const RefPointer<BrickPalette::Brick> entry(new BrickPalette::Brick);
    if (!entry->SetDesignById(design, database))
        throw std::runtime_error("The catalogue has no design " + std::to_string(design));
    entry->AddParts(database, material);
    entry->BuildSortKey(database, false);
    return entry;
}

RefPointer<Scene> LoadScene(const StorageScene2& model, SceneResources& resources) {
    const RefPointer<Scene> scene = resources.GetBrickConnect().NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    // Off during loading alone, so that the stored places are taken as they are; later changes to
    // the scene are checked again.
    scene->physicsChecks = false;
    scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, resources.GetDatabase(), nullptr, nullptr);
    scene->physicsChecks = true;
    // The two lists of failures aren't looked at: a model of ten bricks of which nine were loaded
    // throws here.
    if (loaded.bricks.Size() != model.bricks.Size())
        throw std::runtime_error("A brick of the model is missing");
    return scene;
}

QImage ToImage(const Bitmap& bitmap) {
    const TextureSettings& image = bitmap.GetSettings();
    // This image merely refers to the pixels of the bitmap, so it is copied before it is handed
    // out.
    return QImage(bitmap.GetPixels(), static_cast<int>(image.width), static_cast<int>(image.height), image.pitch,
                  bitmap.HasAlpha() ? QImage::Format_ARGB32 : QImage::Format_BGR888)
        .copy();
}
}
