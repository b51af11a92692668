/*
 * Fills a primitive and its catalogue entry from the XML text of one design, in a single pass over
 * the parser's events. A table says for each known element where it may stand, what place it opens
 * and which method reads its attributes. OnStart checks and enters places, OnEnd leaves them and
 * evaluates the text collected for custom grids and paths. The current place and the current bone
 * are shared by the handlers and decide where a box, volume or field ends up. A handler that meets
 * something invalid calls Stop, which fails the whole design.
 */
#include "Catalogue/PrimitiveReader.h"
#include "Catalogue/Primitive.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Connectivity/ConnectionFieldBall.h"
#include "Connectivity/ConnectionFieldFixed.h"
#include "Connectivity/ConnectionFieldHinge.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Connectivity/ConnectionFieldRail.h"
#include "Connectivity/ConnectionFieldSlider.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include "Settings/ElementHandlerStack.h"
#include "Settings/XMLAttributeReaders.h"
#include <charconv>
#include <cstring>

namespace PLOQ {
// What a file may ask for: counts size arrays before anything else is known.
static constexpr int LargestGrid = 1024;
static constexpr int MostCells = 4'000'000; // in all grids of a design together
// Bone ids count from 0, so a design has at most 1024 bones.
static constexpr int LastBone = 1023;
static constexpr int MostFaces = 255;
static constexpr int MostPathPoints = 65536;

// What doesn't fit is as large as can be, so that no check passes it.
static int ToInt(const char* text) {
    // from_chars takes neither leading white space nor a plus sign, so both are skipped by hand.
    text = SkipWhiteSpace(text);
    int value = 0;
    const auto read = std::from_chars(*text == '+' ? text + 1 : text, text + std::strlen(text), value);
    const int largest = std::numeric_limits<int>::max();
    // On overflow from_chars leaves the value untouched, which would read as 0 and pass the range
    // checks. "99999999999" gives 2147483647 instead, and with a minus sign -2147483647. Text
    // without a number gives 0.
    return read.ec != std::errc::result_out_of_range ? value : *text == '-' ? -largest : largest;
}

// Reads numbers with one character between them, which must be `separator` unless that is 0. False when there are fewer
// than asked for; those in front of the fault have been stored.
template <class Value, class Read>
static bool ReadList(const char* text, Value* values, int count, char separator, Read read) {
    for (int i = 0; i < count; ++i) {
        // From the second number on, one character must stand in front, so text that ends early is
        // caught here. "1,2" with three numbers asked for stores 1 and 2, then fails at the end of
        // the text.
        if (i != 0 && (*text == 0 || (separator != 0 && *text != separator)))
            return false;
        // `end` starts out equal to `start`, so that a read which takes nothing is noticed below.
        const char *start = i == 0 ? text : text + 1, *end = start;
        const Value value = static_cast<Value>(read(start, &end));
        if (end == start)
            return false;
        values[i] = value;
        text = end;
    }
    // What follows the last number isn't looked at.
    return true;
}
static bool ReadFloats(const char* text, float* values, int count) {
    return ReadList(text, values, count, ',',
                    [](const char* start, const char** end) { return StringToFloat(start, end); });
}

// The elements of a description, each with the place where it may stand.
class PrimitiveReader final : private XMLParser {
public:
    PrimitiveReader(Primitive& filled, BrickDatabase::Brick& entry) : primitive(filled), brick(entry) {}
    // Parsing alone isn't enough: unknown elements are skipped, so well-formed text without a
    // PLOQPrimitive element would get through. `seen` rules that out.
    bool Read(const AString& xml) { return ParseText(xml) && seen; }

private:
    // What is open around the next element.
    enum Place {
        Outside,
        InPrimitive,
        InBounding,
        InGeometryBounding,
        InCollision,
        InConnectivity,
        InPaths,
        InFlex,
        InBone,
        InAnnotations,
        InOwner, // in a bone while one is open, else in the primitive: stands only in the table
        Same     // a leaf: it opens no place
    };
    using Attributes = const char**;
    // One row of the table. `start` is null for elements that merely group others and have no
    // attributes to read.
    struct Element {
        const char* name;
        Place allowedIn;
        Place opens;
        void (PrimitiveReader::*start)(Attributes);
    };
    static const Element elements[];
    static const Element* FindElement(const char* name);

