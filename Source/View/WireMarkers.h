#pragma once
#include "Model/Element.h"
#include "Render/SingleMesh.h"
#include "View/RandomColors.h"
#include <optional>

namespace PLOQ {
class PartAppearances;
class RenderQueue;

// Both plugs of a wire get a small flag of one colour, which tells it from the other wires. A wire keeps its colour for
// as long as it is in any scene, so also while the user carries it.
class WireMarkers {
public:
    WireMarkers(Render& renderer, const PartAppearances& shownParts);
    ~WireMarkers();

    // Nothing for a brick that is no wire, or has its marker.
    void Add(Brick& brick);
    // Frees the colours of those that are in no scene any more.
    void DropRemoved();
    void Clear();
    // None for a brick without a marker.
    std::optional<Color> GetColor(const Brick& brick) const;

    void Queue(RenderQueue& queue) const;

private:
    struct WireData {
        RefPointer<Brick> brick;
        Color color;
        RefPointer<SingleMesh> mesh;
    };

    Color FindFreeColor();

    Render& render;
    const PartAppearances& appearances;
    BasicMap<const Brick*, WireData> wires;
    RandomColors furtherColors;
};
}
