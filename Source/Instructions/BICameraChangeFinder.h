#pragma once
#include "Foundation/Vector2.h"
#include "Instructions/BICameraGraph.h"
#include "Instructions/BIEvent.h"
#include "Instructions/BIOcclusionView.h"

namespace PLOQ {
class BIProgress;

// From the middle of a cube to one of its corners: the four upper ones first. The index goes round after 7.
Vector3 GetCornerDirection(unsigned index);

// Cuts an order of bricks into steps, and gives each a camera that shows its bricks. The cameras stand in the corner
// directions and see the whole of what is built.
class BICameraChangeFinder {
public:
    struct Settings {
        // Only its shape counts. Without an area it is taken for 4 : 3.
        Vector2 viewSize;
        // Of the picture in which it counts what is seen. Large models get a finer one.
        unsigned resolution = 128;
        unsigned maximumStepSize = 4;
        // So much of a brick must show.
        float visibilityThreshold = 0.2f;
    };

    // For bricks in the order in which they are taken away. The events are in the order of building; none after a
    // cancel.
    static BIEventList FindEvents(const BasicArray<BIBrick*>& removed, const Settings& settings,
                                  const BIProgress& progress);

private:
    using Cameras = BasicArray<BICameraGraph::Camera>;
    struct Group {
        BasicArray<BIBrick*> bricks;
        Cameras cameras; // that show all of them
    };

    explicit BICameraChangeFinder(const Settings& newSettings) : settings(newSettings) {}
    // False when it was cancelled.
    bool Begin(const BIPrimitiveSet& primitives, const BIProgress& progress);
    void AddBrick(BIBrick& brick);
    BIEventList CollectEvents();

    Cameras FindShowing(const BIBrick& brick, const Cameras& among) const;
    BICameraGraph::Camera FindBest(const BIBrick& brick) const;
    void SetHiding(const BIBrick& brick, bool isHiding);
    void CloseGroup();

    const Settings settings;
    Cameras allCameras;
    BasicArray<RefPointer<StorageScene2::Camera>> storedCameras;
    BasicArray<BIOcclusionView> views;
    // By serial: what still stands, and the bricks of the open group, which are seen in the same picture.
    std::vector<char> hides;
    Group open;
    BasicArray<Group> closed;
};
}
