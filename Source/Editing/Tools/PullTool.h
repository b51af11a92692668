#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/Tools/GestureRecord.h"
#include "Foundation/Updater.h"
#include "Model/Scene.h"

namespace PLOQ {
// The base of the tools that pose hoses, strings and chains by the physics. During a pull the scene's solver makes a
// step with every update. At its end, what was pulled is connected with all that it meets, and is one step of the
// history; or it is back, connected as it was.
//
// Another tool, saving, or a selection ends the pull.
//
//     if (const std::optional<Hold> hold = PickHold(point)) {
//         BeginPull();
//         Loosen(*hold);
//         ... start a solver, and anchor hold->GetBody() in it ...
//     }
//     EndPull(Outcome::Keep);
class PullTool : public BrickConnectSceneControlTool, public UpdateObserver {
public:
    ~PullTool() override;

    bool IsPulling() const { return UpdateObserver::GetSubject() != nullptr; }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnSelectionChanged(const BasicArray<RefPointer<Part>>&) override { EndPull(whenLeft); }
    // Somebody else's edit gives the pull up.
    void OnSceneContentChanged() override;
    void Update() override;
    void OnFinalRelease() override;

protected:
    // Undo is for the history: what it takes back can be redone.
    enum class Outcome { Keep, GiveUp, Undo };
    // What becomes of a pull when the user goes on with something else: it is kept, or given up.
    explicit PullTool(Outcome newWhenLeft);

    // A place on a flexible part.
    struct Hold {
        RigidElement& GetBody() const;
        Matrix3D GetInWorld() const;
        Matrix3D GetInBody() const;
        // Those that follow: all that hang on it, up to the stiff ones.
        BasicArray<RigidElement*> CollectPulledBodies() const;
        // Whether it has any connection but those that make its part one piece.
        bool IsFastened() const;

        RefPointer<PrimitiveElement> element;
        Matrix3D inElement;
    };
    // Along the axes of the world. None on anything stiff.
    std::optional<Hold> PickHold(const Vector2& point) const;

    // Nothing while one is running.
    void BeginPull();
    // Takes the held element off whatever it is fastened to. Bodies change: no solver may run.
    void Loosen(const Hold& hold);
    void EndPull(Outcome outcome);
    // The solver is about to end.
    virtual void DropAnchors() = 0;

private:
    void PutBack(const Scene::Poses& moved) const;
    void Reconnect(Scene& scene, Scene::Poses moved);

    const Outcome whenLeft;
    GestureRecord pullRecord;
    Scene::Poses posesBefore;
    BasicArray<RefPointer<PrimitiveElement>> loosened;
    bool isLoosening = false;
};
}