    void OnStart(const char* name, Attributes attributes) override;
    void OnEnd(const char* name) override;
    void OnCharacters(const char* piece, int length) override;

    // Resolves InOwner by the open bone. Collision, for example, is allowed directly in the
    // primitive, and in a bone while currentBone is set. OnStart uses this to check a place, OnEnd
    // to return to it.
    Place GetPlace(Place inTable) const {
        return inTable != InOwner ? inTable : currentBone == -1 ? InPrimitive : InBone;
    }
    // Outside a Bone element, volumes, fields and physics go to bone 0, which StartPrimitive
    // creates before any other element is allowed.
    Primitive::Bone& GetBone() { return primitive.bones[currentBone == -1 ? 0 : currentBone]; }
    // Called by the handlers whose element has text. The clearing matters because the text of the
    // previous such element is still there.
    void BeginText() {
        text.Clear();
        collecting = true;
    }

    void StartPrimitive(Attributes attributes);
    void StartBox(Attributes attributes) { AddVolume(Primitive::CollisionVolume::Box, attributes, "sX", "sY", "sZ"); }
    void StartSphere(Attributes attributes) { AddVolume(Primitive::CollisionVolume::Sphere, attributes, "radius"); }
    void StartCapsule(Attributes attributes) {
        AddVolume(Primitive::CollisionVolume::Capsule, attributes, "length", "radius");
    }
    void AddVolume(Primitive::CollisionVolume::Kind kind, Attributes attributes, const char* first,
                   const char* second = "", const char* third = "");
    void StartAABB(Attributes attributes);
    void StartSimple2DField(Attributes attributes);
    void StartCustom2DField(Attributes attributes);
    void StartHinge(Attributes attributes);
    void StartAxel(Attributes attributes);
    void StartSlider(Attributes attributes);
    void StartBall(Attributes attributes);
    void StartFixed(Attributes attributes);
    void StartRail(Attributes attributes);
    void StartDecoration(Attributes attributes);
    void StartPath(Attributes attributes);
    void StartDefaultOrientation(Attributes attributes);
    void StartDefaultCamera(Attributes attributes);
    void StartBone(Attributes attributes);
    void StartAnnotation(Attributes attributes);
    void StartPhysicsAttributes(Attributes attributes);

    RefPointer<ConnectionFieldPlanar> MakePlanarField(Attributes attributes);
    // Fails the file when the field is null or stands inside another one.
    bool AddField(const RefPointer<ConnectionField>& field);
    bool ReadCells(ConnectionFieldPlanar& field) const;
    bool ReadPoints(Primitive::Path& path) const;

