#pragma once
#include "Foundation/Matrix3D.h"

namespace PLOQ {
class BrickConnectSceneControl;
class Path;
class Texture;

// Adds hilly ground to the control's scenery. Each pixel of the grey picture is a sample of its height: 127 is level
// with the origin, where the first one lies. False, with nothing added, when the picture can't be read or a side of it
// has not 2 to 4096 pixels.
bool LoadTerrain(BrickConnectSceneControl& control, const Path& heightMap, Texture& texture, const Matrix3D& placement);
// The one of the assets that the preferences "TerrainHeightMap" and "TerrainTexture" name, if they do.
bool LoadPreferredTerrain(BrickConnectSceneControl& control);
}
