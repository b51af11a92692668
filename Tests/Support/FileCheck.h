/*
 * Loads the text of a saved scene into a second scene of the same BrickConnect and compares the
 * statistics of the two. SaveModelText turns a scene into the text, and LoadModelText goes the
 * other way through a StorageScene2, refusing the result when a brick was left out. Only when the
 * counts disagree does DescribeLostConnection search both scenes, element by element, for
 * something to name in the message.
 */
#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Model/BrickConnect.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Support/IsNear.h"

// Whether a scene survives its file, opened with all collisions tested as the program does it.
//
//     EXPECT_TRUE(ComesBackFromItsFile(*scene, SaveModelText(*scene), catalogue));
namespace PLOQ {
// Fails when a brick stays out.
inline testing::AssertionResult LoadModelText(const AString& text, const BrickDatabase& catalogue, Scene& scene) {
    StorageScene2 model;
    ModelLoaderAbstract loader(&catalogue);
    // An expectation doesn't stop the function: after a failure here the test is marked as failed,
    // and whatever was read still goes into the scene.
    EXPECT_TRUE(loader.Load(text, model, 0) && loader.errors.IsEmpty());
    catalogue.ResolveModelBricks(model);
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    EXPECT_TRUE(scene.LoadFromStorageScene2(model, loaded, unplaced, unbuilt, catalogue, nullptr, nullptr));
    // The address of the list tells which reason to print. Only the first brick is named, and one
    // without room goes before one that can't be built.
    for (const auto* list : {&unplaced, &unbuilt})
        if (!list->IsEmpty())
            return testing::AssertionFailure() << "a " << list->Front()->designID
                                               << (list == &unplaced ? " has no room at " : " can't be built at ")
                                               << list->Front()->parts[0]->bones[0]->transformation.GetPosition();
    return testing::AssertionSuccess();
}

inline AString SaveModelText(const Scene& scene) {
    StorageScene2 model;
    SceneSaveMap saved;
    scene.SaveToStorageScene2(model, saved);
    model.metas.PushBack({{}, "BrickSet", {}});
    AString text;
    EXPECT_TRUE(ModelSaverQBFML5().MakeText(model, text));
    return text;
}

// The first connection of `scene` that the same model in `again` doesn't have.
inline std::string DescribeLostConnection(const Scene& scene, const Scene& again) {
    // Bones are compared by address, so both scenes must be built from the same catalogue object.
    // The place may differ by 0.001, for numbers that went through text.
    const auto findAgain = [&](const PrimitiveElement& element) -> PrimitiveElement* {
        for (const RefPointer<PrimitiveElement>& other : again.GetPrimitiveElements())
            if (&other->GetBone() == &element.GetBone() &&
                other->GetWorldTransform().AlmostEqual(element.GetWorldTransform(), 0.001f))
                return other.Get();
        return nullptr;
    };
    std::ostringstream text;
    // An element without a counterpart is passed over, because then the brick itself is missing
    // and the counts tell that.
    for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
        for (const auto& [neighbour, connection] : element->GetConnections())
            if (const PrimitiveElement* same = findAgain(*element);
                same && !same->GetConnections().Contains(findAgain(*neighbour))) {
                text << "; a " << element->GetPrimitive().designID << " at " << element->GetWorldTransform()
                     << " has lost a " << neighbour->GetPrimitive().designID << " at "
                     << neighbour->GetWorldTransform();
                return text.str();
            }
    return {};
}

// With every brick and every connection.
inline testing::AssertionResult ComesBackFromItsFile(const Scene& scene, const AString& text,
                                                     const BrickDatabase& catalogue) {
    const RefPointer<Scene> again = scene.GetBrickConnect()->NewScene();
    if (testing::AssertionResult loaded = LoadModelText(text, catalogue, *again); !loaded)
        return loaded;
    // Bricks must be equal in number, but connections may grow, and bodies and assemblies may
    // merge through them. With 10 connections and 4 bodies before, 11 and 3 pass, while 9
    // connections or 5 bodies fail.
    const Scene::Statistics before = scene.GetStatistics(), after = again->GetStatistics();
    // What a joint has turned onto something else may be connected with it only now.
    if (after.instanceBricks == before.instanceBricks && after.primitiveConnections >= before.primitiveConnections &&
        after.rigidElements <= before.rigidElements && after.hingedElements <= before.hingedElements)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "bricks " << before.instanceBricks << " -> " << after.instanceBricks
                                       << ", connections " << before.primitiveConnections << " -> "
                                       << after.primitiveConnections << ", bodies " << before.rigidElements << " -> "
                                       << after.rigidElements << ", assemblies " << before.hingedElements << " -> "
                                       << after.hingedElements << DescribeLostConnection(scene, *again);
}
}
