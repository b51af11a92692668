#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include <unordered_set>

namespace PLOQ {
class Brick;
class BrickConnectSceneControl;
class Part;

// Which parts of the scene control's model the user has chosen, and which bricks are hidden. Neither is part of the
// history. Each change is told to the control's observers, and the boxes around selected parts follow by themselves.
class SceneSelection {
public:
    explicit SceneSelection(BrickConnectSceneControl& owner);
    ~SceneSelection();

    // In the order in which they were chosen, each once.
    const BasicArray<RefPointer<Part>>& GetParts() const { return parts; }
    bool IsEmpty() const { return parts.IsEmpty(); }
    bool Contains(const Part& part) const { return members.contains(&part); }

    void SetSelection(const BasicArray<RefPointer<Part>>& chosen);
    void ToggleSelection(Part& part);
    void ClearSelection();
    // Hidden parts too.
    void SelectAll();
    // Tells nobody when none of their parts was selected.
    void Deselect(const BasicArray<RefPointer<Brick>>& bricks);

    // Their parts leave the selection.
    void HideParts(const BasicArray<RefPointer<Brick>>& bricks);
    BasicArray<RefPointer<Brick>> GetHiddenBricks() const;
    void UnhideAll();

private:
    void Replace(const BasicArray<RefPointer<Part>>& chosen);
    void TellChange(bool wasEmpty);

    BrickConnectSceneControl& control;
    BasicArray<RefPointer<Part>> parts;
    std::unordered_set<const Part*> members;
};
}
