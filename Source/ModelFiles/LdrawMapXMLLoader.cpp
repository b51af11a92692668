/*
 * Reads the XML mapping into tables for one direction, import or export. Load takes the whole text
 * and has a MappingReader walk its elements; a handler checks the attributes of an element and
 * passes the values on to a context, which writes them into the tables of the caller. The reader
 * doesn't know the direction: that lies in the context that LoadForImport or LoadForExport has
 * chosen. The parts of an assembly go to the one begun last, so BeginAssembly has to come before
 * AddAssemblyPart.
 */
#include "ModelFiles/LdrawMapXMLLoader.h"
#include "Foundation/NumberText.h"
#include "Settings/ElementHandlerStack.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Takes the entries of the file, one call each, and knows which way round the tables run.
class LDrawQBFContext {
public:
    virtual ~LDrawQBFContext() = default;
    virtual void AddBrick(const String& name, unsigned designID) = 0;
    virtual void AddMaterial(unsigned colour, unsigned materialID) = 0;
    virtual void AddTransformation(const String& name, const Matrix3D& matrix) = 0;
    virtual void BeginAssembly(const String& name, unsigned designID, const Vector3& translation) = 0;
    virtual void AddAssemblyPart(LdrawMapXMLLoader::AssemblyPart part) = 0;
};

// What both ways have in common.
template <class Tables> class LDrawTablesContext : public LDrawQBFContext {
public:
    explicit LDrawTablesContext(Tables& filled) : tables(filled) {}
    void AddTransformation(const String& name, const Matrix3D& matrix) override {
        tables.transformations[name] = matrix;
    }
    void BeginAssembly(const String& name, unsigned designID, const Vector3& translation) override {
        // Parts are added here until the next assembly begins. A name that comes again starts with
        // an empty list, so the last entry of that name holds.
        current = &tables.assemblies[name];
        *current = {{}, designID, translation};
    }
    void AddAssemblyPart(LdrawMapXMLLoader::AssemblyPart part) override {
        // Tested before the part is added, so it can hang only on an earlier one: the third part
        // may name 0 or 1, but not 2. This also clears the Missing that the reader hands over when
        // there is no "on".
        if (part.on >= current->parts.Size())
            part.on.reset();
        current->parts.PushBack(std::move(part));
    }

protected:
    Tables& tables;

private:
    LdrawMapXMLLoader::Assembly* current = nullptr;
};

// Keyed by what an LDraw file contains. Several names may lead to one design; of two entries for
// the same name the later one holds.
class LDrawQBFLoadContext : public LDrawTablesContext<LdrawMapXMLLoader::ImportTables> {
public:
    using LDrawTablesContext::LDrawTablesContext;
    void AddBrick(const String& name, unsigned designID) override { tables.designs[name] = designID; }
    void AddMaterial(unsigned colour, unsigned materialID) override { tables.materials[colour] = materialID; }
};

// Keyed by the catalogue's numbers. Where several LDraw names share one design, the last in the
// file is the one written, so the order of the entries matters here.
class LDrawQBFSaveContext : public LDrawTablesContext<LdrawMapXMLLoader::ExportTables> {
public:
    using LDrawTablesContext::LDrawTablesContext;
    void AddBrick(const String& name, unsigned designID) override { tables.names[designID] = name; }
    void AddMaterial(unsigned colour, unsigned materialID) override { tables.colours[materialID] = colour; }
};

// The attributes of one element, looked up by name.
class MappingAttributes {
public:
    explicit MappingAttributes(const char** pairs) : attributes(pairs) {}

    // What is missing has the given value; what is no number is 0, and what doesn't fit is -1.
    unsigned GetInt(const char* name, unsigned missing) const {
        const char* value = Find(name);
        return value ? ParseLongA(value) : missing;
    }
    float GetFloat(const char* name, float missing = 0) const {
        const char* value = Find(name);
        return value ? StringToFloat(value) : missing;
    }
    String GetText(const char* name) const { return String(Find(name)); }
    Vector3 GetTranslation() const { return {GetFloat("tx"), GetFloat("ty"), GetFloat("tz")}; }

private:
    const char* Find(const char* name) const {
        // Names and values alternate and a null name ends the list, hence the steps of two. The
        // first match is taken.
        for (const char** pair = attributes; *pair; pair += 2)
            if (Is(pair[0], name))
                return pair[1];
        return nullptr;
    }

    // Not owned: it has to outlive this object, which the handlers therefore keep only as a local.
    const char** attributes;
};

// Each handler takes the elements of one level: StartDocument the root, StartInRoot the entries,
// StartInAssembly the parts. Elements with unknown names are skipped with all they contain, so
// that they don't make the file unreadable.
class MappingReader {
public:
    explicit MappingReader(LDrawQBFContext& taker) : context(taker), levels(*this) {}
    bool Read(const AString& text) { return levels.Parse(text, &MappingReader::StartDocument); }

    // Why a handler has stopped; empty when the text is no XML.
    String message;

private:
    // The same value as the -1 that GetInt gives for a number that doesn't fit, so where Missing
    // is tested such a number is refused like an absent one.
    static constexpr unsigned Missing = ~0u;

