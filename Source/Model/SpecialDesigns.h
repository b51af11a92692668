#pragma once

// Designs of the catalogue that the scene treats in a way of their own. Their numbers are those of the folder
// "Content".
namespace PLOQ {
struct Matrix3D;

// Bricks on a single knob could turn on it, and a model with hundreds of them would be a heap of joints. They sit tight
// until the user turns them.
bool IsHeldByKnobs(unsigned designID);
// Whether the parts of this design are selected one by one although they are one brick.
bool IsSeparatelySelectableDesign(unsigned designID);
// Whether parts of such a brick are selected together all the same, where they are connected.
bool AreInseparableDesigns(unsigned designID, unsigned otherDesignID);

// Whether such a brick has a wire. Its ends get markers of one colour, so that people can tell which belong together.
bool IsWireDesign(unsigned designID);
// Where the marker stands in the frame of a part that ends a wire. False for any other part.
bool GetWireMarkerPlacement(unsigned partDesignID, Matrix3D& placement);
}