    Primitive& primitive;
    BrickDatabase::Brick& brick;
    bool seen = false;
    Place place = Outside;
    int currentBone = -1;
    // Sum over all grids read so far, held against MostCells.
    int cellCount = 0;
    // The field whose cells are being collected.
    ConnectionFieldPlanar* customField = nullptr;
    // How many points the text of the last path must have.
    int pointCount = 0;
    AString text;
    bool collecting = false;
};

// Custom2DField and Path have text but open no place, so the place stays that of their parent
// while the text is collected. An element has one row and thus one place; the second place of AABB
// is handled in OnStart.
const PrimitiveReader::Element PrimitiveReader::elements[] = {
    {"PLOQPrimitive", Outside, InPrimitive, &PrimitiveReader::StartPrimitive},
    {"Bounding", InOwner, InBounding, nullptr},
    {"GeometryBounding", InPrimitive, InGeometryBounding, nullptr},
    {"AABB", InBounding, Same, &PrimitiveReader::StartAABB},
    {"Collision", InOwner, InCollision, nullptr},
    {"Box", InCollision, Same, &PrimitiveReader::StartBox},
    {"Sphere", InCollision, Same, &PrimitiveReader::StartSphere},
    {"Capsule", InCollision, Same, &PrimitiveReader::StartCapsule},
    {"Connectivity", InOwner, InConnectivity, nullptr},
    {"Simple2DField", InConnectivity, Same, &PrimitiveReader::StartSimple2DField},
    {"Custom2DField", InConnectivity, Same, &PrimitiveReader::StartCustom2DField},
    {"Hinge", InConnectivity, Same, &PrimitiveReader::StartHinge},
    {"Axel", InConnectivity, Same, &PrimitiveReader::StartAxel},
    {"Slider", InConnectivity, Same, &PrimitiveReader::StartSlider},
    {"Ball", InConnectivity, Same, &PrimitiveReader::StartBall},
    {"Fixed", InConnectivity, Same, &PrimitiveReader::StartFixed},
    {"Rail", InConnectivity, Same, &PrimitiveReader::StartRail},
    {"Decoration", InPrimitive, Same, &PrimitiveReader::StartDecoration},
    {"Paths", InPrimitive, InPaths, nullptr},
    {"Path", InPaths, Same, &PrimitiveReader::StartPath},
    {"DefaultOrientation", InPrimitive, Same, &PrimitiveReader::StartDefaultOrientation},
    {"DefaultCamera", InPrimitive, Same, &PrimitiveReader::StartDefaultCamera},
    {"Flex", InPrimitive, InFlex, nullptr},
    {"Bone", InFlex, InBone, &PrimitiveReader::StartBone},
    {"Annotations", InPrimitive, InAnnotations, nullptr},
    {"Annotation", InAnnotations, Same, &PrimitiveReader::StartAnnotation},
    {"PhysicsAttributes", InOwner, Same, &PrimitiveReader::StartPhysicsAttributes},
};

bool ReadPrimitive(const AString& text, Primitive& primitive, BrickDatabase::Brick& entry) {
    try {
        return PrimitiveReader(primitive, entry).Read(text);
    } catch (...) { // it costs this design alone
        return false;
    }
}

// Text may come in several pieces, so they are joined until OnEnd evaluates them. Pieces that are
// a lone line end are left out, so that cells written on several lines read as one list.
void PrimitiveReader::OnCharacters(const char* piece, int length) {
    const bool isLineEnd = length == 1 && *piece == '\n';
    if (collecting && !isLineEnd)
        text.Append(piece, static_cast<unsigned>(length));
}

const PrimitiveReader::Element* PrimitiveReader::FindElement(const char* name) {
    for (const Element& element : elements)
        if (Is(name, element.name))
            return &element;
    return nullptr;
}

// The handler runs before the new place is entered, so it still sees what surrounds its element. A
// known element in the wrong place fails the file, while an unknown one leaves the place
// unchanged, so its children are checked as if they stood directly in its parent.
void PrimitiveReader::OnStart(const char* name, Attributes attributes) {
    const Element* element = FindElement(name);
    // What we don't know is passed over, but not what stands inside it.
    if (!element)
        return;
    const bool isAllowed = place == GetPlace(element->allowedIn) || (place == InGeometryBounding && Is(name, "AABB"));
    if (!isAllowed) {
        Stop();
        return;
    }
    if (element->start)
        (this->*element->start)(attributes);
    if (element->opens != Same)
        place = element->opens;
}

// Evaluates collected text first, then leaves the place that the element opened.
void PrimitiveReader::OnEnd(const char* name) {
    const Element* element = FindElement(name);
    if (!element)
        return;
    if (Is(name, "Custom2DField")) {
        collecting = false;
        // The field is null here when its start handler refused it.
        if (!customField || !ReadCells(*customField))
            Stop();
        // Must be reset, since AddField refuses further fields while it is set.
        customField = nullptr;
    } else if (Is(name, "Path")) {
        collecting = false;
        if (!ReadPoints(primitive.paths.Back()))
            Stop();
    } else if (Is(name, "Bone")) {
        // From here on GetBone means bone 0 again.
        currentBone = -1;
    }
    // No stack of places is needed, because the table knows the parent of each element. After
    // Collision the place is InBone while a bone is open, else InPrimitive.
    if (element->opens != Same)
        place = GetPlace(element->allowedIn);
}

void PrimitiveReader::StartPrimitive(Attributes attributes) {
    int versionMajor = 0, versionMinor = 0;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "versionMajor"))
            versionMajor = ToInt(value);
        else if (Is(name, "versionMinor"))
            versionMinor = ToInt(value);
    });
    // Only version 1.0 is accepted. A missing versionMajor counts as 0 and is refused, too.
    if (versionMajor != 1 || versionMinor != 0)
        Stop();
    primitive.bones.Resize(1);
    seen = true;
}

