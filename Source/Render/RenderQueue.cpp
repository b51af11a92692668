/*
 * Collects meshes with their placements in six buckets and draws them so that blended surfaces
 * find what lies behind them. A bucket leaves its entries where they were added and sorts only
 * small keys, which carry layer, depth, material and the entry's index. The Add methods choose the
 * bucket, and Draw walks through the keys. Drawing removes nothing, so a queue can be drawn
 * repeatedly until Clear empties it.
 */
#include "Render/RenderQueue.h"
#include "Render/Render.h"
#include <algorithm>
#include <bit>
#include <cmath>

namespace PLOQ {
// Layer and depth as one number that grows with both.
static std::uint64_t MakeKey(int layer, float depth) {
    constexpr std::uint32_t sign = 0x80000000u;
    // Adding 0 makes one zero of two.
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(depth + 0.0f);
    // As integers, negative floats grow the wrong way, so all their bits are flipped, while the
    // others only get the top bit. -2, -1, 0 and 1 become 0x3FFFFFFF, 0x407FFFFF, 0x80000000 and
    // 0xBF800000.
    const std::uint32_t ordered = bits & sign ? ~bits : bits | sign;
    // Flipping the sign bit puts negative layers below 0: layer -1 gives 0x7FFFFFFF, layer 0 gives
    // 0x80000000.
    return std::uint64_t(static_cast<std::uint32_t>(layer) ^ sign) << 32 | ordered;
}

void RenderQueue::Bucket::Reserve(unsigned count) {
    entries.Reserve(count);
    keys.Reserve(count);
}

void RenderQueue::Bucket::Add(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity) {
    // A placement without depth must not upset the order of the others.
    const float ordered = std::isnan(depth) ? 0 : depth;
    const std::uint64_t key = MakeKey(layer, ordered);
    const Material* material = mesh->GetMaterial();
    // A print comes after the surface that it lies on.
    const std::uint64_t number = (material ? material->GetNumber() : 0) | (mesh->IsDecal() ? 0x80000000u : 0);
    // The complement reverses layers as well as depths. entries.Size() is the new entry's index
    // only because the entry is added afterwards: material 5 with three entries present gives
    // 0x0000000500000003.
    keys.PushBack({isReversed ? ~key : key, number << 32 | entries.Size()});
    entries.PushBack({mesh, transform, depth, opacity});
}

void RenderQueue::Bucket::MoveTo(Bucket& other) {
    // Indices sit in the low half of the keys and move up by what the other bucket already holds:
    // entry 2 becomes 12 behind ten others. The keys are only appended, so that bucket needs
    // sorting again.
    const unsigned firstEntry = other.entries.Size();
    for (const SortKey& key : keys)
        other.keys.PushBack({key.layerAndDepth, key.materialAndEntry + firstEntry});
    other.entries.Append(std::make_move_iterator(entries.begin()), std::make_move_iterator(entries.end()));
    Clear();
}

void RenderQueue::Bucket::Clear() {
    entries.Clear();
    keys.Clear();
}

void RenderQueue::Bucket::Sort() {
    // The entry's index breaks the last tie, so meshes that are otherwise equal keep the order of
    // adding although std::sort isn't stable.
    std::sort(keys.begin(), keys.end(), [](const SortKey& a, const SortKey& b) {
        return a.layerAndDepth != b.layerAndDepth ? a.layerAndDepth < b.layerAndDepth
                                                  : a.materialAndEntry < b.materialAndEntry;
    });
}

void RenderQueue::Bucket::Draw(Render& render, bool withMaterial) const {
    for (const SortKey& key : keys) {
        const Entry& entry = entries[key.GetEntry()];
        Mesh& mesh = *entry.mesh;
        render.SetWorldMatrix(entry.transform);
        render.SetOpacity(entry.opacity);
        mesh.BindExtras(render);
        mesh.Apply(render, entry.depth, withMaterial);
        render.DrawVertexBuffer();
        mesh.UnbindExtras(render);
    }
}

RenderQueue::RenderQueue(Render& renderer, unsigned reserve) : render(renderer) {
    opaque.Reserve(reserve);
    transparent.Reserve(reserve);
}

void RenderQueue::Add(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity) {
    // The opacity plays no part here. Whatever lies on a see-through surface goes to the
    // transparent bucket, even if it is opaque itself, because that surface is drawn after the
    // opaque ones.
    Bucket& bucket = mesh->IsDecal() && !mesh->liesOnSeeThrough    ? decals
                     : mesh->IsOpaque() && !mesh->liesOnSeeThrough ? opaque
                                                                   : transparent;
    bucket.Add(mesh, transform, depth, layer, opacity);
}

void RenderQueue::AddFaded(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity, bool forced) {
    Bucket& bucket = forced || mesh->liesOnSeeThrough ? fadedTransparent
                     : mesh->IsDecal()                ? fadedDecals
                     : mesh->IsOpaque()               ? fadedOpaque
                                                      : fadedTransparent;
    bucket.Add(mesh, transform, depth, layer, opacity);
}

void RenderQueue::AddTransparent(Mesh* mesh, const Matrix3D& transform, float depth, int layer, float opacity) {
    transparent.Add(mesh, transform, depth, layer, opacity);
}

void RenderQueue::MoveSeeThroughTo(RenderQueue& other) {
    transparent.MoveTo(other.transparent);
    fadedOpaque.MoveTo(other.fadedOpaque);
    fadedDecals.MoveTo(other.fadedDecals);
    fadedTransparent.MoveTo(other.fadedTransparent);
}

void RenderQueue::Clear() {
    for (Bucket* bucket : {&opaque, &decals, &transparent, &fadedOpaque, &fadedDecals, &fadedTransparent})
        bucket->Clear();
}

// See-through surfaces: whatever lies behind them is there already.
void RenderQueue::DrawBlended(Bucket& bucket, bool withMaterial) {
    if (bucket.IsEmpty())
        return;
    render.EnableBlending(true);
    render.SetBlendFunc(BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
    // Otherwise a see-through surface would hide others behind it that are drawn later.
    render.SetDepthWrite(false);
    render.SetMaterial(nullptr);
    bucket.Draw(render, withMaterial);
    render.SetDepthWrite(true);
    render.EnableBlending(false);
}

// First only the depths, so that the second time nothing but the nearest surface of each mesh is blended.
void RenderQueue::DrawFaded(Bucket& bucket, bool withMaterial) {
    if (bucket.IsEmpty())
        return;
    // The second pass meets its own depths again, so the depth test in force must let equal ones
    // through. Both passes cover the whole bucket: where two of its meshes overlap, only the
    // nearer is seen.
    render.SetColorWrite(false);
    render.SetAlphaWrite(false);
    bucket.Draw(render, withMaterial);
    render.SetAlphaWrite(true);
    render.SetColorWrite(true);
    render.EnableBlending(true);
    render.SetBlendFunc(BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
    render.SetMaterial(nullptr);
    bucket.Draw(render, withMaterial);
    render.SetOpacity(1);
    render.SetMaterial(nullptr);
    render.EnableBlending(false);
}

void RenderQueue::Sort() {
    for (Bucket* bucket : {&opaque, &decals, &transparent, &fadedOpaque, &fadedDecals, &fadedTransparent})
        bucket->Sort();
}

void RenderQueue::Draw(Order order, Materials materials) {
    // Otherwise the keys are used as they stand, in the order of adding or of the last Sort.
    if (order == Order::Sorted)
        Sort();
    const bool withMaterial = materials == Materials::Own;
    opaque.Draw(render, withMaterial);
    DrawBlended(decals, withMaterial);
    DrawFaded(fadedOpaque, withMaterial);
    DrawBlended(fadedDecals, withMaterial);
    DrawBlended(transparent, withMaterial);
    DrawFaded(fadedTransparent, withMaterial);
    render.SetMaterial(nullptr);
}
}
