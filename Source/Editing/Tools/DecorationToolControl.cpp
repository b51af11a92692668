/*
 * Remembers the brick, design and surface when the pop-up is opened, and turns the chosen
 * decoration into a single edit.
 */
#include "Editing/Tools/DecorationToolControl.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneEdits.h"

namespace PLOQ {
bool DecorationToolControl::ShowForTarget(const Part& part, unsigned surface) {
    target = part.GetBrick();
    targetDesign = part.GetDesignID();
    targetSurface = surface;
    return ShowDecorations(part, surface);
}

void DecorationToolControl::OnDecorationChosen(unsigned decoration) {
    // Taking the target out lets one opening apply one choice, and a brick that has left the scene
    // since then is passed over.
    const RefPointer<Brick> brick = std::exchange(target, nullptr);
    const BrickConnectSceneControl* control = sceneManager.GetSceneControl();
    if (!control || !brick || brick->GetScene() != &control->GetScene())
        return;
    SceneEdits::Parts parts;
    BasicArray<PartDescription> descriptions;
    for (const RefPointer<Part>& part : brick->GetParts()) {
        if (part->GetDesignID() != targetDesign)
            continue;
        PartDescription description = PartDescription::Of(*part);
        // The list may be too short for the surface: with 1 entry and surface 2 it grows to 3,
        // while a longer one keeps its size.
        description.decorations.Resize(std::max(description.decorations.Size(), targetSurface + 1));
        description.decorations[targetSurface] = decoration;
        parts.PushBack(part);
        descriptions.PushBack(description);
    }
    control->GetEdits().SetPartDescriptions(parts, descriptions);
}
}