// Stores one box in up to two places. In GeometryBounding it sets the bounds of the geometry, in a
// bone those of the bone. Directly in the primitive it serves a design of one bone, and stands in
// for the geometry bounds as long as these are zero.
void PrimitiveReader::StartAABB(Attributes attributes) {
    BoundingBox box;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        // "minX" to "maxZ"
        const bool isLimit = std::strlen(name) == 4 && name[3] >= 'X' && name[3] <= 'Z';
        // The last letter picks the coordinate: "minX" goes to index 0, "maxZ" to index 2. The
        // length was checked first, so name[3] exists.
        if (isLimit && std::memcmp(name, "min", 3) == 0)
            box.minimum.Data()[name[3] - 'X'] = StringToFloat(value);
        else if (isLimit && std::memcmp(name, "max", 3) == 0)
            box.maximum.Data()[name[3] - 'X'] = StringToFloat(value);
    });
    if (place == InGeometryBounding) {
        primitive.geometryBounds = box;
        return;
    }
    if (currentBone != -1) {
        GetBone().bounds = box;
        return;
    }
    if (primitive.bones.Size() == 1)
        primitive.bones[0].bounds = box;
    // A box from GeometryBounding takes precedence in either order: an earlier one isn't zero any
    // more, and a later one overwrites this.
    if (primitive.geometryBounds.IsZero())
        primitive.geometryBounds = box;
}

// The three names tell which attribute fills which size. For a capsule "length" goes to sizes[0]
// and "radius" to sizes[1], while sizes[2] stays 0. Other attributes are offered to the placement,
// which yields the transform once all have been seen.
void PrimitiveReader::AddVolume(Primitive::CollisionVolume::Kind kind, Attributes attributes, const char* first,
                                const char* second, const char* third) {
    Primitive::CollisionVolume volume;
    volume.kind = kind;
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, first))
            volume.sizes[0] = StringToFloat(value);
        else if (Is(name, second))
            volume.sizes[1] = StringToFloat(value);
        else if (Is(name, third))
            volume.sizes[2] = StringToFloat(value);
        else
            placement.Take(name, value);
    });
    volume.transform = placement.Get();
    GetBone().collisionVolumes.PushBack(volume);
}

// What the elements of connection fields have in common.
struct FieldAttributes {
    // Attributes that the element lacks leave these defaults.
    int type = 0, width = 0, height = 0, axes = 0;
    AxleSettings line;
    ConnectionFieldHinge::Settings hinge;
    // Points into the attribute list and isn't a copy, so it must be used within the handler that
    // got the list.
    const char* flexAttributes = nullptr;
    Matrix3D frame;

    // The placement has the first pick of each attribute, and what it doesn't take goes to Take.
    // The frame can be formed only after the loop, when its parts are complete.
    explicit FieldAttributes(const char** attributes) {
        PlacementAttributes placement;
        ForEachAttribute(attributes, [&](const char* name, const char* value) {
            if (!placement.Take(name, value))
                Take(name, value);
        });
        frame = placement.Get();
    }

private:
    void Take(const char* name, const char* value) {
        if (Is(name, "type"))
            type = ToInt(value);
        else if (Is(name, "width"))
            width = ToInt(value);
        else if (Is(name, "height"))
            height = ToInt(value);
        else if (Is(name, "length"))
            line.length = StringToFloat(value);
        else if (Is(name, "startCapped"))
            line.startCapped = ToInt(value) != 0;
        else if (Is(name, "endCapped"))
            line.endCapped = ToInt(value) != 0;
        else if (Is(name, "grabbing"))
            line.grabbing = ToInt(value) != 0;
        else if (Is(name, "requireGrabbing"))
            line.requireGrabbing = ToInt(value) != 0;
        else if (Is(name, "axes"))
            axes = ToInt(value);
        else if (Is(name, "flexAttributes"))
            flexAttributes = value;
        else
            TakeHinge(name, value);
    }
    void TakeHinge(const char* name, const char* value) {
        if (Is(name, "oriented")) {
            hinge.oriented = ToInt(value) != 0;
        } else if (Is(name, "LimMin")) {
            // LimMin alone switches the limits on; the other three attributes just store their
            // value.
            hinge.hasLimits = true;
            hinge.limits.lower = StringToFloat(value);
        } else if (Is(name, "LimMax")) {
            hinge.limits.upper = StringToFloat(value);
        } else if (Is(name, "FlipLimMin")) {
            hinge.flippedLimits.lower = StringToFloat(value);
        } else if (Is(name, "FlipLimMax")) {
            hinge.flippedLimits.upper = StringToFloat(value);
        }
    }
};

