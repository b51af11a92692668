/*
 * Writes a finished design as the text of its primitive file and the bytes of its geometry files,
 * and decides which bone a place belongs to. Designs with one bone are written as a single body;
 * those with more get a "Flex" element and weights that say how the skin follows the bones.
 * FindStiffShape settles both: a place in a stiff shape goes with that shape's bone alone, any
 * other place goes by distance. So the bones must be set before shapes are noted, and the shapes
 * noted before volumes are added or files written.
 */
#include "Workshop/Design.h"
#include <algorithm>
#include <charconv>
#include <cstring>

namespace PLOQ::Workshop {
static std::size_t FindNearest(const std::vector<Bone>& bones, Vec place) {
    const auto isNearer = [&](const Bone& a, const Bone& b) {
        // The small margin makes bones at practically the same distance equal, and min_element
        // then returns the first. Rounding errors thus don't decide. There must be at least one
        // bone.
        return Length(a.place - place) < Length(b.place - place) - 1e-9;
    };
    return std::min_element(bones.begin(), bones.end(), isNearer) - bones.begin();
}

void Design::NoteShape(const Solid& shape) {
    if (bones.size() < 2)
        return;
    // The first two bones stand for the spacing and direction of all. The test below compares the
    // length of the shape's box along that direction with three spacings: with bones 0.5 apart
    // along x, a shape up to 1.5 long in x is stiff, and a longer one is left to bend.
    const Vec stride = bones[1].place - bones[0].place;
    const Box bounds = shape.GetBounds();
    const Vec size = bounds.Size();
    if (std::abs(size.x * stride.x) + std::abs(size.y * stride.y) + std::abs(size.z * stride.z) <=
        3 * Dot(stride, stride))
        stiffShapes.push_back({bounds, std::make_shared<InsideTest>(shape), FindNearest(bones, bounds.Centre())});
}

// The pointer leads into `stiffShapes` and is no longer valid once NoteShape adds another. Where
// shapes overlap, the one noted first wins.
const StiffShape* Design::FindStiffShape(Vec place) const {
    constexpr double near = 0.001;
    for (const StiffShape& shape : stiffShapes) {
        // A cheap test first: places outside the ball around the shape's box are skipped, which
        // saves up to 27 inside tests.
        if (Length(place - shape.bounds.Centre()) > Length(shape.bounds.Size()) / 2 + near)
            continue;
        // Corners of the skin lie on it, so all around them is tried.
        for (const double x : {0.0, -near, near})
            for (const double y : {0.0, -near, near})
                for (const double z : {0.0, -near, near})
                    if (shape.inside->IsInside(place + Vec{x, y, z}))
                        return &shape;
    }
    return nullptr;
}

std::size_t Design::FindBone(Vec place) const {
    const StiffShape* const shape = FindStiffShape(place);
    return shape ? shape->bone : FindNearest(bones, place);
}

void Design::AddVolume(CollisionVolume volume) {
    Bone& bone = bones[FindBone(volume.frame.origin)];
    // Bones are moved but not turned against the design, so subtracting the place is enough. For a
    // single bone at the origin nothing changes.
    volume.frame.origin = volume.frame.origin - bone.place;
    bone.volumes.push_back(volume);
}

std::string NumberText(double value) {
    // Rounding to six decimals first removes the noise of calculations: 0.30000000000000004
    // becomes 0.3, and 0.0000001 becomes 0.
    const float rounded = static_cast<float>(std::round(value * 1e6) / 1e6);
    if (rounded == 0)
        return "0"; // never "-0"
    char text[40];
    return {text, std::to_chars(text, text + sizeof text, rounded).ptr};
}

// Names come from people: "&" and quotes may be in them.
std::string XMLAttribute(const std::string& name, const std::string& value) {
    std::string text = " " + name + "=\"";
    // The value stands in double quotes, so single quotes and ">" may stay as they are. The name
    // is written unchanged.
    for (char c : value)
        text += c == '&' ? std::string("&amp;") : c == '<' ? "&lt;" : c == '"' ? "&quot;" : std::string(1, c);
    return text + '"';
}
std::string XMLAttribute(const std::string& name, double value) {
    return XMLAttribute(name, NumberText(value));
}

static std::string PlacementAttributes(const Placement& placement) {
    Vec axis;
    double degrees;
    placement.GetTurn(axis, degrees);
    std::string text;
    // Without a turn the angle and its axis are left out; the place is written in any case.
    if (degrees != 0)
        text += XMLAttribute("angle", degrees) + XMLAttribute("ax", axis.x) + XMLAttribute("ay", axis.y) +
                XMLAttribute("az", axis.z);
    return text + XMLAttribute("tx", placement.origin.x) + XMLAttribute("ty", placement.origin.y) +
           XMLAttribute("tz", placement.origin.z);
}

static std::string BoxElement(const char* parent, const Box& box) {
    return std::string("<") + parent + "><AABB" + XMLAttribute("minX", box.low.x) + XMLAttribute("minY", box.low.y) +
           XMLAttribute("minZ", box.low.z) + XMLAttribute("maxX", box.high.x) + XMLAttribute("maxY", box.high.y) +
           XMLAttribute("maxZ", box.high.z) + "/></" + parent + ">\n";
}

// Writes what a bone and a body without bones have in common: bounds, collision volumes,
// connections and mass. All places in it are seen from the bone.
static std::string BoneContent(const Bone& bone, const Box& box, double mass, Vec centre,
                               const double (&inertia)[3][3]) {
    std::string text = BoxElement("Bounding", box) + "<Collision>\n";
    for (const CollisionVolume& volume : bone.volumes) {
        switch (volume.kind) {
        case CollisionVolume::Kind::Box:
            text += "<Box" + XMLAttribute("sX", volume.size.x) + XMLAttribute("sY", volume.size.y) +
                    XMLAttribute("sZ", volume.size.z);
            break;
        case CollisionVolume::Kind::Sphere: text += "<Sphere" + XMLAttribute("radius", volume.size.x); break;
        case CollisionVolume::Kind::Capsule:
            text += "<Capsule" + XMLAttribute("length", volume.size.x) + XMLAttribute("radius", volume.size.y);
            break;
        }
        text += PlacementAttributes(volume.frame) + "/>\n";
    }
    text += "</Collision>\n<Connectivity>\n";
    for (const Connection& connection : bone.connections) {
        text += "<" + connection.element;
        for (const auto& [name, value] : connection.attributes)
            text += XMLAttribute(name, value);
        text += PlacementAttributes(connection.frame);
        // A connection without cells closes itself; otherwise the cells stand between its tags as
        // they are.
        text += connection.cells.empty() ? "/>\n" : ">" + connection.cells + "</" + connection.element + ">\n";
    }
    text += "</Connectivity>\n<PhysicsAttributes inertiaTensor=\"";
    for (int i = 0; i < 9; ++i)
        text += (i ? "," : "") + NumberText(inertia[i / 3][i % 3]);
    text += "\" centerOfMass=\"" + NumberText(centre.x) + "," + NumberText(centre.y) + "," + NumberText(centre.z) + '"';
    return text + XMLAttribute("mass", mass) + " frictionType=\"0\"/>\n";
}

// The places of the skin that go with a bone, seen from it, and its joints: the scene looks for partners only
// among those whose boxes come near each other.
static Box ShareOf(const Bone& bone, const Design& design, const Skin& skin) {
    Box share;
    for (const Connection& connection : bone.connections)
        share.Add(connection.frame.origin);
    for (const Mesh& mesh : skin.surfaces)
        for (const Vec place : mesh.positions) {
            const StiffShape* const shape = design.FindStiffShape(place);
            const Bone& owner = design.bones[design.FindBone(place)];
            // A soft place halfway between two bones counts for both, so that their boxes meet
            // without a gap. A place in a stiff shape counts for its own bone alone, however near
            // another one is.
            if (&owner == &bone || (!shape && Length(place - bone.place) <= Length(place - owner.place) + 1e-6))
                share.Add(place - bone.place);
        }
    return share;
}

static std::string FlexElement(const Design& design, const Skin& skin) {
    std::string text = "<Flex>\n";
    // The bones share the mass equally, whatever part of the skin goes with them.
    const double mass = skin.volume / static_cast<double>(design.bones.size());
    for (std::size_t i = 0; i < design.bones.size(); ++i) {
        const Bone& bone = design.bones[i];
        const Box box = ShareOf(bone, design, skin);
        // The values off the diagonal stay 0. With mass 3 and a box of 1 by 1 by 1, the squared
        // diagonal is 3 and each axis gets 0.1 * 3 * 3 / 3 = 0.3.
        double inertia[3][3] = {};
        for (int axis = 0; axis < 3; ++axis) // of a ball as wide as the box's diagonal
            inertia[axis][axis] = 0.1 * mass * Dot(box.Size(), box.Size()) / 3;
        text += "<Bone" + XMLAttribute("boneId", std::to_string(i)) +
                XMLAttribute("flexCheckConnection", std::to_string(bone.parent) + "," + std::to_string(bone.ownJoint) +
                                                        "," + std::to_string(bone.parentJoint)) +
                PlacementAttributes(Placement::At(bone.place)) + ">\n" +
                BoneContent(bone, box, mass, box.Centre(), inertia) + "</Bone>\n";
    }
    return text + "</Flex>\n";
}

// The bounds at the top cover the whole skin in the design's frame, for flexible designs too.
// `skin` must be made from the same design.
std::string WritePrimitiveFile(const Design& design, const Skin& skin) {
    Box box;
    for (const Mesh& mesh : skin.surfaces)
        for (const Vec place : mesh.positions)
            box.Add(place);
    std::string text = "<PLOQPrimitive versionMajor=\"1\" versionMinor=\"0\">\n<Annotations>\n";
    text += "<Annotation" + XMLAttribute("designname", design.name) + "/>\n";
    for (const auto& [name, value] : design.annotations)
        text += "<Annotation" + XMLAttribute(name, value) + "/>\n";
    text += "</Annotations>\n" + BoxElement("GeometryBounding", box);
    text += design.bones.size() > 1 ? FlexElement(design, skin)
                                    : BoneContent(design.bones[0], box, skin.volume, skin.centreOfMass, skin.inertia);
    // Surfaces take the colour of the body until they get one of their own.
    text += "<Decoration faces=\"" + std::to_string(skin.surfaces.size()) + "\" subMaterialRedirectLookupTable=\"0";
    // One entry for each surface; the first is written above. Three surfaces give "0,0,0".
    for (std::size_t i = 1; i < skin.surfaces.size(); ++i)
        text += ",0";
    text += "\"/>\n";
    if (!skin.edgeLines.empty()) {
        text += "<Paths>\n";
        // A comma follows each number, the last one too, so a line of two points has six numbers
        // and six commas.
        for (const std::vector<Vec>& line : skin.edgeLines) {
            text += "<Path type=\"1\" points=\"" + std::to_string(line.size()) + "\">";
            for (const Vec place : line)
                for (int axis = 0; axis < 3; ++axis)
                    text += NumberText(Axis(place, axis)) + ",";
            text += "</Path>\n";
        }
        text += "</Paths>\n";
    }
    // The camera is either empty or holds both numbers.
    if (!design.camera.empty())
        text +=
            "<DefaultCamera" + XMLAttribute("lat", design.camera[0]) + XMLAttribute("lon", design.camera[1]) + "/>\n";
    return text + "</PLOQPrimitive>\n";
}

namespace {
class Bytes {
public:
    // Puts the lowest byte first on any machine, as it shifts the value instead of copying its
    // memory. The overloads take exact types: an int or a double would fit two of them and doesn't
    // compile without a cast.
    void Add(std::uint32_t value) {
        for (int i = 0; i < 4; ++i)
            text += static_cast<char>(value >> (8 * i) & 0xff);
    }
    void Add(float value) {
        std::uint32_t bits;
        std::memcpy(&bits, &value, 4);
        Add(bits);
    }
    void Add(Vec v) {
        for (int axis = 0; axis < 3; ++axis)
            Add(static_cast<float>(Axis(v, axis)) + 0.0f);
    }
    template <class Values> void AddAll(const Values& values) {
        for (const auto& value : values)
            Add(value);
    }
    std::string text;
};
}

// By how much each bone takes a place of the skin along.
static std::vector<std::pair<int, double>> WeightsOf(const Design& design, Vec place) {
    if (const StiffShape* const shape = design.FindStiffShape(place))
        return {std::pair(static_cast<int>(shape->bone), 1.0)};
    std::vector<std::pair<double, int>> byDistance;
    for (std::size_t i = 0; i < design.bones.size(); ++i)
        byDistance.emplace_back(Length(place - design.bones[i].place), static_cast<int>(i));
    std::partial_sort(byDistance.begin(), byDistance.begin() + 2, byDistance.end());
    const auto& [nearest, second] = std::pair(byDistance[0], byDistance[1]);
    const Vec from = design.bones[nearest.second].place, towards = design.bones[second.second].place - from;
    // How far the place lies on the way from the nearest bone to the second. With bones at x = 0
    // and x = 1, a place at 0.25 gets 0.75 and 0.25. Places beyond the end of the row are clamped
    // to 0 and follow the nearest bone alone.
    const double share = std::clamp(Dot(place - from, towards) / Dot(towards, towards), 0.0, 1.0);
    if (share < 1e-6)
        return {{nearest.second, 1}};
    return {{nearest.second, 1 - share}, {second.second, share}};
}

// Writes a mark, the size in bytes and then a record for each range. The records are gathered in a
// list of their own first, because their size stands in front of them.
static void AddPieces(Bytes& bytes, const Mesh& mesh, const Design& design) {
    constexpr std::uint32_t piecesMark = 1;
    Bytes list;
    const Piece body;
    for (std::size_t i = 0; i < mesh.ranges.size(); ++i) {
        // The first range is the body, which has no entry in the design's pieces, so range i
        // belongs to piece i - 1. The ranges must therefore keep the order of the pieces.
        const Piece& piece = i == 0 ? body : design.pieces[i - 1];
        const auto& cells = (mesh.ranges[i].isAlwaysSeen ? body : piece).cells;
        for (const std::size_t number : {std::size_t(piece.kind), mesh.ranges[i].vertexCount, mesh.ranges[i].indexCount,
                                         std::size_t(piece.connection), cells.size()})
            list.Add(static_cast<std::uint32_t>(number));
        list.AddAll(cells);
    }
    bytes.Add(piecesMark);
    bytes.Add(static_cast<std::uint32_t>(list.text.size()));
    bytes.text += list.text;
}

// The order of the blocks is the format itself: a reader finds them by the counts and flags at the
// front, so nothing may be moved.
std::string WriteGeometryFile(const Mesh& mesh, const Design& design) {
    const bool isFlexible = design.bones.size() > 1;
    constexpr std::uint32_t hasTexture = 1, hasNormals = 2, hasWeights = 4, hasPieces = 8, hasEdges = 0x10,
                            hasAverageNormals = 0x20;
    Bytes bytes;
    bytes.Add(0x42473031u); // "10GB"
    bytes.Add(static_cast<std::uint32_t>(mesh.positions.size()));
    bytes.Add(static_cast<std::uint32_t>(mesh.indices.size()));
    // The flags say which blocks follow and must agree with the conditions further down. A flag
    // without its block, or the reverse, would shift all that comes after it.
    bytes.Add(hasNormals | hasEdges | hasAverageNormals | (mesh.textureCoordinates.empty() ? 0 : hasTexture) |
              (isFlexible ? hasWeights : 0) | (mesh.ranges.empty() ? 0 : hasPieces));
    bytes.AddAll(mesh.positions);
    bytes.AddAll(mesh.normals);
    for (const std::array<float, 2>& place : mesh.textureCoordinates)
        bytes.AddAll(place);
    bytes.AddAll(mesh.indices);
    bytes.Add(static_cast<std::uint32_t>(mesh.edges.size()));
    bytes.AddAll(mesh.edges);
    bytes.AddAll(mesh.edgeEntries);
    // The average normals, which the format asks for and our shaders do without.
    bytes.Add(1u);
    bytes.Add(Up);
    bytes.AddAll(std::vector<std::uint32_t>(mesh.indices.size()));
    // For each place a list: the number of bones, then bone and weight in pairs. Offsets count
    // bytes from the start of the lists; a first place with two bones takes 4 + 2 * 8 = 20 bytes,
    // so the second starts at 20.
    if (isFlexible) {
        Bytes lists;
        std::vector<std::uint32_t> offsets;
        for (const Vec place : mesh.positions) {
            offsets.push_back(static_cast<std::uint32_t>(lists.text.size()));
            const auto weights = WeightsOf(design, place);
            lists.Add(static_cast<std::uint32_t>(weights.size()));
            for (const auto& [bone, weight] : weights) {
                lists.Add(static_cast<std::uint32_t>(bone));
                lists.Add(static_cast<float>(weight));
            }
        }
        // The size goes in front of the lists and the offsets behind them, one for each place, so
        // these need no count.
        bytes.Add(static_cast<std::uint32_t>(lists.text.size()));
        bytes.text += lists.text;
        bytes.AddAll(offsets);
    }
    if (!mesh.ranges.empty())
        AddPieces(bytes, mesh, design);
    // A member isn't moved out by itself on return, so without std::move the whole text would be
    // copied.
    return std::move(bytes.text);
}
}