    void StartDocument(const char* name, const char** attributes);
    void StartInRoot(const char* name, const char** attributes);
    void StartInAssembly(const char* name, const char** attributes);
    void Stop(const char* why) {
        message = why;
        levels.Stop();
    }

    LDrawQBFContext& context;
    ElementHandlerStack<MappingReader> levels;
};

void MappingReader::StartDocument(const char* name, const char** attributes) {
    if (!Is(name, "LDrawMapping")) {
        levels.Skip();
        return;
    }
    const MappingAttributes values(attributes);
    // "version" goes before "versionMajor", which is looked at only when the first is absent. With
    // neither the value is 0, which is refused.
    if (values.GetInt("version", values.GetInt("versionMajor", 0)) != 1)
        Stop("Invalid XML version");
    levels.Push(&MappingReader::StartInRoot);
}

void MappingReader::StartInRoot(const char* name, const char** attributes) {
    const MappingAttributes values(attributes);
    const String ldraw = values.GetText("ldraw");
    if (Is(name, "Material")) {
        // 0 can't stand for a missing value here, since it passes as a colour and as a material.
        const unsigned colour = values.GetInt("ldraw", Missing), materialID = values.GetInt("ploq", Missing);
        if (colour == Missing || materialID == Missing)
            Stop("Invalid color mapping values");
        else
            context.AddMaterial(colour, materialID);
    } else if (Is(name, "Brick")) {
        const unsigned designID = values.GetInt("ploq", Missing);
        if (ldraw.IsEmpty() || designID == Missing)
            Stop("Invalid partId mapping values");
        else
            context.AddBrick(ldraw, designID);
    } else if (Is(name, "Assembly")) {
        // Unlike for a brick, 0 is refused here, and with it an absent attribute and a text that
        // is no number.
        const unsigned designID = values.GetInt("ploq", 0);
        if (ldraw.IsEmpty() || designID == 0) {
            Stop("Invalid ldrawPart or PLOQ assembly id");
        } else {
            context.BeginAssembly(ldraw, designID, values.GetTranslation());
            levels.Push(&MappingReader::StartInAssembly);
        }
    } else if (Is(name, "Transformation")) {
        // With no attributes the axis is y and the angle 0, so an entry may give just a
        // translation. A turn about x needs ay="0" beside ax="1", or else the axis is (1, 1, 0).
        Matrix3D matrix;
        matrix.SetRotation({values.GetFloat("ax"), values.GetFloat("ay", 1), values.GetFloat("az")},
                           values.GetFloat("angle"));
        matrix.Translate(values.GetTranslation());
        context.AddTransformation(ldraw, matrix);
    } else {
        levels.Skip();
    }
}

void MappingReader::StartInAssembly(const char* name, const char** attributes) {
    if (!Is(name, "Part")) {
        levels.Skip();
        return;
    }
    const MappingAttributes values(attributes);
    // "m0" to "m2" are the translation, the others the three columns of the rotation.
    static constexpr struct {
        const char* name;
        int element;
    } elements[] = {{"m0", 12}, {"m1", 13}, {"m2", 14}, {"m3", 0}, {"m4", 1},  {"m5", 2},
                    {"m6", 4},  {"m7", 5},  {"m8", 6},  {"m9", 8}, {"m10", 9}, {"m11", 10}};
    Matrix3D matrix;
    // An absent attribute sets its element to 0, not to that of an identity matrix, so a part has
    // to write its whole rotation. Elements 3, 7, 11 and 15 stay as Matrix3D sets them up.
    for (const auto& element : elements)
        matrix.m[element.element] = values.GetFloat(element.name);
    context.AddAssemblyPart({values.GetText("ldraw"), values.GetInt("color", 0), matrix, values.GetInt("on", Missing),
                             values.GetTranslation()});
}

bool LdrawMapXMLLoader::LoadForImport(const Path& path, ImportTables& tables) {
    // Emptied first, so that nothing of an earlier file remains, even when this one can't be read.
    tables = {};
    LDrawQBFLoadContext context(tables);
    return Load(path, context);
}

bool LdrawMapXMLLoader::LoadForExport(const Path& path, ExportTables& tables) {
    tables = {};
    LDrawQBFSaveContext context(tables);
    return Load(path, context);
}

bool LdrawMapXMLLoader::Load(const Path& path, LDrawQBFContext& context) {
    message.Clear();
    AString text;
    if (!LoadTextFile(path, text)) {
        message = String("Could not read file: ") + path.GetFullPath();
        return false;
    }
    MappingReader reader(context);
    const bool read = reader.Read(text);
    message = reader.message;
    return read;
}

bool LdrawMapXMLLoader::GetPath(Path& path) {
    const RefPointer<Directory> resources = GetStandardDirectory(StandardDirectoryKind::Resource);
    String name;
    if (!Preferences::Instance()->GetString("LDrawMapFile", name))
        name = "ldraw.xml";
    path = Path(name, resources.Get());
    // The path is set in either case; only the answer tells whether there is a folder to look in.
    return resources.Get() != nullptr;
}
}
