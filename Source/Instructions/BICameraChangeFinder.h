#pragma once
#include "Foundation/Sphere.h"
#include "Foundation/Vector2.h"
#include "Instructions/BICameraGraph.h"
#include "Instructions/BIEvent.h"
#include "Instructions/BIOcclusionView.h"

namespace PLOQ {
class BIProgress;

// From the middle of a cube to one of its corners: the four upper ones first. The index goes round after 7.
Vector3 GetCornerDirection(unsigned index);

// Cuts an order of bricks into steps, and gives each a camera that shows its bricks. The cameras stand in the corner
// directions and see the whole of what is built. A step is seen from below only for a brick that none shows from above.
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

    BICameraChangeFinder(const Settings& newSettings, const BIProgress& newProgress)
        : settings(newSettings), progress(newProgress) {}
    // These three are false when it was cancelled.
    bool Begin(const BIPrimitiveSet& primitives);
    // Fills an empty list with the next four corners.
    bool DrawViews(Cameras& cameras);
    bool AddBrick(BIBrick& brick);
    BIEventList CollectEvents();

    Cameras FindShowing(const BIBrick& brick, const Cameras& among) const;
    BICameraGraph::Camera FindBest(const BIBrick& brick) const;
    void SetHiding(const BIBrick& brick, bool isHiding);
    void CloseGroup();

    const Settings settings;
    const BIProgress& progress;
    BasicArray<Pair<const BIBrickPrimitive*, BasicArray<BIOcclusionView::Box>>> shapes;
    BasicArray<Sphere> outline;
    BoundingBox whole = BoundingBox::Empty();
    // Those below are made when they are first needed.
    Cameras camerasAbove, camerasBelow;
    BasicArray<RefPointer<StorageScene2::Camera>> storedCameras;
    BasicArray<BIOcclusionView> views;
    // By serial: what still stands, and the bricks of the open group, which are seen in the same picture.
    std::vector<char> hides;
    Group open;
    BasicArray<Group> closed;
};
}
