/*
 * Gives each wire brick a colour and a mesh in that colour, and queues the mesh at the wire's
 * plugs. The map `wires` is also the record of the colours in use: what DropRemoved or Clear takes
 * out of it frees its colour for the next Add.
 */
#include "View/WireMarkers.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/SpecialDesigns.h"
#include "Render/ColoredMaterial.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include "View/PartAppearances.h"

namespace PLOQ {
WireMarkers::WireMarkers(Render& renderer, const PartAppearances& shownParts)
    : render(renderer), appearances(shownParts) {}
WireMarkers::~WireMarkers() = default;

// The first colour of the list that no marker has, so a freed green is taken again before a later
// one. Once all 14 are in use, `furtherColors` supplies more, without a comparison with those in
// use.
Color WireMarkers::FindFreeColor() {
    for (const Color& color : {Color::Green(), Color::Red(), Color::Yellow(), Color::Blue(), Color::Black(),
                               Color::White(), Color::Cyan(), Color::DarkGray(), Color::Gray(), Color::LightGray(),
                               Color::Magenta(), Color::Orange(), Color::Purple(), Color::Brown()})
        if (std::ranges::none_of(wires, [&](const auto& wire) { return wire.second.color == color; }))
            return color;
    return furtherColors.Next();
}

void WireMarkers::Add(Brick& brick) {
    if (!IsWireDesign(brick.GetDesignID()) || wires.Contains(&brick))
        return;
    const Color color = FindFreeColor();
    const RefPointer<Material> material(new FilledMaterial({color, Color::Black(), Color::Black(), Color::Black(), 0}));
    wires[&brick] = {&brick, color, CreateTriangleMesh(render, color, material.Get())};
}

void WireMarkers::DropRemoved() {
    // The map's entry holds a reference to the brick, so the key is still valid after the brick
    // has left its scene.
    for (auto wire = wires.begin(); wire != wires.end();)
        wire = wire->first->GetScene() ? std::next(wire) : wires.erase(wire);
}

void WireMarkers::Clear() {
    wires.Clear();
}

std::optional<Color> WireMarkers::GetColor(const Brick& brick) const {
    const auto found = wires.find(&brick);
    return found == wires.end() ? std::nullopt : std::optional(found->second.color);
}

void WireMarkers::Queue(RenderQueue& queue) const {
    // Parts without a place for a marker, and absent ones, get none.
    for (const auto& [brick, wire] : wires)
        for (const RefPointer<Part>& part : brick->GetParts())
            if (Matrix3D placement; wire.mesh && GetWireMarkerPlacement(part->GetDesignID(), placement) &&
                                    appearances.GetRole(*part) != PartRole::Absent)
                for (const RefPointer<PrimitiveElement>& element : part->GetElements())
                    queue.Add(wire.mesh.Get(), element->GetWorldTransform() * placement, 0, 0, 1);
}
}
