#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include "Render/Mesh.h"
#include <cstdint>

namespace PLOQ {
// The meshes of one pass over a picture, drawn in the order in which they cover each other right:
//
//     RenderQueue* queue = render.GetRenderQueue(0);
//     queue->Add(mesh, place, distance, 0, 1);
//     queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
//     queue->Clear();
//
// `layer` comes before the depth. Opaque meshes are drawn from the lowest layer and the nearest mesh on, see-through
// ones and decals the other way round; meshes of one material stand together where both are equal.
class RenderQueue : public virtual Object {
public:
    enum class Order { AsAdded, Sorted };
    // Default leaves out the meshes' own materials: see Render::SetDefaultMaterial.
    enum class Materials { Own, Default };

    // Room for `reserve` opaque and as many see-through meshes from the start.
    RenderQueue(Render& renderer, unsigned reserve);

    void Add(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity);
    // For a mesh that fades in or out: only its nearest surface is seen, however it is made. `forced` also draws opaque
    // meshes behind the see-through ones.
    void AddFaded(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity, bool forced);
    // As see-through, whatever the material says.
    void AddTransparent(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity);
    // Whatever is see-through or fades leaves this queue, and is drawn with that one.
    void MoveSeeThroughTo(RenderQueue& other);
    // Lets go of all meshes.
    void Clear();
    // The meshes stay, for drawing them once more.
    void Draw(Order order, Materials materials);
    // What Draw does first. Meshes that are added later stand behind.
    void Sort();

private:
    struct Entry {
        RefPointer<Mesh> mesh;
        Matrix3D transform;
        float depth;
        float opacity;
    };
    // What sorting moves in place of the entry. Whole numbers, from the most important on.
    struct SortKey {
        std::uint64_t layerAndDepth;
        std::uint64_t materialAndEntry;

        unsigned GetEntry() const { return static_cast<unsigned>(materialAndEntry); }
    };
    class Bucket {
    public:
        explicit Bucket(bool drawnFromFarthest) : isReversed(drawnFromFarthest) {}
        void Reserve(unsigned count);
        void Add(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity);
        void MoveTo(Bucket& other);
        void Clear();
        bool IsEmpty() const { return entries.IsEmpty(); }
        void Sort();
        void Draw(Render& render, bool withMaterial) const;

    private:
        const bool isReversed;
        BasicArray<Entry> entries;
        BasicArray<SortKey> keys;
    };

    void DrawBlended(Bucket& bucket, bool withMaterial);
    void DrawFaded(Bucket& bucket, bool withMaterial);

    // The renderer keeps its queues; whoever has one of his own keeps the renderer.
    Render& render;
    Bucket opaque{false}, decals{true}, transparent{true};
    Bucket fadedOpaque{false}, fadedDecals{true}, fadedTransparent{false};
};
}