bool PrimitiveReader::AddField(const RefPointer<ConnectionField>& field) {
    // The place can't rule out a field within a Custom2DField, as that element opens none. A
    // customField that is still set shows it.
    if (!field || customField) {
        Stop();
        // Callers that go on using the field must check this answer, since the field may be null.
        return false;
    }
    GetBone().connectionFields.PushBack(field);
    return true;
}

// Shared by both kinds of grid. Answers null for sizes out of range or too many cells, which
// AddField turns into a failure.
RefPointer<ConnectionFieldPlanar> PrimitiveReader::MakePlanarField(Attributes attributes) {
    const FieldAttributes read(attributes);
    // This check comes before the multiplication below, which then stays within 1025 * 1025 =
    // 1050625 and can't overflow.
    if (read.width < 0 || read.width > LargestGrid || read.height < 0 || read.height > LargestGrid)
        return nullptr;
    // A grid has one more point than its size each way: width 4 and height 2 make 5 * 3 = 15
    // cells. Three grids of the largest size fit the limit, a fourth doesn't.
    cellCount += (read.width + 1) * (read.height + 1);
    if (cellCount > MostCells)
        return nullptr;
    return CreatePlanarConnectionField(read.frame, read.type, read.width, read.height);
}

void PrimitiveReader::StartSimple2DField(Attributes attributes) {
    AddField(MakePlanarField(attributes));
}

void PrimitiveReader::StartCustom2DField(Attributes attributes) {
    const auto field = MakePlanarField(attributes);
    if (!AddField(field))
        return;
    // Set only after AddField, which would refuse the field otherwise. The bone's list holds the
    // reference that keeps this plain pointer valid until OnEnd.
    customField = field.Get();
    BeginText();
}

void PrimitiveReader::StartHinge(Attributes attributes) {
    const FieldAttributes read(attributes);
    AddField(CreateHingeConnectionField(read.frame, read.type, read.hinge));
}

void PrimitiveReader::StartAxel(Attributes attributes) {
    const FieldAttributes read(attributes);
    AddField(CreateAxleConnectionField(read.frame, read.type, read.line));
}

void PrimitiveReader::StartSlider(Attributes attributes) {
    const FieldAttributes read(attributes);
    AddField(CreateSliderConnectionField(read.frame, read.type, read.line));
}

void PrimitiveReader::StartRail(Attributes attributes) {
    const FieldAttributes read(attributes);
    AddField(CreateRailConnectionField(read.frame, read.type, read.line.length));
}

void PrimitiveReader::StartFixed(Attributes attributes) {
    const FieldAttributes read(attributes);
    AddField(CreateFixedConnectionField(read.frame, read.type, read.axes));
}

void PrimitiveReader::StartBall(Attributes attributes) {
    const FieldAttributes read(attributes);
    const auto ball = CreateBallConnectionField(read.frame, read.type);
    // The attribute matters to flexible balls alone. Others keep what CreateBallConnectionField
    // gave them.
    if (!AddField(ball) || !ball->IsFlexible() || !read.flexAttributes)
        return;
    // Three angles in degrees and two stiffnesses. What the list lacks stays as a ball has it.
    ConnectionFieldBall::FlexSettings flex;
    // The defaults are turned into degrees, so that they can stand in one list with the numbers of
    // the file.
    float angles[3] = {flex.lowerLimit * 180 / Pi, flex.upperLimit * 180 / Pi, flex.swingLimit * 180 / Pi};
    float numbers[5] = {angles[0], angles[1], angles[2], flex.angularStiffness, flex.swingStiffness};
    // The answer is ignored on purpose, because a short list is allowed. "10,20" replaces the
    // first two angles, and the other three numbers keep their defaults.
    ReadFloats(read.flexAttributes, numbers, 5);
    ball->SetFlex({numbers[0] * Pi / 180, numbers[1] * Pi / 180, numbers[2] * Pi / 180, numbers[3], numbers[4]});
}

