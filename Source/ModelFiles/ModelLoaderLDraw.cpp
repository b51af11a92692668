#include "ModelFiles/ModelLoaderLDraw.h"
#include "Foundation/TextConversion.h"
#include "ModelFiles/LDrawAssemblyFinder.h"

namespace PLOQ {
// 25 units of LDraw are one of ours, and its y and z axes point the other way.
static constexpr float LDrawUnits = 25;

struct ModelLoaderLDraw::Line {
    const String& text;
    unsigned number; // from 0
    unsigned colour = 0;
    Matrix3D placement; // ours already
    String name;

    bool Read();
};

// Some editors put a mark in front of a text.
static AString WithoutByteOrderMark(const AString& text) {
    const bool hasMark = text.IsCharAt(0, '\xEF') && text.IsCharAt(1, '\xBB') && text.IsCharAt(2, '\xBF');
    return hasMark ? text.Substring(3) : text;
}

// Whether the text can be LDraw at all: no XML, and at least one line of a known type.
static bool IsLDraw(const AString& text) {
    bool lineStart = true, begun = false;
    for (const char unit : text) {
        if (unit == '\0')
            return false; // a picture, say
        if (!begun && !IsSpace(unit)) {
            begun = true;
            if (unit == '<')
                return false;
        }
        if (lineStart && unit >= '0' && unit <= '5')
            return true;
        lineStart = unit == '\n' || unit == '\r';
    }
    return false;
}

bool ModelLoaderLDraw::Parse(const AString& file, StorageScene& scene, unsigned) {
    ClearErrors();
    const AString text = WithoutByteOrderMark(file);
    if (!IsLDraw(text)) {
        AddError(new ParserError);
        return false;
    }
    if (!LoadMapping())
        return false;
    assemblyBag.Clear();
    const RefPointer<StorageScene::Rigid> group(new StorageScene::Rigid);
    BasicArray<String> lines;
    String::SplitLines(FromUTF8(text), lines);
    for (unsigned i = 0; i < lines.Size(); ++i) {
        unsigned pos = 0;
        if (lines[i].NextToken(pos) != u"1")
            continue;
        Line line{lines[i], i, 0, {}, {}};
        if (line.Read())
            ReadPartLine(line, *group);
        else
            ReportLeftOut(line, "Wrong part format or unknown part");
    }
    for (const auto& left : LDrawAssemblyFinder(mapping.assemblies).Regroup(assemblyBag, *group)) {
        const RefPointer<PartError> error(new PartError(nullptr, PartError::Misc));
        error->name = left;
        error->description = String("Incomplete LDraw assembly: ") + left;
        AddError(error.Get());
    }
    scene.models.PushBack({});
    scene.models.Back().rigids.PushBack(group);
    return true;
}

bool ModelLoaderLDraw::LoadMapping() {
    Path path;
    LdrawMapXMLLoader loader;
    if (!LdrawMapXMLLoader::GetPath(path))
        loader.message = "Could not open assets directory";
    else if (loader.LoadForImport(path, mapping))
        return true;
    AddError(new Error(MiscErrorCode, loader.message));
    return false;
}

// "1", colour, x, y, z, nine numbers of a 3 x 3 block, name: each behind blanks.
bool ModelLoaderLDraw::Line::Read() {
    BasicArray<String> pieces;
    text.Split(u' ', pieces);
    BasicArray<String> words;
    for (const String& piece : pieces)
        if (!piece.IsEmpty())
            words.PushBack(piece);
    constexpr unsigned nameIndex = 14;
    if (words.Size() <= nameIndex)
        return false;
    unsigned pos = 0;
    words[1].ParseInt(pos, colour);
    const auto number = [&](unsigned index) {
        float value = 0;
        unsigned start = 0;
        words[index].ParseFloat(start, value);
        return value;
    };
    Matrix3D read;
    for (int column = 0; column < 3; ++column) {
        Vector3 axis(number(5 + 3 * column), number(6 + 3 * column), number(7 + 3 * column));
        axis.Normalize();
        std::copy_n(axis.Data(), 3, read.m + 4 * column);
    }
    float angle;
    Vector3 axis;
    read.GetAxisAngle(angle, axis);
    placement.SetRotation({axis.x, -axis.y, -axis.z}, -angle);
    placement.SetPosition({number(2) / LDrawUnits, -number(3) / LDrawUnits, -number(4) / LDrawUnits});
    name = words[nameIndex];
    return true;
}

void ModelLoaderLDraw::ReadPartLine(const Line& line, StorageScene::Rigid& group) {
    const auto assembly = mapping.assemblies.find(line.name);
    if (assembly != mapping.assemblies.end()) {
        ExpandAssembly(line, assembly->second, group);
        return;
    }
    const auto part = MakePart(line.name, line.colour, line.placement, line.name);
    if (!part) {
        ReportLeftOut(line, "No mapping for this part or its colour");
        return;
    }
    if (LDrawAssemblyFinder::IsMember(mapping.assemblies, line.name))
        assemblyBag.PushBack({part, line.name});
    else
        group.parts.PushBack(part);
}

void ModelLoaderLDraw::ExpandAssembly(const Line& line, const LdrawMapXMLLoader::Assembly& mapped,
                                      StorageScene::Rigid& group) {
    const RefPointer<StorageScene::Assembly> assembly(new StorageScene::Assembly);
    assembly->designID = mapped.id;
    for (const LdrawMapXMLLoader::AssemblyPart& member : mapped.parts) {
        const auto part = MakePart(member.name, member.colour, line.placement, line.name);
        if (!part) {
            ReportLeftOut(line, String("No mapping for ") + member.name);
            continue;
        }
        part->transformation *= member.matrix;
        part->assembly = assembly;
        assembly->parts.PushBack(part.Get());
        group.parts.PushBack(part);
    }
}

RefPointer<StorageScene::Part> ModelLoaderLDraw::MakePart(const String& designName, unsigned colour,
                                                          const Matrix3D& placement,
                                                          const String& transformationName) const {
    const auto material = mapping.materials.find(colour);
    const auto correction = mapping.transformations.find(transformationName);
    if (material == mapping.materials.end() || correction == mapping.transformations.end())
        return nullptr;
    RefPointer<StorageScene::Part> part(new StorageScene::Part);
    const auto design = mapping.designs.find(designName);
    unsigned pos = 0;
    if (design != mapping.designs.end())
        part->designID = design->second;
    else
        designName.ParseInt(pos, part->designID); // "3001.dat"
    part->materials.PushBack(material->second);
    part->transformation = placement * correction->second;
    return part;
}

void ModelLoaderLDraw::ReportLeftOut(const Line& line, const String& why) {
    const RefPointer<PartError> error(new PartError(nullptr, PartError::Misc));
    error->name = line.name;
    String& text = error->description;
    text = "Unparsed LDraw line: ";
    text.AppendUInt(line.number);
    text += String(" - ") + why + ": " + line.text;
    AddError(error.Get());
}
}
