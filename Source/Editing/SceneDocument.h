#pragma once
#include "Editing/ModelLoaderHandler.h"

namespace PLOQ {
class BI;
class BrickConnectSceneControl;
struct SceneSaveMap;

// The model that a scene control edits, as a whole: its scene and building guide, starting anew, loading and saving.
// Files are the application's business.
class SceneDocument : public ModelLoaderHandler {
public:
    explicit SceneDocument(BrickConnectSceneControl& owner);
    ~SceneDocument() override;

    // While the loader thread fills the scene, an empty one stands in for it, so that nobody looks into that one.
    Scene& GetScene() const { return IsLoading() ? *standIn : *scene; }
    BI& GetBuildingInstructions() const { return *buildingInstructions; }
    // For every edit that stands and after which the guide no longer fits. Undo doesn't bring it back, so the model
    // stays modified.
    void DropBuildingGuide();

    // Null for a new one. The old one stays as it is, but selection and history go with it.
    void SetScene(Scene* newScene);
    // A new, empty model in the same scene. It gives up a load.
    void ClearScene();

    // LoadFinished waits for the thread. A load that fails or is cancelled leaves a new model, and tells the
    // application so through NewModel.
    bool StartLoad(StorageScene2& model) override;
    void LoadFinished() override;
    // Stops a load at once, and leaves the scene empty. Observers hear that it has failed.
    void GiveUpLoad();
    bool IsLoading() const { return standIn != nullptr; }

    // Replaces all that the model holds with bricks, camera and guide. It ends the present tool first, which puts back
    // what it carries. False, with nothing written, while a model is loading.
    [[nodiscard]] bool SaveToStorageScene(StorageScene2& model);
    // The same when an edit may have broken off. Nothing can be put back then, so the tool is left alone, and what it
    // has lifted is saved where it was.
    [[nodiscard]] bool RescueToStorageScene(StorageScene2& model) const;

    // By SetModified, or by the history, unless that is where it was when the model was saved.
    bool IsModified() const;
    // False, as for a model that has just been opened, also empties the history.
    void SetModified(bool isModified);
    // Once the file is written. The way back stays.
    void MarkSaved();

private:
    void LetGoOfBricks();
    void SaveCameraAndGuide(StorageScene2& model, const SceneSaveMap& saved) const;
    // The scene is the main thread's again, its update still open.
    void TakeSceneBack();

    BrickConnectSceneControl& control;
    RefPointer<Scene> scene, standIn;
    const RefPointer<BI> buildingInstructions;
    bool modified = false;
};
}
