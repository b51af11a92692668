#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Program/ModelLoading.h"

namespace PLOQ {
class BrickConnect;
class Scene;

// A model that was read from a file, with everything that had to be left out.
struct ModelDocument {
    // Null when nothing could be read.
    RefPointer<Scene> scene;
    // For the user; empty when the scene is the whole model.
    String problems;
};

// Reads a model of any format: a ".qbf" file, which holds the model and its picture, or the model alone.
ModelDocument OpenModelDocument(const Path& path, const BrickDatabase& database, BrickConnect& brickConnect);
}
