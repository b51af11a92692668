/*
 * Builds scenes from catalogue bricks for tests, and handles them as a user would. Bricks are
 * placed by design ID or a sample model is loaded, and then features are aligned by the solver or
 * joints turned by hand. Poses come from At, and the features for Align from GetKnob. All scenes
 * share one catalogue and one AppData folder, both made on first use and kept until the program
 * ends.
 */
#pragma once
#include "Connectivity/ConnectionFieldLineHelper.h"
#include "Model/ConnectionManipulator.h"
#include "StarterCatalogue.h"
#include "Storage/StandardDirectories.h"
#include "Support/FileCheck.h"
#include "Support/TestScene.h"
#include <stdexcept>

namespace PLOQ {
inline constexpr float Degree = Pi / 180;

// Without an angle, the axis isn't looked at and the matrix keeps the rotation it starts with.
inline Matrix3D At(const Vector3& position, const Vector3& axis = {0, 1, 0}, float degrees = 0) {
    Matrix3D place;
    if (degrees != 0)
        place.SetRotation(axis, degrees * Degree);
    place.SetPosition(position);
    return place;
}

// A scene of bricks from the catalogue:
//
//     CatalogueScene test;
//     test.Place(1901, {});                                   // a ground plate
//     Brick& plate = test.Place(1105, At({0, 0.16f, 0}));
//     EXPECT_TRUE(test.ComesBackFromItsFile());
struct CatalogueScene : TestScene {
    CatalogueScene() {
        // Static, because the standard directory is set for the whole program and must not refer
        // to a folder that went away with an earlier scene.
        static MemoryFolder appData; // for pictures of what stays out of a file
        SetStandardDirectory(StandardDirectoryKind::AppData, &appData.Get());
    }
    static const BrickDatabase& GetCatalogue() {
        static const RefPointer<BrickDatabase> catalogue = LoadCatalogue("db");
        return *catalogue;
    }

    // Null when it doesn't fit. Designs that are only had in an assembly can be placed too.
    Brick* TryPlace(unsigned designID, const Matrix3D& place) {
        const BrickDatabase::Brick* entry = GetCatalogue().GetBrick(designID);
        // No entry as a brick: the primitive of that ID is added by itself.
        if (!entry)
            return Add(GetCatalogue().GetPrimitive(designID), place);
        const RefPointer<Brick> brick = brickConnect->CreateBrick(designID);
        for (const BrickDatabase::Part& partEntry : entry->parts) {
            const Primitive* design = GetCatalogue().GetPrimitive(partEntry.designID);
            const RefPointer<Part> part = brickConnect->CreatePart(design);
            part->SetBrick(brick.Get());
            for (unsigned bone = 0; bone < partEntry.boneTransforms.Size(); ++bone)
                brickConnect->CreatePrimitiveElement(design, bone, partEntry.boneTransforms[bone])->SetPart(part.Get());
        }
        // Filled by CanConnect and needed by InsertBrick, so the two go together. Until then the
        // new brick isn't in the scene, and on failure it is simply dropped.
        Placement placement;
        if (!scene->CanConnect(*brick, place, placement))
            return nullptr;
        scene->InsertBrick(*brick, placement);
        return brick.Get();
    }
    // Throws instead of returning null, so that tests can use the result without checking it.
    Brick& Place(unsigned designID, const Matrix3D& place) {
        Brick* brick = TryPlace(designID, place);
        if (!brick)
            throw std::runtime_error("no room for a " + std::to_string(designID));
        return *brick;
    }

    testing::AssertionResult LoadSample(const String& name) {
        AString text;
        if (!LoadTextFile(*OpenBuildFolder(), "Models/" + name + ".qbf/IMAGE100.QBFML", text))
            return testing::AssertionFailure() << "there is no such sample";
        return LoadModelText(text, GetCatalogue(), *scene);
    }
    testing::AssertionResult ComesBackFromItsFile() const {
        // The namespace is needed: without it, this member would hide the function of the same
        // name.
        return PLOQ::ComesBackFromItsFile(*scene, SaveModelText(*scene), GetCatalogue());
    }

