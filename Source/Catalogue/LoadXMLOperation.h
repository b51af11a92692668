#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Foundation/Operation.h"

namespace PLOQ {
// Reads the description of one design on a worker of the operation pool.
class BrickDatabase::LoadXMLOperation : public Operation {
public:
    // What the file says for the catalogue entry rather than for the primitive.
    struct View {
        Matrix3D defaultOrientation;
        float cameraLatitude = DefaultCameraLatitude;
        float cameraLongitude = DefaultCameraLongitude;
    };

    LoadXMLOperation(const BrickDatabase* database, unsigned designID) : primitive(new Primitive(database, designID)) {}

    AString text;
    const RefPointer<Primitive> primitive;
    View view;
    // False when the file is no valid description; the primitive is then worthless.
    bool result = false;

protected:
    void Run() override;
};
}
