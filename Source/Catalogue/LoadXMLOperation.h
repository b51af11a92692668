#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Foundation/Operation.h"

namespace PLOQ {
// Reads the description of one design on a worker of the operation pool.
class BrickDatabase::LoadXMLOperation : public Operation {
public:
    LoadXMLOperation(const BrickDatabase* database, unsigned designID) : primitive(new Primitive(database, designID)) {}

    AString text;
    const RefPointer<Primitive> primitive;
    // What the catalogue offers when the design is no part of an assembly.
    Brick entry;
    // False when the file is no valid description; the primitive is then worthless.
    bool result = false;

protected:
    void Run() override;

private:
    void FillEntry();
};
}
