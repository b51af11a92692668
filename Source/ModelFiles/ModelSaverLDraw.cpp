/*
 * Writes a scene as LDraw text, one line for each part, with the mapping file supplying names,
 * colours and corrections. The text is built completely in memory before WriteFile gets it, so a
 * failure on the way does not touch the file. Parts without a mapping are left out and counted.
 */
#include "ModelFiles/ModelSaverLDraw.h"
#include "ModelFiles/LDrawPlacement.h"
#include "ModelFiles/LdrawMapXMLLoader.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
// A line end inside would begin a line of its own, which may read as a part.
static void AppendComment(String& text, String comment) {
    comment.ReplaceAll("\r", " ");
    comment.ReplaceAll("\n", " ");
    text += String("0 ") + comment + "\r\n";
}

// The name and version come from the Application meta. Version 5 and 3 give "Author: " with the
// name and " 5.3"; a minor number without a major one is dropped.
static void AppendHeader(String& text, const StorageScene& scene) {
    if (!scene.name.IsEmpty())
        AppendComment(text, scene.name);
    String name, major, minor;
    for (const StorageScene2::Meta& meta : scene.metas) {
        if (meta.name != "Application")
            continue;
        for (const auto& attribute : meta.attributes) {
            if (attribute.key == "name")
                name = attribute.value;
            else if (attribute.key == "versionMajor")
                major = attribute.value;
            else if (attribute.key == "versionMinor")
                minor = attribute.value;
        }
    }
    if (name.IsEmpty())
        return;
    String author = String("Author: ") + name;
    if (!major.IsEmpty())
        author += String(" ") + major;
    if (!major.IsEmpty() && !minor.IsEmpty())
        author += String(".") + minor;
    AppendComment(text, author);
}

// Nothing, and false, when the mapping lacks the part or its colour.
static bool AppendPart(String& text, const StorageScene::Rigid& group, const StorageScene::Part& part,
                       const LdrawMapXMLLoader::ExportTables& mapping) {
    String name;
    if (const auto mapped = mapping.names.find(part.designID); mapped != mapping.names.end()) {
        name = mapped->second;
    } else {
        // A design without a mapped name is called by its number: 3001 becomes "3001.dat".
        name.AppendUInt(part.designID);
        name += ".dat";
    }
    // A part without materials is looked up as material 0.
    const auto colour = mapping.colours.find(part.materials.IsEmpty() ? 0 : part.materials[0]);
    const auto correction = mapping.transformations.find(name);
    Matrix3D uncorrected;
    // All lookups are done before the text is touched, so a refused part leaves no broken line.
    // Even a part named by its number needs a correction, and one that can be inverted.
    if (colour == mapping.colours.end() || correction == mapping.transformations.end() ||
        !uncorrected.Invert(correction->second))
        return false;

    text += "1 ";
    text.AppendUInt(colour->second);
    for (const float number : ToLDrawPlacement(group.transformation * part.transformation * uncorrected)) {
        text.AppendChars(1, ' ');
        text.AppendFloat(number);
    }
    text += String(" ") + name + "\r\n";
    return true;
}

bool ModelSaverLDraw::Write(const Path& path, const StorageScene& scene) {
    leftOutParts = 0;
    Path mappingPath;
    LdrawMapXMLLoader loader;
    LdrawMapXMLLoader::ExportTables mapping;
    if (!LdrawMapXMLLoader::GetPath(mappingPath) || !loader.LoadForExport(mappingPath, mapping)) {
        message = loader.message.IsEmpty() ? LocalizedString("SaveWithoutLDrawMap") : loader.message;
        return false;
    }
    String text;
    AppendHeader(text, scene);
    unsigned written = 0;
    for (const StorageScene::Model& model : scene.models)
        for (const auto& group : model.rigids)
            for (const auto& part : group->parts)
                ++(AppendPart(text, *group, *part, mapping) ? written : leftOutParts);
    // Fails only if there was something to write and none of it could be. An empty scene still
    // gives a file, and ten written parts with two left out count as success.
    if (written == 0 && leftOutParts + leftOutBricks != 0) {
        message = LocalizedString("SaveNothingForLDraw");
        return false;
    }
    return WriteFile(path, text.ToUTF8());
}
}
