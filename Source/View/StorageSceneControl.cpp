/*
 * Feeds a stored scene to the base control: ListNeeds names what its parts need loaded, and
 * AddParts puts the same parts into the drawing. Both have nothing to do until SetStorageScene has
 * handed over a scene.
 */
#include "View/StorageSceneControl.h"

namespace PLOQ {
// A camera's z axis points from what it looks at to the eye.
static Vector2 GetViewAnglesOf(const StorageScene2::Camera& camera) {
    const Vector3 toEye = camera.transformation.TransformVector({0, 0, 1});
    // An eye straight above gives toEye (0, 1, 0), thus a first angle of minus a quarter turn.
    return {Atan2(-toEye.y, std::hypot(toEye.x, toEye.z)), Atan2(toEye.x, toEye.z)};
}

void StorageSceneControl::SetStorageScene(StorageScene2& shown) {
    model = &shown;
    if (shown.camera)
        SetViewAngles(GetViewAnglesOf(*shown.camera));
    ResetGeometry();
    MakeInteractive();
}

void StorageSceneControl::ListNeeds(LazyLoadData& needs) const {
    if (!model)
        return;
    for (const RefPointer<StorageScene2::Brick>& brick : model->bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            needs.AddPart(part->designID, part->materials, part->decorations);
}

bool StorageSceneControl::AddParts(BrickDraw& draw, MaterialSet set) {
    if (!model)
        return true;
    for (const RefPointer<StorageScene2::Brick>& brick : model->bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            if (!draw.AddStoragePart(*part, set))
                return false;
    return true;
}
}
