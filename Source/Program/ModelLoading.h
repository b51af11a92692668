#pragma once
#include "ModelFiles/ModelLoaderAbstract.h"

// Reading a model file for the user, who is told of everything that had to be left out:
//
//     const LoadedModel loaded = LoadModelFile(path, *model, database, LoadErrors::Show);
//     if (!loaded)
//         return;
//     scene->LoadFromStorageScene2(*model, map, unplaced, unbuilt, ...);
//     const String leftOut = DescribeLeftOutBricks(unbuilt, unplaced);      // to be shown, if there is any
//     savesWithoutAsking = loaded.CanBeSavedOver() && leftOut.IsEmpty();
namespace PLOQ {
class BrickDatabase;

struct LoadedModel {
    explicit operator bool() const { return isUsable; }
    // Whether saving the model to its file keeps all that is in there, and the kind of file that it is.
    bool CanBeSavedOver() const { return isWhole && isContainer && format == ModelFormat::Current; }

    bool isUsable = false;
    // Nothing in the file was damaged or unknown to its reader.
    bool isWhole = false;
    bool isContainer = false;
    // The file is small, but its scene would take very much memory.
    bool isHuge = false;
    ModelFormat format = ModelFormat::Current;
    // What the boxes say or would have said, a paragraph each.
    String problems;
};

enum class LoadErrors { Show, Hide };
enum class HugeModels { NeedConsent, AreUsable };
// A file of any kind. Its bricks have the catalogue's numbers of today afterwards. With `Hide`, on any thread.
// A huge model that needs consent is only usable when the user knows it or says so; never with `Hide`.
[[nodiscard]] LoadedModel LoadModelFile(const Path& path, StorageScene2& model, const BrickDatabase& database,
                                        LoadErrors errors, HugeModels hugeModels = HugeModels::NeedConsent);

// Whether what the loader has read is worth opening: the file itself was sound, and errors have left some bricks.
// Damaged building instructions are taken out of the model.
bool IsModelLoadUsable(const ModelLoader& loader, StorageScene2& model);

// Why there is no model file at that place, for the user; empty when there is one.
String FindFileProblem(const Path& path);
// What a scene couldn't build or had no room for, for the user: "Bricks that the catalogue doesn't have: 2 x 1004".
// Empty when both lists are.
String DescribeLeftOutBricks(const BasicArray<RefPointer<StorageScene2::Brick>>& unbuilt,
                             const BasicArray<RefPointer<StorageScene2::Brick>>& unplaced);
}
