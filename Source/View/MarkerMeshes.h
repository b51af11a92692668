#pragma once
#include "Catalogue/MaterialColors.h"
#include "Foundation/BoundingBox.h"
#include "Foundation/Matrix3D.h"
#include "Render/SingleMesh.h"

// What tools draw around bricks.
namespace PLOQ {
class Brick;
class Part;
class PrimitiveElement;
class RenderQueue;
class RigidElement;

// A grown box stands clear of the brick's faces.
enum class BoxSize { Exact, Grown };
// What takes the cube from (0, 0, 0) to (1, 1, 1) to the box around something. The box of what has several elements
// lies along the axes of the world; any other turns with it.
Matrix3D MakeBoundingBoxTransform(const Part& part, BoxSize size = BoxSize::Exact);
Matrix3D MakeBoundingBoxTransform(const Brick& brick, BoxSize size = BoxSize::Exact);
Matrix3D MakeBoundingBoxTransform(const RigidElement& body, BoxSize size = BoxSize::Exact);
Matrix3D MakePartBoundingBoxTransform(const PrimitiveElement& element, BoxSize size = BoxSize::Exact);
// The same for any box that is given in that frame.
Matrix3D MakeBoxTransform(const BoundingBox& box, const Matrix3D& frame, BoxSize size);

class SelectableMesh : public SingleMesh {
public:
    using SingleMesh::SingleMesh;

    // For its user; it is drawn alike.
    bool selected = false;
};

// Which half of the material's picture.
enum class PictureHalf { Left, Right };
// A band of radius 1 that runs twice round the y axis, with the picture four times along it. Null when the renderer
// can't make it.
RefPointer<SelectableMesh> CreateRingMesh(Render& render, Material* material, PictureHalf half, float height,
                                          unsigned segments);
// A square in the x-z plane about the origin, with the material's picture once. Null when the renderer can't make it.
RefPointer<SingleMesh> CreateSquareMesh(Render& render, Material* material, float side);

// With these a picture looks the same in any light.
MaterialColors GetMarkerColors();
// For markers that need a state of their own, after the scene: draws the queue and empties it.
void DrawMarkers(Render& render, RenderQueue& queue);
}
