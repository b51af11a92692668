/*
 * Hands out coloured points, lines and triangles as plain arrays, each read through a count and a
 * pointer to its first item. The simple variant keeps them in three public lists. Its getters read
 * straight from these, so what is added shows at the next call.
 */
#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Color.h"
#include "Foundation/Vector3.h"
#include "Physics/IUnknown.h"

namespace PLOQ {
// Coloured shapes in world space that show developers what the physics sees.
class PhysicsSceneDebugInfo : public IUnknown {
public:
    static constexpr InterfaceId Id{"5b1f0c63-9d0e-4f6a-8a57-2f6f0b6d1c94"};

    struct Point {
        Vector3 position;
        Color color;
    };
    struct Line {
        Vector3 start, end;
        Color color;
    };
    struct Triangle {
        Vector3 corners[3], normals[3];
        Color color;
    };

    virtual int GetPointCount() const = 0;
    virtual const Point* GetPoints() const = 0;
    virtual int GetLineCount() const = 0;
    virtual const Line* GetLines() const = 0;
    virtual int GetTriangleCount() const = 0;
    virtual const Triangle* GetTriangles() const = 0;
};

// The lists behind it, for whoever fills them.
class SimplePhysicsSceneDebugInfo : public PhysicsSceneDebugInfo {
public:
    BasicArray<Point> points;
    BasicArray<Line> lines;
    BasicArray<Triangle> triangles;

    // Id is inherited from the interface, so a query can't ask for this class: whoever fills the
    // lists needs the concrete type.
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSceneDebugInfo, IUnknown>(this, id, found);
    }
    int GetPointCount() const override { return static_cast<int>(points.Size()); }
    // Points into the list itself, without a copy: take it anew, with its count, after the list
    // has changed.
    const Point* GetPoints() const override { return points.Data(); }
    int GetLineCount() const override { return static_cast<int>(lines.Size()); }
    const Line* GetLines() const override { return lines.Data(); }
    int GetTriangleCount() const override { return static_cast<int>(triangles.Size()); }
    const Triangle* GetTriangles() const override { return triangles.Data(); }
};
}
