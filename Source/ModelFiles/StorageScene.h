#pragma once
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
// A model in the shape of the older formats: models of groups of parts, where assemblies and flexible elements are mere
// attributes of parts. It lives for one load or one save; ModelLoaderStorageScene and ModelSaverStorageScene convert it
// from and to a StorageScene2, which is all that the rest of the program sees.
class StorageScene : public Object {
public:
    class Part;

    // Files that name a surface beyond it are refused.
    static constexpr unsigned LastSurface = 255;

    // Parts that the catalogue sells as one brick.
    class Assembly : public Object {
    public:
        unsigned designID = 0;
        BasicArray<Part*> parts;
    };
    // An element whose shape is given by several control points, each of which is a part here.
    class Flex : public Object {
    public:
        unsigned designID = 0;
        // By control point; null where the file gave none.
        BasicArray<Part*> parts;
    };
    struct Decoration {
        unsigned surfaceID = 0;
        unsigned decorationID = 0;
    };

    class Part : public Object {
    public:
        String name;
        unsigned designID = 0;
        String itemNos;
        BasicArray<Decoration> decorations;
        // By surface; 0 means that the surface looks like the body.
        BasicArray<unsigned> materials;
        // Inside the group.
        Matrix3D transformation;
        RefPointer<Assembly> assembly;
        RefPointer<Flex> flex;
    };

    // A group of parts that moves as one body. It has nothing to do with the groups that the user makes.
    class Rigid : public Object {
    public:
        String name;
        Matrix3D transformation;
        BasicArray<RefPointer<Part>> parts;
    };
    struct Joint {
        struct Side {
            RefPointer<Rigid> rigid;
            Vector3 a = {0, 1, 0};
            Vector3 z = {0, 0, 1};
            Vector3 t;
        };
        String name;
        Side sides[2];
        int type = StorageScene2::Joint::Ball;
    };
    struct Model {
        String name;
        BasicArray<RefPointer<Rigid>> rigids;
        BasicArray<Joint> joints;
    };

    struct BIPart {
        RefPointer<Part> part;
        bool exploded = false;
        Matrix3D transformation; // only when exploded
    };
    class BIStep : public Object {
    public:
        String name;
        BasicArray<BIPart> parts;
        RefPointer<StorageScene2::Camera> camera;
        BasicArray<RefPointer<BIStep>> children;
        bool exploded = false;
        Vector3 a;
    };
    struct BI {
        String name;
        RefPointer<StorageScene2::Camera> camera;
        BasicArray<RefPointer<BIStep>> steps;
    };

    String name;
    BasicArray<RefPointer<StorageScene2::Camera>> cameras;
    BasicArray<Model> models;
    BasicArray<BI> bis;
    BasicArray<StorageScene2::Meta> metas;
    RefPointer<StorageScene2::Camera> sceneCamera;
};
}