// Each cell is "type:capacity" or "type:capacity:flags:group", row by row, with commas between them.
bool PrimitiveReader::ReadCells(ConnectionFieldPlanar& field) const {
    // `at` is the reading position that both helpers move on. They leave it in place when what
    // they look for isn't there.
    const char *at = text.begin(), *end = text.end();
    // Numbers beyond a byte read as the largest one.
    const auto readByte = [&](unsigned& value) {
        const char* stop = at;
        value = static_cast<unsigned>(ParseBits(at, end, stop, 10, 8));
        const bool isNumber = stop != at;
        at = stop;
        return isNumber;
    };
    const auto skip = [&](char separator) {
        const bool isThere = at != end && *at == separator;
        at += isThere;
        return isThere;
    };
    // Both limits are included, as a grid of width 2 and height 1 has 3 * 2 = 6 cells.
    for (int row = 0; row <= field.GetHeight(); ++row)
        for (int column = 0; column <= field.GetWidth(); ++column) {
            // A comma is due before each cell but the first.
            if ((row != 0 || column != 0) && !skip(','))
                return false;
            unsigned type, capacity, flags = 0, group = 0;
            if (!readByte(type) || !skip(':') || !readByte(capacity))
                return false;
            // Flags and group come together or not at all: "2:4" and "2:4:1:3" are cells, "2:4:1"
            // isn't.
            if (skip(':') && (!readByte(flags) || !skip(':') || !readByte(group)))
                return false;
            if (!field.SetCustomCell(column, row, type, capacity, flags, group))
                return false;
        }
    while (at != end && IsSpace(*at))
        ++at;
    // After the last cell only white space may follow, up to the end or a comma. What stands
    // behind that comma isn't read.
    return at == end || *at == ',';
}

// Sets the number of faces and which face lends each its material. With four faces the table "0,0"
// becomes 0, 0, 2, 3: the second face takes the material of the first, and the last two keep their
// own.
void PrimitiveReader::StartDecoration(Attributes attributes) {
    const char* table = "";
    // Without a "faces" attribute the count stays as it was.
    int faces = static_cast<int>(primitive.faceCount);
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "faces"))
            faces = ToInt(value);
        else if (Is(name, "subMaterialRedirectLookupTable"))
            table = value;
    });
    if (faces < 0 || faces > MostFaces) {
        Stop();
        return;
    }
    primitive.faceCount = static_cast<unsigned>(faces);
    auto& redirects = primitive.subMaterialRedirectLookupTable;
    // One more than there are faces is enough to see that the table is wrong.
    for (const char* end = table; *table && redirects.Size() <= primitive.faceCount; table = *end ? end + 1 : end) {
        const unsigned face = ParseLongA(table, &end);
        // Text that isn't a number ends the table; the faces left over are filled in below.
        if (end == table)
            break;
        redirects.PushBack(face);
    }
    // Five entries for four faces fail the file, whereas fewer are fine.
    if (redirects.Size() > primitive.faceCount) {
        Stop();
        return;
    }
    // What the table doesn't name keeps its own material.
    while (redirects.Size() < primitive.faceCount)
        redirects.PushBack(redirects.Size());
}

void PrimitiveReader::StartPath(Attributes attributes) {
    Primitive::Path path;
    // Overrides the default of 1, so that a path without a type is refused below.
    path.kind = 0;
    // Reset because it still holds the count of the previous path.
    pointCount = 0;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "type"))
            path.kind = ToInt(value);
        else if (Is(name, "points"))
            pointCount = ToInt(value);
    });
    if ((path.kind != 1 && path.kind != 2) || pointCount < 2 || pointCount > MostPathPoints) {
        Stop();
        return;
    }
    // The path is added without its points. OnEnd fills in the last one of the list when its text
    // is complete.
    primitive.paths.PushBack(std::move(path));
    BeginText();
}

