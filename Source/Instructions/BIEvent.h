#pragma once
#include "Instructions/BIBrick.h"
#include "ModelFiles/StorageScene2.h"
#include <span>

namespace PLOQ {
// One entry of a guide. A plain value.
class BIEvent {
public:
    enum class Type {
        Marker, // what comes from here on is not known yet
        Brick,  // a primitive or a substep is put in place
        Step,   // a new step begins
        Jumper  // changes nothing
    };
    static BIEvent Brick(BIBrick& placed) { return {Type::Brick, &placed, nullptr}; }
    static BIEvent Step(StorageScene2::Camera* view = nullptr) { return {Type::Step, nullptr, view}; }
    static BIEvent Marker() { return {Type::Marker, nullptr, nullptr}; }
    static BIEvent Jumper() { return {Type::Jumper, nullptr, nullptr}; }

    Type GetType() const { return type; }
    bool IsStep() const { return type == Type::Step; }
    // Each is null for all other events.
    BIBrick* GetBrick() const { return brick; }
    BIBrickPrimitive* GetPrimitive() const { return brick ? brick->AsPrimitive() : nullptr; }
    BIBrickSubstep* GetSubstep() const { return brick ? brick->AsSubstep() : nullptr; }
    // Null as well for a step that keeps the camera of the one before.
    StorageScene2::Camera* GetCamera() const { return camera.Get(); }

    friend bool operator==(const BIEvent&, const BIEvent&) = default;

private:
    BIEvent(Type newType, BIBrick* newBrick, StorageScene2::Camera* newCamera)
        : type(newType), brick(newBrick), camera(newCamera) {}

    Type type;
    BIBrick* brick;
    RefPointer<StorageScene2::Camera> camera;
};

// How the model, or one substep, is built. It opens with a step.
using BIEventList = BasicArray<BIEvent>;
using BIEventSpan = std::span<const BIEvent>;

// A whole guide.
struct BIEventMap {
    // Null when it is not known how the substep is built.
    const BIEventList* Find(BIBrickSubstep& substep) const;

    BIEventList root;
    BasicMap<BIBrickSubstep*, BIEventList> substeps;
};

BasicArray<BIBrick*> CollectEventBricks(BIEventSpan events);
BIPrimitiveSet CollectEventPrimitives(BIEventSpan events);
BIPrimitiveSet CollectEventPrimitives(std::initializer_list<BIEventSpan> lists);

// Makes one of steps that follow each other directly, with the first camera that they have.
BIEventList MergeStepEvents(BIEventSpan events);

struct BIStepRecord {
    BIEventList events;
    RefPointer<StorageScene2::Camera> camera;
};
// A record begins after each step event and before each substep. The step events themselves are left out.
BasicArray<BIStepRecord> SplitIntoSteps(BIEventSpan events);
}
