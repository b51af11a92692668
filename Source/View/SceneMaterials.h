#pragma once
#include "Render/Material.h"

// For the lines that stand in a scene beside its bricks.
namespace PLOQ {
// Out of the light, in the colours of the vertices; black where they have none.
class OutlineMaterial : public Material {
public:
    bool IsOpaque() const override { return true; }
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Lines two pixels wide; of triangles only the edges.
class SilhouetteMaterial : public OutlineMaterial {
public:
    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Lines two pixels wide.
class CoordinateSystemMaterial : public OutlineMaterial {
public:
    void Begin(Render& render) override;
    void End(Render& render) override;
};
}
