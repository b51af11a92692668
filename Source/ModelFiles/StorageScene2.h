#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
// A model as its file holds it, between the file and the scene: bricks made of parts made of bones, and what binds them
// together. Every reader fills one and every writer starts from one.
//
// Records name each other by reference; the numbers of a file exist only while it is read or written. A brick owns its
// parts and a part its bones; the pointers back are plain, so nothing keeps itself alive.
class StorageScene2 : public Object {
public:
    struct Attribute {
        String key, value;
    };
    struct Behavior {
        String name;
        BasicArray<Attribute> attributes;
    };
    // A free record of the file, such as "BrickSet" or "Brand".
    struct Meta {
        struct Attribute {
            String key, value;
        };
        BasicArray<Attribute> attributes;
        String name;
        String text;

        // The value of the first attribute with exactly this key, or null.
        const String* FindAttribute(const String& key) const;
    };

    class Camera : public Object {
    public:
        String name;
        float distance = 0;
        Matrix3D transformation;
        float fieldOfView = 80; // degrees
        bool orthographic = false;
    };

    class Part;
    class Brick;

    class Bone : public Object {
    public:
        Matrix3D transformation;
        Part* part = nullptr;
        BasicArray<Behavior> behaviors;
    };

    class Part : public Object {
    public:
        explicit Part(unsigned design) : designID(design) {}

        unsigned designID;
        // By surface; entry 0 is the body.
        BasicArray<unsigned> materials;
        // By surface; entry 0 is always 0, because the body carries none. Empty without decorations.
        BasicArray<unsigned> decorations;
        Brick* brick = nullptr;
        BasicArray<RefPointer<Bone>> bones;
        BasicArray<Behavior> behaviors;
    };

    class Brick : public Object {
    public:
        explicit Brick(unsigned design) : designID(design) {}

        unsigned designID;
        String itemNos;
        BasicArray<RefPointer<Part>> parts;
        BasicArray<Behavior> behaviors;
    };

    // Bones that move as one body.
    class Rigid : public Object {
    public:
        Matrix3D transformation;
        BasicArray<RefPointer<Bone>> bones;
    };
    struct Joint {
        enum Type { Hinge = 0, Ball = 1 };
        // The joint as one of its two bodies sees it: its axis, the direction of angle 0 and its place.
        struct Side {
            RefPointer<Rigid> rigid;
            Vector3 a = {0, 1, 0};
            Vector3 z = {0, 0, 1};
            Vector3 t;
        };
        String name;
        Side sides[2];
        int type = Ball;
    };
    struct RigidSystem {
        BasicArray<RefPointer<Rigid>> rigids;
        BasicArray<Joint> joints;
    };

    // Parts that the user has put together.
    class Group : public Object {
    public:
        String name;
        Matrix3D transformation;
        Vector3 pivot;
        // An entry is null when the file named a part that it doesn't define.
        BasicArray<RefPointer<Part>> parts;
        BasicArray<Behavior> behaviors;
        BasicArray<RefPointer<Group>> groups;
    };
    struct GroupSystem {
        BasicArray<RefPointer<Group>> groups;
    };

    class BIEvent : public Object {
    public:
        enum Type { Step = 0, Camera = 1, Part = 2 };
        explicit BIEvent(Type eventType) : type(eventType) {}
        const Type type;
    };
    class BIStep : public BIEvent {
    public:
        BIStep() : BIEvent(Step) {}
        String name;
        BasicArray<RefPointer<BIEvent>> children;
        bool exploded = false;
        Vector3 a; // only when exploded
    };
    class BICamera : public BIEvent {
    public:
        explicit BICamera(StorageScene2::Camera* shown) : BIEvent(Camera), camera(shown) {}
        RefPointer<StorageScene2::Camera> camera;
    };
    class BIPart : public BIEvent {
    public:
        explicit BIPart(StorageScene2::Part* placed) : BIEvent(Part), part(placed) {}
        RefPointer<StorageScene2::Part> part;
        bool exploded = false;
        Matrix3D transformation; // only when exploded
    };
    // One set of building instructions.
    struct BI {
        String name;
        BasicArray<RefPointer<BIEvent>> events;
    };

    void Clear();
    // The first one with exactly this name, or null.
    const Meta* FindMeta(const String& name) const;
    Meta* FindMeta(const String& name);

    String name;
    BasicArray<RefPointer<Camera>> cameras;
    BasicArray<RefPointer<Brick>> bricks;
    BasicArray<RigidSystem> rigidSystems;
    BasicArray<GroupSystem> groupSystems;
    BasicArray<BI> buildingInstructions;
    BasicArray<Meta> metas;
    // The one that the model is shown with: null or one of `cameras`.
    RefPointer<Camera> camera;
    BasicArray<Behavior> behaviors;
};

// Makes room for `index`, with zeros in between: for the lists by surface.
template <class Value> Value& GrowTo(BasicArray<Value>& list, unsigned index) {
    if (list.Size() <= index)
        list.Resize(index + 1);
    return list[index];
}
}
