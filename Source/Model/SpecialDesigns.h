#pragma once

// Designs of the catalogue that the scene treats in a way of their own. Their numbers are those of the folder
// "Content".
namespace PLOQ {
struct Matrix3D;

// Bricks on a single knob could turn on it, and a model with hundreds of them would be a heap of joints. They sit tight
// until the user turns them.
bool IsHeldByKnobs(unsigned designID);
// Whether a brick of this design may lie in pieces: older versions let people drag it apart, and their files have such
// bricks. Each piece is carried by itself, so that it can be put back in its place.
bool IsSeparatelySelectableDesign(unsigned designID);

// Whether such a brick has a wire. Its ends get markers of one colour, so that people can tell which belong together.
bool IsWireDesign(unsigned designID);
// Where the marker stands in the frame of a part that ends a wire. False for any other part.
bool GetWireMarkerPlacement(unsigned partDesignID, Matrix3D& placement);
}
