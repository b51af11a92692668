/*
 * Draws a ground grid that grows with the scene and gets coarser as the camera moves away. Update
 * works out the layout in whole cells and the height, and notes whether the meshes are out of
 * date. QueueRender, called after it, finds out which side the camera is on, rebuilds the meshes
 * if needed and queues them. Initialise supplies the materials of the textured plane; the lines do
 * without it.
 */
#include "View/Grid.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include "Render/TexturedMaterial.h"
#include "Storage/StandardDirectories.h"
#include "View/SceneMaterials.h"
#include <cmath>

namespace PLOQ {
static constexpr float Cell = 1.6f;

namespace {
// A little behind its place, so that it fights neither with the lines nor with the bricks that stand on it.
class GridPlaneMaterial : public TexturedMaterial {
public:
    GridPlaneMaterial(Texture* picture, float newOpacity) : TexturedMaterial({}, picture), opacity(newOpacity) {}

    void Begin(Render& render) override {
        render.SetPolygonOffset(1, 2);
        render.EnablePolygonOffset(true);
        TexturedMaterial::Begin(render);
        // The picture as it is, from wherever the light comes.
        render.EnableLighting(false);
        // Set after the base class has begun, so that these settings have the last word.
        render.SetColor(Color(1, 1, 1, opacity));
    }
    void End(Render& render) override {
        // The offset is render state and would otherwise carry over to what is drawn next.
        render.EnablePolygonOffset(false);
        TexturedMaterial::End(render);
    }

private:
    const float opacity;
};
}

DynamicGrid::DynamicGrid() : lineMaterial(new OutlineMaterial) {}
DynamicGrid::~DynamicGrid() = default;

bool DynamicGrid::Initialise(Render& render) {
    Texture::LoadArgs2D args(Path("Graphics/General/Grid.png", GetStandardDirectory(StandardDirectoryKind::Assets)));
    args.mipmapMode = Texture::MipmapMode::Mipmaps;
    const RefPointer<Texture> knob = render.CreateTexture(args);
    // Both plane materials stay null then, and QueueRender draws the lines alone.
    if (!knob)
        return false;
    materialFromAbove = new GridPlaneMaterial(knob.Get(), 1);
    // At a quarter of the opacity, the plane doesn't hide the bricks from a camera below it.
    materialFromBelow = new GridPlaneMaterial(knob.Get(), 0.25f);
    return true;
}

// 1 up to about 245 units, 2 up to 300.
static int FindSpacing(const Vector3& cameraOffset) {
    // Compares squared lengths: 250 units give 62500 / 30000 = 2.08, so a spacing of 2; 300 units
    // give 3, so 4.
    const float steps = cameraOffset.LengthSquared() / 30000;
    return steps < 2 ? 1 : steps < 3 ? 2 : 4;
}

// The cell of the first line at or beyond so many units from the origin, and not inside the area that is always there.
static int FindOuterLine(float reach, int spacing) {
    constexpr float innermost = 8, outermost = 300000, tolerance = 0.0001f;
    // Anything up to 8 cells, negative reaches included, becomes 8, and the upper limit keeps the
    // conversion to int in range. The result is rounded up to a multiple of the spacing: a reach
    // of 20 is 12.5 cells, which at spacing 2 gives 7 steps, so cell 14. The tolerance keeps a box
    // that ends on a line, give or take a rounding error, from gaining another step.
    const float cells = reach / Cell > innermost ? Min(reach / Cell, outermost) : innermost;
    return spacing * static_cast<int>(std::ceil(cells / static_cast<float>(spacing) - tolerance));
}

void DynamicGrid::Update(const Vector3& cameraOffset, const BoundingBox& sceneBox, const BoundingBox* extraBox) {
    BoundingBox box = sceneBox;
    if (extraBox)
        box.Expand(*extraBox);
    const int spacing = FindSpacing(cameraOffset);
    // The lower sides are negated to make them reaches, and the answers negated back: a minimum of
    // -20 at spacing 2 gives cell -14.
    const Layout wanted{-FindOuterLine(-box.minimum.x, spacing), -FindOuterLine(-box.minimum.z, spacing),
                        FindOuterLine(box.maximum.x, spacing), FindOuterLine(box.maximum.z, spacing), spacing};
    // Adds to a request that QueueRender hasn't served yet rather than overwriting it, and must
    // compare before the layout is replaced.
    needsRebuild |= wanted != layout;
    layout = wanted;
    // Never above the origin. It goes into the placement and not into the meshes, so a change of
    // height alone needs no rebuild.
    height = Min(box.minimum.y, 0.0f);
}

Rect DynamicGrid::GetArea() const {
    // The y of the Rect holds the z of the world.
    return {Cell * layout.x0, Cell * layout.z0, Cell * layout.x1, Cell * layout.z1};
}

float DynamicGrid::GetLineDistance() const {
    return Cell * layout.spacing;
}

RefPointer<SingleMesh> DynamicGrid::BuildLineMesh(Render& render) const {
    const Rect area = GetArea();
    const Color color(0.4f, 0.4f, 0.4f, 1);
    ColoredVertices lines;
    // Both ends are multiples of the spacing, so the loop lands exactly on the last line and one
    // line passes through the origin.
    for (int z = layout.z0; z <= layout.z1; z += layout.spacing) {
        lines.Add({area.x0, 0, Cell * z}, color);
        lines.Add({area.x1, 0, Cell * z}, color);
    }
    for (int x = layout.x0; x <= layout.x1; x += layout.spacing) {
        lines.Add({Cell * x, 0, area.y0}, color);
        lines.Add({Cell * x, 0, area.y1}, color);
    }
    return CreateColoredMesh(render, lines, lineMaterial.Get(), false);
}

RefPointer<SingleMesh> DynamicGrid::BuildPlaneMesh(Render& render) const {
    VertexBuffer::CreateArgs args(4, 4);
    args.texCoordDims = {2};
    const RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(args);
    if (!buffer)
        return nullptr;
    // Mirrored, it turns its front downwards.
    const Rect area = isSeenFromAbove ? GetArea() : GetArea().MirrorX();
    const Vector3 corners[] = {Vector3(area.x1, 0, area.y1), Vector3(area.x1, 0, area.y0), Vector3(area.x0, 0, area.y1),
                               Vector3(area.x0, 0, area.y0)};
    // The texture coordinates advance by 2 for each cell: the smallest area, from -8 to 8, runs
    // from 0 to 32.
    const Vector2 knobs(2.0f * (layout.x1 - layout.x0), 2.0f * (layout.z1 - layout.z0));
    const Vector2 texCoords[] = {knobs, Vector2(knobs.x, 0), Vector2(0, knobs.y), Vector2()};
    const int indices[] = {0, 1, 2, 3};
    buffer->SetPositionsRaw(corners, 0, 4, 0);
    buffer->SetTexCoordsRaw(texCoords, 0);
    buffer->SetIndices(indices, 0, 4, 0);
    buffer->SetPrimitiveType(PrimitiveType::TriangleStrip);
    return new SingleMesh((isSeenFromAbove ? materialFromAbove : materialFromBelow).Get(), buffer.Get());
}

void DynamicGrid::QueueRender(Render& render) {
    // When the view matrix can't be inverted, or the eye is exactly level with the grid, the side
    // seen last still counts. Changing sides calls for a rebuild, since the plane's winding and
    // material depend on it.
    if (Matrix3D eye; eye.Invert(render.GetViewMatrix()) && eye.GetPosition().y != height) {
        const bool isAbove = eye.GetPosition().y > height;
        needsRebuild |= std::exchange(isSeenFromAbove, isAbove) != isAbove;
    }
    if (std::exchange(needsRebuild, false)) {
        // At wider spacings the plane is dropped and just the lines remain.
        planeMesh = layout.spacing == 1 && materialFromAbove ? BuildPlaneMesh(render) : nullptr;
        lineMesh = BuildLineMesh(render);
    }
    Matrix3D place;
    place.SetTranslation({0, height, 0});
    // Higher layers come first: from above the ground lies behind all that is see-through, from below before it.
    constexpr int behindAll = 1000;
    RenderQueue& queue = *render.GetRenderQueue(0);
    // With these layers the plane comes first from above, at 1001, and the lines go over it at
    // 1000. From below the lines still come first, while the plane, at -1000, comes last.
    if (planeMesh)
        queue.AddTransparent(planeMesh.Get(), place, 0, isSeenFromAbove ? behindAll + 1 : -behindAll, 1);
    if (lineMesh)
        queue.AddTransparent(lineMesh.Get(), place, 0, behindAll, 1);
}
}
