#pragma once
#include "Render/GeometryPatch.h"
#include "View/PartAppearances.h"
#include <functional>

namespace PLOQ {
// What can be seen of one face of a stiff part, in one material. Of a very large face it is only a stretch, so that a
// brick on a ground plate doesn't renew thousands of knobs.
struct VisibleSlice {
    Material* material = nullptr;
    PartRole role = PartRole::Plain;
    bool liesOnSeeThrough = false;
    // At least one, in the design's own frame.
    BasicArray<GeometryPatch> patches;

    // What is see-through is drawn from the farthest to the nearest, each part by itself.
    bool StandsAlone() const;
    unsigned CountTriangles() const;
    friend bool operator==(const VisibleSlice& a, const VisibleSlice& b);
};

// Without the knobs and tubes that other parts cover. None for a part that is absent.
BasicArray<VisibleSlice> FindVisibleSlices(Part& part, const PartAppearances& appearances, SceneResources& resources);
// Those whose knobs it holds, some more than once. What is seen of them goes by all that is under the part.
void ForEachPartBeneath(const Part& part, const std::function<void(Part&)>& visit);
}