// Three numbers a point; one character follows each number, the last one too.
bool PrimitiveReader::ReadPoints(Primitive::Path& path) const {
    const char *at = text.begin(), *end = text.end();
    path.points.Clear();
    for (int i = 0; i < pointCount; ++i) {
        Vector3 point;
        for (int axis = 0; axis < 3; ++axis) {
            const char* stop = at;
            point.Data()[axis] = ParseRealFloat(at, end, stop);
            // Fails on a missing number and also on one that ends the text. Two points read from
            // "0,0,0,1,0,0," but not without the last comma.
            if (stop == at || stop == end)
                return false;
            // Steps over the character after the number, whatever it is.
            at = stop + 1;
        }
        path.points.PushBack(point);
    }
    return true;
}

// This and the camera go to the catalogue entry, not to the primitive.
void PrimitiveReader::StartDefaultOrientation(Attributes attributes) {
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* name, const char* value) { placement.Take(name, value); });
    brick.defaultOrientation = placement.Get();
}

void PrimitiveReader::StartDefaultCamera(Attributes attributes) {
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "lat"))
            brick.cameraLatitude = StringToFloat(value);
        else if (Is(name, "lon"))
            brick.cameraLongitude = StringToFloat(value);
    });
}

// Makes the bone the current one, so that the elements up to its end tag fill it. Without an id it
// is bone 0, which exists already.
void PrimitiveReader::StartBone(Attributes attributes) {
    int boneId = 0;
    int connection[3] = {};
    PlacementAttributes placement;
    bool isValid = true;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "boneId"))
            boneId = ToInt(value);
        else if (Is(name, "flexCheckConnection"))
            isValid = ReadList(value, connection, 3, 0, [](const char* start, const char** end) {
                return static_cast<int>(ParseLongA(start, end));
            });
        else
            placement.Take(name, value);
    });
    if (!isValid || boneId < 0 || boneId > LastBone) {
        Stop();
        return;
    }
    // Bones may come in any order. Id 3 as the first makes four bones, and those before it keep
    // their defaults until their own elements are read.
    const unsigned count = static_cast<unsigned>(boneId) + 1;
    if (primitive.bones.Size() < count)
        primitive.bones.Resize(count);
    if (primitive.inverseBoneTransforms.Size() < count)
        primitive.inverseBoneTransforms.Resize(count);
    // Taken after the resizing, which may move the bones.
    Primitive::Bone& bone = primitive.bones[boneId];
    bone.transform = placement.Get();
    std::copy_n(connection, 3, bone.flexCheckConnection);
    // The inverse is worked out once here. A transform that has none, such as one that flattens
    // space, fails the file.
    if (!primitive.inverseBoneTransforms[boneId].Invert(bone.transform))
        Stop();
    currentBone = boneId;
}

// Each attribute becomes an entry under its own name; a later one of the same name replaces the
// earlier.
void PrimitiveReader::StartAnnotation(Attributes attributes) {
    ForEachAttribute(
        attributes, [&](const char* name, const char* value) { primitive.attributes[String(name)] = FromUTF8(value); });
}

// Describes the open bone, or bone 0 outside of one. Failures are gathered over all attributes and
// stop the file at the end.
void PrimitiveReader::StartPhysicsAttributes(Attributes attributes) {
    Primitive::Bone& bone = GetBone();
    bool isValid = true;
    ForEachAttribute(attributes, [&](const char* name, const char* value) {
        if (Is(name, "inertiaTensor")) {
            float tensor[9];
            isValid &= ReadFloats(value, tensor, 9);
            // Puts three rows of three into a matrix with rows of four: number 3 goes to m[4],
            // number 8 to m[10]. After a failed read the rest of `tensor` is unset, so nothing is
            // copied.
            for (int i = 0; isValid && i < 9; ++i)
                bone.inertiaTensor.m[i / 3 * 4 + i % 3] = tensor[i];
        } else if (Is(name, "centerOfMass")) {
            isValid &= ReadFloats(value, bone.centerOfMass.Data(), 3);
        } else if (Is(name, "mass")) {
            bone.mass = StringToFloat(value);
        } else if (Is(name, "frictionType")) {
            bone.frictionType = ToInt(value);
        }
    });
    if (!isValid)
        Stop();
}
}
