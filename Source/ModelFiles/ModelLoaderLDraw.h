#pragma once
#include "ModelFiles/LdrawMapXMLLoader.h"
#include "ModelFiles/ModelLoaderStorageScene.h"
#include <string_view>

namespace PLOQ {
// Reads LDraw text: one line a part, with its colour, place and name. What the mapping file doesn't know is left out,
// and so is what no brick can stand like, a mirror image for one; `errors` tells each time. All parts land in one
// group.
class ModelLoaderLDraw : public ModelLoaderStorageScene {
protected:
    bool Parse(const AString& text, StorageScene& scene, unsigned flags) override;

private:
    struct Line;
    enum class LeftOutFor { Name, Colour, Shape };

    static bool IsLDraw(std::string_view text);
    bool LoadMapping();
    void ReadPartLine(Line& line, StorageScene::Rigid& group);
    void ExpandAssembly(const Line& line, const LdrawMapXMLLoader::Assembly& assembly, StorageScene::Rigid& group);
    // Null when the mapping knows no such colour, or no correction under `transformationName`.
    RefPointer<StorageScene::Part> MakePart(const String& designName, unsigned colour, const Matrix3D& placement,
                                            const String& transformationName) const;
    void ReportLeftOut(const Line& line, const String& why, LeftOutFor reason = LeftOutFor::Name);

    LdrawMapXMLLoader::ImportTables mapping;
    // Parts that some assembly may claim, with their LDraw names.
    BasicArray<Pair<RefPointer<StorageScene::Part>, String>> assemblyBag;
};
}
