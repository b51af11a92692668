/*
 * Turns the text of one design into its primitive and, if that succeeds, into a catalogue entry
 * with a single part. The text is dropped either way, so an operation can run only once.
 */
#include "Catalogue/LoadXMLOperation.h"
#include "Catalogue/PrimitiveReader.h"

namespace PLOQ {
void BrickDatabase::LoadXMLOperation::Run() {
    result = ReadPrimitive(text, *primitive, entry);
    text.Clear();
    if (result)
        FillEntry();
}

void BrickDatabase::LoadXMLOperation::FillEntry() {
    entry.designID = primitive->designID;
    entry.attributes = primitive->attributes;
    entry.parts.PushBack({primitive->designID, {}});
    BasicArray<Matrix3D>& transforms = entry.parts[0].boneTransforms;
    // Even a design without bones gets one transform.
    if (primitive->bones.Size() < 2)
        transforms.PushBack(Matrix3D());
    else
        for (const Primitive::Bone& bone : primitive->bones)
            transforms.PushBack(bone.transform);
}
}
