#pragma once
#include "Model/Element.h"
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
// What became of what when bricks were copied from one scene into another.
struct SceneCopyMap {
    BasicMap<const Brick*, Brick*> bricks;
    BasicMap<const Part*, Part*> parts;
    BasicMap<const PrimitiveElement*, PrimitiveElement*> elements;
    BasicMap<const BrickGroup*, BrickGroup*> groups;
};

// The same for loading a scene from a model. Records that could not be built or placed have no entry. The records have
// no order of their own: look them up, but don't walk through them.
struct SceneLoadMap {
    BasicMap<const StorageScene2::Brick*, Brick*> bricks;
    BasicMap<const StorageScene2::Part*, Part*> parts;
    BasicMap<const StorageScene2::Bone*, PrimitiveElement*> elements;
};

// The same for saving one.
struct SceneSaveMap {
    BasicMap<const Brick*, StorageScene2::Brick*> bricks;
    BasicMap<const Part*, StorageScene2::Part*> parts;
    BasicMap<const PrimitiveElement*, StorageScene2::Bone*> elements;
};
}
