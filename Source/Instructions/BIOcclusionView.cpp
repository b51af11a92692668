/*
 * Casts a ray through the middle of each pixel that a box may cover, and records where it enters
 * the box. A hit is stored twice: in `samples` by primitive, to count what a brick covers, and in
 * `surfaces`, chained by pixel, to find what lies in front. Primitives must be drawn before
 * GetVisibleFraction asks for them; its flags then choose which surfaces can hide others.
 */
#include "Instructions/BIOcclusionView.h"
#include <algorithm>
#include <optional>

namespace PLOQ {
BIOcclusionView::BIOcclusionView(const Matrix3D& newView, float fieldOfViewX, float fieldOfViewY,
                                 unsigned newResolution)
    : view(newView), slopeX(Tan(fieldOfViewX / 2)), slopeY(Tan(fieldOfViewY / 2)), resolution(newResolution),
      lastSurfaces(resolution * resolution, NoSurface) {}

void BIOcclusionView::Draw(const BIBrickPrimitive& primitive, const BasicArray<Box>& boxes) {
    // Done even without boxes, so that GetVisibleFraction finds an empty entry.
    samples.resize(std::max<std::size_t>(samples.size(), primitive.GetSerial() + 1));
    for (const Box& box : boxes)
        DrawBox(box, primitive.GetSerial());
}

// Where a ray enters a box around the origin, in lengths of its direction.
static std::optional<float> FindEntry(const Vector3& origin, const Vector3& direction, const Vector3& halfSize) {
    float entry = 0, exit = MaxFloat;
    for (unsigned axis = 0; axis < 3; ++axis) {
        const float start = origin.Data()[axis], step = direction.Data()[axis], half = halfSize.Data()[axis];
        // Parallel to these two faces, the ray either misses the box or gets no limit from this
        // axis.
        if (step == 0) {
            if (Abs(start) > half)
                return std::nullopt;
            continue;
        }
        // With start 10, step -1 and half 2, low is 12 and high is 8, so the ray is between these
        // faces from 8 to 12. It hits when the ranges of all three axes overlap.
        const float low = (-half - start) / step, high = (half - start) / step;
        entry = Max(entry, Min(low, high));
        exit = Min(exit, Max(low, high));
    }
    return entry <= exit ? std::optional(entry) : std::nullopt;
}

void BIOcclusionView::DrawBox(const Box& box, unsigned serial) {
    // The eye stands at the origin and looks along -z. The ray of a pixel goes through (x slopeX, y slopeY, -1), with x
    // and y from -1 to 1 across the picture.
    const Matrix3D place = view * box.place;
    const Vector3& half = box.halfSize;
    BoundingBox outline = BoundingBox::Empty();
    for (const float x : {-half.x, half.x})
        for (const float y : {-half.y, half.y})
            for (const float z : {-half.z, half.z}) {
                const Vector3 corner = place.TransformPoint({x, y, z});
                const float depth = Max(-corner.z, Epsilon);
                outline.Expand({corner.x / (depth * slopeX), corner.y / (depth * slopeY), 0});
            }

    const auto size = static_cast<float>(resolution);
    const auto firstPixelFrom = [&](float share) {
        // Gives the first pixel whose middle isn't before the share. With 64 pixels, 0 gives
        // ceil(31.5) = 32 and 1 gives 64, so the upper bounds are exclusive.
        return static_cast<unsigned>(Min(Max(std::ceil((share + 1) / 2 * size - 0.5f), 0), size));
    };
    const auto getMiddle = [&](unsigned pixel) { return (static_cast<float>(pixel) + 0.5f) / size * 2 - 1; };
    const unsigned left = firstPixelFrom(outline.minimum.x), right = firstPixelFrom(outline.maximum.x);
    const unsigned bottom = firstPixelFrom(outline.minimum.y), top = firstPixelFrom(outline.maximum.y);

    // Eye and rays are turned into the box's own frame, where its faces lie square to the axes.
    Vector3 eye = -place.GetPosition();
    place.InverseRotateVector(eye);
    for (unsigned row = bottom; row < top; ++row) {
        for (unsigned column = left; column < right; ++column) {
            Vector3 direction(getMiddle(column) * slopeX, getMiddle(row) * slopeY, -1);
            place.InverseRotateVector(direction);
            if (const std::optional<float> depth = FindEntry(eye, direction, half)) {
                const unsigned pixel = row * resolution + column;
                samples[serial].push_back({pixel, *depth});
                surfaces.push_back({serial, *depth, lastSurfaces[pixel]});
                lastSurfaces[pixel] = static_cast<unsigned>(surfaces.size() - 1);
            }
        }
    }
}

bool BIOcclusionView::IsHidden(const Sample& sample, const std::vector<char>& hides) const {
    // The chain follows the order of drawing, not depth, so it can't stop early at a farther
    // surface. The strict comparison keeps a surface from hiding itself.
    for (unsigned i = lastSurfaces[sample.pixel]; i != NoSurface; i = surfaces[i].previous)
        if (surfaces[i].depth < sample.depth && hides[surfaces[i].serial])
            return true;
    return false;
}

float BIOcclusionView::GetVisibleFraction(const BIBrick& brick, const std::vector<char>& hides) const {
    float all = 0, visible = 0;
    for (const BIBrickPrimitive* primitive : brick.GetPrimitives()) {
        for (const Sample& sample : samples[primitive->GetSerial()]) {
            ++all;
            visible += !IsHidden(sample, hides);
        }
    }
    // If 10 of 40 samples are hidden, this is 0.75. A pixel counts once for each box that it hits.
    return visible / all;
}
}
