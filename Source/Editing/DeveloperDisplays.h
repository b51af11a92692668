#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"
#include "Foundation/Vector3.h"
#include <memory>
#include <unordered_set>

namespace PLOQ {
class BrickConnectSceneControl;
class DeveloperPanels;
class Part;
class PrimitiveElement;
class RenderQueue;
class RenderVisualDebugger;
class VisualDebugger;

// What a scene control shows to developers, while the preference "DeveloperMode" is on. The keys are in the README.
// Nothing here changes the model.
class DeveloperDisplays {
public:
    explicit DeveloperDisplays(BrickConnectSceneControl& owner);
    ~DeveloperDisplays();

    static bool IsDeveloperMode();

    // Only the selected parts are drawn and picked; with nothing selected, those of the last time.
    void ToggleIsolation();
    void EndIsolation();
    bool IsShown(const Part& part) const { return !isIsolating || isolatedSet.contains(&part); }

    // Ties the measuring line to the knob or the like near this point of the control; beside all bricks it ends.
    void Measure(const Vector2& point);
    // The ends of the measuring line in the world: none, one or two.
    BasicArray<Vector3> GetMeasurePoints() const;
    DeveloperPanels& GetPanels() const { return *panels; }
    VisualDebugger& GetVisualDebugger() const;

    // From the control and its other objects.
    void OnChar(char16_t character);
    void OnMiddleButton(const Vector2& point);
    void Queue(RenderQueue& queue) const;
    void UpdateStatistics();
    void ForgetBricks();

private:
    struct MeasurePoint {
        RefPointer<PrimitiveElement> element;
        Vector3 position; // in its frame
    };

    void ShowIsolation();

    BrickConnectSceneControl& control;
    const RefPointer<RenderVisualDebugger> visualDebugger;
    const std::unique_ptr<DeveloperPanels> panels;
    bool drawPhysicsDebug = false, isIsolating = false;
    BasicArray<RefPointer<Part>> isolatedParts;
    std::unordered_set<const Part*> isolatedSet;
    BasicArray<MeasurePoint> measurePoints;
};
}
