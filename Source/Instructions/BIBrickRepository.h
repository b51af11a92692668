#pragma once
#include "Instructions/BIBrick.h"
#include <memory>
#include <unordered_map>

namespace PLOQ {
class Scene;

// Makes and owns all bricks of one model, and knows which of them may still be used. Everybody else holds plain
// pointers, which last as long as the repository. It must not outlive a change of what is in the scene.
class BIBrickRepository {
public:
    // Makes the primitives, in the order of the scene's elements.
    explicit BIBrickRepository(const Scene& scene);

    // Null for an element that is not of the scene.
    BIBrickPrimitive* GetPrimitive(const PrimitiveElement& element) const;
    const BIPrimitiveSet& GetPrimitives() const { return primitives; }

    // The substep of exactly these primitives; null for fewer than two. One that exists keeps its analyzer and its
    // weight, and is available again if it was set aside.
    BIBrickSubstep* GetSubstep(const BIPrimitiveSet& members, const BIAnalyzer* analyzer = nullptr, float weight = 1);
    // Null when nobody has asked for it yet, or it is used.
    BIBrickSubstep* FindSubstep(const BIPrimitiveSet& members) const;
    // The same, but a single primitive stands for itself.
    BIBrick* GetBrick(const BIPrimitiveSet& members, float weight = 1);

    // Not available until it is asked for again.
    void SetAside(const BIBrickSubstep& substep);
    // Never available again: who asks for its primitives gets a new substep.
    void MarkUsed(const BIBrickSubstep& substep);

    BIBrickSet CollectAvailable() const;
    BasicArray<BIBrickSubstep*> CollectAvailableSubsteps() const;
    // Those that lie within the set without being all of it.
    BIBrickSet CollectAvailableWithin(const BIPrimitiveSet& set) const;

private:
    enum class BrickState { Available, SetAside, Used };
    struct Entry {
        std::unique_ptr<BIBrick> brick;
        BrickState state = BrickState::Available;
    };

    BasicArray<Entry> entries; // by serial
    BIPrimitiveSet primitives;
    std::unordered_map<const PrimitiveElement*, BIBrickPrimitive*> primitivesByElement;
    std::unordered_multimap<std::size_t, BIBrickSubstep*> substepsByHash;
};
}
