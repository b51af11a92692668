#pragma once
#include "View/SceneResources.h"

namespace PLOQ {
class BrickConnectSceneControl;
class BrickConnectSceneControlTool;
class BrickConnectSceneManager;

// Any of the pointers may be null.
class BrickConnectSceneManagerObserver : public Observer<BrickConnectSceneManager, BrickConnectSceneManagerObserver> {
public:
    virtual void OnSceneChanged(BrickConnectSceneControl* /*previous*/, BrickConnectSceneControl* /*current*/) {}
    virtual void OnToolChanged(BrickConnectSceneControlTool* /*previous*/, BrickConnectSceneControlTool* /*current*/) {}
};

// What stands behind the 3D editor: all that bricks are made of, and the tool that works on the scene control.
//
//     RefPointer<BrickConnectSceneManager> manager(new BrickConnectSceneManager);
//     if (manager->Initialise(render, database, physics)) {
//         ... make the scene control ...
//         manager->SetSceneControl(control);
//         manager->SetDefaultTool(selectionTool);
//     }
//
// A scene control keeps its manager alive, and the manager its tools.
class BrickConnectSceneManager : public SceneResources, public Notifier<BrickConnectSceneManagerObserver> {
public:
    BrickConnectSceneManager();
    ~BrickConnectSceneManager() override;

    BrickConnectSceneControl* GetSceneControl() const { return sceneControl; }
    // The present tool moves over. Null for none.
    void SetSceneControl(BrickConnectSceneControl* control);

    BrickConnectSceneControlTool* GetCurrentTool() const { return currentTool.Get(); }
    // Null stands for the default tool, which then begins afresh even when it was the present one. A tool may choose
    // another while it is attached or detached; observers then hear only of the one that stays.
    void SetCurrentTool(BrickConnectSceneControlTool* tool);
    BrickConnectSceneControlTool* GetDefaultTool() const { return defaultTool.Get(); }
    // It becomes the present one when there is none. When it leaves as it is attached, there is none.
    void SetDefaultTool(BrickConnectSceneControlTool* tool);

private:
    BrickConnectSceneControl* sceneControl = nullptr; // takes leave when it goes
    RefPointer<BrickConnectSceneControlTool> currentTool, defaultTool;
    // What the observers take for the present one.
    RefPointer<BrickConnectSceneControlTool> toldTool;
    int changesUnderWay = 0;
};
}
