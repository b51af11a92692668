#pragma once
#include "Workshop/Pieces.h"
#include <map>
#include <string>

namespace PLOQ::Workshop {
// One place where other bricks attach: an element under "Connectivity" in the design's file.
struct Connection {
    std::string element;
    Placement frame;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::string cells; // of a "Custom2DField"
};

struct CollisionVolume {
    enum class Kind { Box, Sphere, Capsule } kind = Kind::Box;
    Vec size; // a box's half sides; a sphere's radius; a capsule's length and radius, along x from its place
    Placement frame;
};

// A part that moves as one. Most designs have a single bone, at the origin.
struct Bone {
    Vec place;
    std::vector<CollisionVolume> volumes;
    std::vector<Connection> connections;
    // Flexible designs: the bone that this one hangs on, and the numbers of the two ball joints that meet there.
    int parent = 0, ownJoint = 0, parentJoint = 0;
};

struct StiffShape {
    Box bounds;
    std::shared_ptr<const InsideTest> inside;
    std::size_t bone;
};

// All that a description tells about a design.
struct Design {
    int id = 0;
    std::string name;
    std::map<std::string, std::string> annotations;
    Solid skin;                // what people see
    Solid attached;            // seen too: knobs and tubes, which only touch the skin and have no say in collisions
    std::vector<Piece> pieces; // of all that is attached
    Solid bumper;              // what other bricks bump into
    std::vector<Bone> bones{1};
    // Of a flexible design: end pieces and links, which move with one bone each. All else bends softly.
    std::vector<StiffShape> stiffShapes;
    std::vector<double> camera; // latitude and longitude, or empty for the usual ones

    // Makes a shape that is no longer than three bones stiff, on the bone nearest to its middle.
    void NoteShape(const Solid&);
    // The first one that the place is in or on, or null.
    const StiffShape* FindStiffShape(Vec place) const;
    // That of the stiff shape there, or else the nearest.
    std::size_t FindBone(Vec place) const;
    // To the bone of its place; its frame is the design's.
    void AddVolume(CollisionVolume);
};

// The boxes that stand for a solid when bricks bump into each other, each a little inside it.
std::vector<CollisionVolume> MakeCollisionBoxes(const Solid&);

// "0.8", never "0.80000001": shortest text of the number in single precision.
std::string NumberText(double);
// An attribute of an XML element, with a blank in front.
std::string XMLAttribute(const std::string& name, const std::string& value);
std::string XMLAttribute(const std::string& name, double value);

// The design's file for the folder "Primitives".
std::string WritePrimitiveFile(const Design&, const Skin&);
// The bytes of the geometry file of one of its meshes.
std::string WriteGeometryFile(const Mesh&, const Design&);
}