    // How far the worst hinge or ball gapes.
    float GetGap() const {
        // A joint has an anchor on each of its two bodies. Brought into the scene by the
        // transforms of their bodies, they should coincide, and their distance is the gap. Sliders
        // are left out, since their anchors may move apart along the line. Without joints the
        // result is 0.
        float worst = 0;
        for (const RefPointer<HingedElement>& assembly : scene->GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
                for (const auto& [other, joint] : body->GetConnections())
                    if (joint->GetJoint().kind != Joint::Slider)
                        worst =
                            Max(worst,
                                Vector3::Distance(body->GetTransform().TransformPoint(joint->GetSide(*body).anchor),
                                                  other->GetTransform().TransformPoint(joint->GetSide(*other).anchor)));
        return worst;
    }
    // Fails the test when a step tears a joint.
    bool Align(const Scene::Feature& a, const Scene::Feature& b) {
        // Has to come first, as it sets the goal that the steps below work towards. The gap is
        // measured while the solver is still running, and not after its last step.
        EXPECT_TRUE(scene->MoveTogether(a, b));
        float worst = 0;
        PhysicsScene::StepResult result = PhysicsScene::Running;
        while (result == PhysicsScene::Running) {
            result = scene->StepSolver(1);
            if (result == PhysicsScene::Running)
                worst = Max(worst, GetGap());
        }
        EXPECT_LT(worst, 0.031f);
        // Not reaching the goal is no failure of the test, just a false result. The caller decides
        // what to make of it.
        return result == PhysicsScene::Succeeded;
    }
};

enum class Face { Top, Bottom };
// The place on a face of the element where a knob is, or fits; counted in knobs.
inline Scene::Feature GetKnob(PrimitiveElement& element, Face face, int column = 0, int row = 0) {
    for (const RefPointer<ConnectionField>& field : element.GetFields()) {
        // The odd side of a planar field counts as the top. The first field on the wanted side is
        // taken, and an element without one leads to the exception.
        if (field->GetFieldType() != ConnectionField::Planar || field->IsOddSide() != (face == Face::Top))
            continue;
        const auto& cells = static_cast<const ConnectionFieldPlanar&>(*field);
        // There are two cells to a knob in each direction, and knobs sit at the odd ones: column 0
        // is cell 1, column 1 is cell 3.
        Scene::Feature feature{&element, field.Get(), cells.GetCellIndex(2 * column + 1, 2 * row + 1), {}};
        feature.offset.SetPosition(cells.GetCellPosition(feature.cell));
        return feature;
    }
    throw std::runtime_error("no knobs");
}

// The joint between two elements, in the user's hand.
class HeldJoint {
public:
    HeldJoint(PrimitiveElement& newTurned, const PrimitiveElement& other)
        : turned(newTurned), joint(turned.CreateConnectionManipulator()) {
        bool changed;
        // Steps through the joints of the element until one leads to the body of the other, and
        // leaves the manipulator there. The limit of 20 ends the search when there is none. An
        // element without joints gives no manipulator, and ends in the exception too.
        for (int i = 0; joint && i < 20; ++i, joint->Next(changed))
            if (joint->GetRigidConnection()->GetOther(turned.GetRigidElement()) == other.GetRigidElement())
                return;
        throw std::runtime_error("no such joint");
    }
    // Passes the side of the element given first to the constructor, so that this is the one to
    // turn.
    bool Turn(float degrees) { return joint->TurnHinge(joint->GetSide(*turned.GetRigidElement()), degrees * Degree); }
    ConnectionManipulator* operator->() const { return joint.Get(); }

private:
    // Has to be declared before the joint, which is created from it: members are initialised in
    // this order.
    PrimitiveElement& turned;
    RefPointer<ConnectionManipulator> joint;
};
}
