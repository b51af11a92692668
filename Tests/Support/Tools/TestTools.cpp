/*
 * Gives tests a placing tool and a selection tool that works with it, and turns points in the
 * world into mouse input. The constructor makes the selection tool both current and default; Begin
 * can put another in its place.
 */
#include "Support/Tools/TestTools.h"
#include "View/PrimitiveElementBrick.h"
#include <stdexcept>

namespace PLOQ {
TestTools::TestTools() : placing(new ClickStickTool(sceneManager)), singleSelection(new SingleSelectionTool(*placing)) {
    // Comes before Begin, since the selection tool was built on this one.
    if (!placing->Initialise())
        throw std::runtime_error("There is no placing tool");
    Begin(*singleSelection);
    sceneManager.SetDefaultTool(singleSelection.Get());
}

TestTools::~TestTools() = default;

void TestTools::Begin(SelectionTool& tool) {
    if (!tool.Initialise(sceneManager))
        throw std::runtime_error("There is no selection tool");
    sceneManager.SetCurrentTool(&tool);
}

void TestTools::Take(unsigned design, unsigned material) {
    placing->Carry({new PrimitiveElementBrick(*MakePaletteBrick(design, material), Matrix3D::Identity())},
                   ClickStickTool::Source::Palette);
}

void TestTools::PickUpAt(const Vector3& point) {
    // The way is in screen units, about 9 long, however far the camera is.
    Drag(ToScreen(point), ToScreen(point) + Vector2(8, 4));
}

void TestTools::PointAt(const Vector3& point) {
    MoveMouse(ToScreen(point));
    Update();
}

BoundingBox TestTools::GetCarriedBox() const {
    // The candidate transform takes the box from the carried scene's own coordinates to the place
    // aimed at.
    return BoundingBox::Transform(placing->GetCarriedScene().GetBoundingBox(Element::Bounds::Exact),
                                  placing->GetCast().GetCandidate());
}
}
