#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/BoundingBox.h"
#include "Foundation/Containers.h"

namespace PLOQ {
class BIAnalyzer;
class BIBrick;
class BIBrickPrimitive;
class BIBrickRepository;
class BIBrickSubstep;
class PrimitiveElement;

// Puts what was made first in front. Sets of bricks never go by address, or a model would get another guide each time.
struct SerialOrder {
    template <class T> bool operator()(const T* a, const T* b) const { return a->GetSerial() < b->GetSerial(); }
};
template <> struct Less<BIBrick*> : SerialOrder {};
template <> struct Less<BIBrickPrimitive*> : SerialOrder {};
template <> struct Less<BIBrickSubstep*> : SerialOrder {};

using BIBrickSet = BasicSet<BIBrick*>;
using BIPrimitiveSet = BasicSet<BIBrickPrimitive*>;

// Whatever a guide puts in place in one go: a primitive, or a substep of several. BIBrickRepository makes and owns
// them. They keep the geometry that the scene had when they were made.
class BIBrick {
public:
    // How the brick holds on to one primitive outside it.
    struct Connection {
        struct Direction {
            Vector3 vector; // in the world, of length 1
            float weight = 0;
        };
        // Whether the brick can leave in about that direction. `best` grows to the greatest weight of those that match.
        bool FindWeight(const Vector3& direction, float& best) const;

        BasicArray<Direction> directions;
        float strength = 0;
    };
    using Connections = BasicMap<BIBrickPrimitive*, Connection>;

    BIBrick(const BIBrick&) = delete;
    BIBrick& operator=(const BIBrick&) = delete;
    virtual ~BIBrick() = default;

    // Counts the bricks of a repository from 0, primitives first: tables of primitives are indexed by it.
    unsigned GetSerial() const { return serial; }
    bool IsSubstep() const { return primitives.Size() > 1; }
    // Null for the other kind.
    BIBrickPrimitive* AsPrimitive() const { return IsSubstep() ? nullptr : *primitives.begin(); }
    BIBrickSubstep* AsSubstep();

    // Of a primitive: itself.
    const BIPrimitiveSet& GetPrimitives() const { return primitives; }
    unsigned GetPrimitiveCount() const { return primitives.Size(); }
    void CollectPrimitives(BIPrimitiveSet& collected) const;
    bool Contains(const BIBrick& other) const { return other.IsWithin(primitives); }
    bool IsWithin(const BIPrimitiveSet& set) const;
    // Bricks overlap when they share a primitive.
    bool Overlaps(const BIBrick& other) const { return OverlapsAny(other.primitives); }
    bool OverlapsAny(const BIPrimitiveSet& set) const;

    // The bones of the scene, primitive by primitive.
    const BasicArray<PrimitiveElement*>& GetElements() const { return elements; }
    bool ContainsDesign(unsigned designID) const;
    // Whether the catalogue has one of its parts in that group, or the brick that such a part belongs to.
    bool HasMainGroup(unsigned mainGroup) const;
    // Here only the parts count.
    bool HasMainGroupIn(const BasicSet<unsigned>& mainGroups) const;

    const Connections& GetConnections() const { return connections; }
    void SetConnections(Connections newConnections);
    // Those that it has connections with, in their order.
    const BasicArray<BIBrickPrimitive*>& GetNeighbours() const { return neighbours; }

    // In the world.
    const BoundingBox& GetBoundingBox() const { return box; }
    // The squared diagonals of all bones, added up.
    float GetSize() const { return size; }
    // The middle of the bones, each weighted by its size.
    const Vector3& GetCentroid() const { return centroid; }
    enum class Point { BoxMinimum, BoxMaximum, BoxCenter, Centroid };
    Vector3 GetPoint(Point point) const;

    // Who proposed it as a substep; null for nobody.
    const BIAnalyzer* GetAnalyzer() const { return analyzer; }
    float GetWeight() const { return weight; }

    // From its place to where it comes from; zero until somebody has found out. See BGScene::GetDirection.
    static constexpr float WayLength = 10;
    const Vector3& GetDirection() const { return direction; }
    void SetDirection(const Vector3& newDirection);

    // Other bricks pass through a primitive that has this off, as it may be while it is still on its way.
    bool IsCollisionEnabled() const { return isCollisionEnabled; }
    void SetCollisionEnabled(bool enabled) { isCollisionEnabled = enabled; }

protected:
    BIBrick(unsigned newSerial, BasicArray<PrimitiveElement*> newElements);

    BIPrimitiveSet primitives;
    const BIAnalyzer* analyzer = nullptr;
    float weight = 1;

private:
    const unsigned serial;
    BoundingBox box = BoundingBox::Empty();
    float size = 0;
    Vector3 centroid, direction;
    bool isCollisionEnabled = true;
    const BasicArray<PrimitiveElement*> elements;
    Connections connections;
    BasicArray<BIBrickPrimitive*> neighbours;
};

// The smallest thing that is put in place: as a rule one brick of the scene, with all its parts.
class BIBrickPrimitive : public BIBrick {
public:
    BIBrickPrimitive(unsigned newSerial, BasicArray<PrimitiveElement*> newElements);

    // Itself and all that hangs together with it, by way of the allowed ones only.
    BIPrimitiveSet CollectComponent(const BIPrimitiveSet& allowed);
};

// Primitives that are put together by themselves, and then added as one.
class BIBrickSubstep : public BIBrick {
public:
    // At least two members.
    BIBrickSubstep(unsigned newSerial, const BIPrimitiveSet& members, const BIAnalyzer* proposer, float newWeight);

    // What is left of it, which weighs the less the larger it is. Null when that is all of it, fewer than two
    // primitives, or several pieces.
    BIBrickSubstep* CreateReduced(const BIPrimitiveSet& removed, BIBrickRepository& repository) const;

    bool IsFigure() const { return isFigure; }
    void MarkAsFigure() { isFigure = true; }

private:
    bool isFigure = false;
};

inline BIBrickSubstep* BIBrick::AsSubstep() {
    return IsSubstep() ? static_cast<BIBrickSubstep*>(this) : nullptr;
}

// Within a few degrees. Both have length 1.
bool IsSameDirection(const Vector3& a, const Vector3& b);

// Whether they hang together without the help of others. An empty set does.
bool IsConnected(const BIPrimitiveSet& primitives);
// What hangs together, in the order of the first members.
BasicArray<BIPrimitiveSet> SplitIntoComponents(BIPrimitiveSet primitives);
BIPrimitiveSet Without(const BIPrimitiveSet& primitives, const BIPrimitiveSet& removed);
BIBrickSet WithoutOverlapping(BIBrickSet bricks, const BIPrimitiveSet& primitives);
BIPrimitiveSet CollectBrickSetPrimitives(const BIBrickSet& bricks);
}
