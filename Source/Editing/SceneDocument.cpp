#include "Editing/SceneDocument.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/BrickCounts.h"
#include "Editing/CameraDrag.h"
#include "Editing/DeveloperDisplays.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Editing/UndoManager.h"
#include "Instructions/BI.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
using ControlNews = BrickConnectSceneControlObserver;

SceneDocument::SceneDocument(BrickConnectSceneControl& owner) : control(owner), buildingInstructions(new BI) {}

SceneDocument::~SceneDocument() {
    // Others may hold the scene and keep it alive, while the monitor belongs to the control.
    if (scene)
        scene->SetMonitor(nullptr);
}

void SceneDocument::DropBuildingGuide() {
    // Without a guide nothing is lost for good, so the flag stays as it is and undo can still lead
    // back to an unmodified model.
    if (!buildingInstructions->HasBuildingGuide())
        return;
    buildingInstructions->Clear();
    SetModified(true);
}

void SceneDocument::LetGoOfBricks() {
    GiveUpLoad();
    control.GetSceneManager().SetCurrentTool(nullptr);
    control.GetSelection().UnhideAll();
    control.GetSelection().ClearSelection();
    control.GetCameraDrag().ForgetClickedPart();
    control.GetDeveloperDisplays().ForgetBricks();
    control.GetRenderer().RebuildRenderRecords();
    // Last, so that no record added by the steps above outlives the bricks it is about.
    control.GetUndoManager().Clear();
}

void SceneDocument::SetScene(Scene* newScene) {
    if (scene) {
        LetGoOfBricks();
        scene->SetMonitor(nullptr);
    }
    scene = newScene ? newScene : control.GetSceneManager().GetBrickConnect().NewScene();
    scene->reportNeighbourRigidChanges = scene->reportMaterialRigidChanges = scene->reportDecorationChanges = true;
    scene->reportMaterialChanges = scene->hiddenPhysicsOption = scene->reportHiddenChanges = true;
    scene->SetMonitor(&control.GetDeveloperDisplays().GetVisualDebugger());
    control.WatchScene(*scene);
    control.GetRenderer().OnSceneReplaced();
    control.GetCounts().OnModelReplaced();
    buildingInstructions->Clear();
    control.Tell(&ControlNews::OnSceneReplaced);
}

void SceneDocument::ClearScene() {
    LetGoOfBricks();
    {
        const SceneUpdate update(scene.Get());
        scene->Clear();
        control.GetCounts().OnModelReplaced();
    }
    control.GetCamera().FitCameraToScene();
    buildingInstructions->Clear();
    SetModified(false);
    control.Tell(&ControlNews::OnSceneCleared);
}

// --- Loading ---

bool SceneDocument::StartLoad(StorageScene2& model) {
    const RefPointer<StorageScene2> kept(&model);
    // ClearScene would do this too, but observers must hear the end of the old load before the
    // start of the new one.
    GiveUpLoad();
    control.Tell(&ControlNews::OnModelLoadStarted, std::ref(model));
    ClearScene();
    // Stays open while the thread fills the scene; LoadFinished or GiveUpLoad ends it.
    scene->BeginUpdate();
    standIn = control.GetSceneManager().GetBrickConnect().NewScene();
    control.GetRenderer().OnSceneReplaced();
    return StartLoaderThread(control.GetSceneManager(), *scene, model);
}

void SceneDocument::TakeSceneBack() {
    GetLoaderThread()->WaitUntilFinished();
    const RefPointer<Scene> left = std::exchange(standIn, nullptr);
    if (!GetLoaderThread()->HasSucceeded())
        scene->Clear();
    control.GetRenderer().OnSceneReplaced();
}

void SceneDocument::GiveUpLoad() {
    if (!IsLoading())
        return;
    const RefPointer<StorageScene2> model(&GetLoaderThread()->GetModel());
    // Without the request, TakeSceneBack would wait for the whole load.
    GetLoaderThread()->RequestStop();
    TakeSceneBack();
    scene->EndUpdate();
    control.Tell(&ControlNews::OnModelLoaded, std::ref(*model), false);
}

void SceneDocument::LoadFinished() {
    if (!IsLoading())
        return;
    // The calls below lead out of this class. These two references keep the control alive, and the
    // results too if one of the calls starts another load and so replaces the loader thread.
    const RefPointer<BrickConnectSceneControl> kept(&control);
    const std::shared_ptr<ModelLoaderProgressBarThread> thread = GetLoaderThread();
    TakeSceneBack();
    control.GetCounts().OnModelReplaced();
    scene->EndUpdate();

    const bool succeeded = thread->HasSucceeded();
    if (succeeded) {
        control.GetCamera().SetCameraFromModel(thread->GetModel());
        buildingInstructions->SetStorage(thread->GetBuildingGuide());
    } else {
        ClearScene();
        QMZApplication::Get().NewModel();
    }
    control.Tell(&ControlNews::OnModelLoaded, std::ref(thread->GetModel()), succeeded);
    control.GetCounts().WarnOfLoadedModel();
}

// --- Saving ---

bool SceneDocument::SaveToStorageScene(StorageScene2& model) {
    if (IsLoading())
        return false;
    control.GetSceneManager().SetCurrentTool(nullptr);
    model.Clear();
    SceneSaveMap saved;
    // Fills the map from which the guide then finds its bricks, so the bricks are saved first.
    scene->SaveToStorageScene2(model, saved);
    SaveCameraAndGuide(model, saved);
    return true;
}

bool SceneDocument::RescueToStorageScene(StorageScene2& model) const {
    if (IsLoading())
        return false;
    model.Clear();
    SceneSaveMap saved;
    scene->RescueToStorageScene2(model, saved, control.GetEdits().GetLifted());
    SaveCameraAndGuide(model, saved);
    return true;
}

void SceneDocument::SaveCameraAndGuide(StorageScene2& model, const SceneSaveMap& saved) const {
    control.GetCamera().SaveCameraToModel(model);
    buildingInstructions->GetStorage()->SaveToStorageScene2(model, saved);
}

bool SceneDocument::IsModified() const {
    return modified || !control.GetUndoManager().IsAtSavedStep();
}

void SceneDocument::SetModified(bool isModified) {
    modified = isModified;
    if (!modified)
        control.GetUndoManager().Clear();
    control.Tell(&ControlNews::OnModifiedChanged, IsModified());
}

void SceneDocument::MarkSaved() {
    // Both sources of IsModified are settled before observers get its answer.
    modified = false;
    control.GetUndoManager().MarkSaved();
    control.Tell(&ControlNews::OnModifiedChanged, IsModified());
}
}
