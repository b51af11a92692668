#pragma once
#include "Foundation/Matrix3D.h"
#include "Instructions/BIBrick.h"
#include <vector>

namespace PLOQ {
// A small picture of a model that keeps all surfaces in each pixel, also the hidden ones. It is drawn once, and then
// tells how much of a brick shows behind any choice of the others.
//
// The graphics card would count the same, but each kind of card a little differently, and only for the main thread. So
// a guide doesn't depend on the card, and generating never waits for anybody.
class BIOcclusionView {
public:
    struct Box {
        Matrix3D place; // of its middle, in the world
        Vector3 halfSize;
    };

    // The angles reach from one edge of the picture to the other. All boxes must lie in front of the eye.
    BIOcclusionView(const Matrix3D& newView, float fieldOfViewX, float fieldOfViewY, unsigned newResolution);

    void Draw(const BIBrickPrimitive& primitive, const BasicArray<Box>& boxes);

    // From 0 to 1; not a number for a brick that covers no pixel. `hides` has a flag for each primitive, by serial.
    float GetVisibleFraction(const BIBrick& brick, const std::vector<char>& hides) const;

private:
    struct Sample {
        unsigned pixel;
        float depth;
    };
    struct Surface {
        unsigned serial;
        float depth;
        unsigned previous; // in the same pixel
    };
    static constexpr unsigned NoSurface = ~0u;
    void DrawBox(const Box& box, unsigned serial);
    bool IsHidden(const Sample& sample, const std::vector<char>& hides) const;

    Matrix3D view;
    float slopeX, slopeY; // of the rays through the edges
    unsigned resolution;
    std::vector<std::vector<Sample>> samples; // by serial
    std::vector<Surface> surfaces;
    std::vector<unsigned> lastSurfaces; // by pixel
};
}
