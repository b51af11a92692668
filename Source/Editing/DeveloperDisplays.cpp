/*
 * Lets a developer steer extra displays of a scene control by typed characters, and adds their
 * meshes to the render queue. OnChar offers a key first to the options of the view and only then
 * to panels, isolation and other switches. Isolation keeps a list of parts for the view and a set
 * of the same parts for IsShown; ShowIsolation brings both in line. Measured points are stored in
 * the frames of their elements, and Queue asks for them in the world at each drawing.
 */
#include "Editing/DeveloperDisplays.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/DeveloperPanels.h"
#include "Editing/SceneCamera.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElementDebugInfo.h"
#include "Physics/PhysicsSceneDebugInfo.h"
#include "Platform/Window.h"
#include "Render/PostProcessingEffect.h"
#include "Render/RenderQueue.h"
#include "Render/RenderVisualDebugger.h"
#include "Render/SimpleMeshes.h"
#include "Settings/Preferences.h"
#include "View/DebugMeshes.h"
#include "View/SceneView.h"

namespace PLOQ {
DeveloperDisplays::DeveloperDisplays(BrickConnectSceneControl& owner)
    : control(owner),
      visualDebugger(new RenderVisualDebugger(owner.GetRender(), owner.GetSceneManager().GetSilhouetteMaterial())),
      panels(new DeveloperPanels(owner)) {}

// Defined here because the header only declares DeveloperPanels, and unique_ptr needs the complete
// type to delete it.
DeveloperDisplays::~DeveloperDisplays() = default;

bool DeveloperDisplays::IsDeveloperMode() {
    return Preferences::Instance()->GetBoolOr("DeveloperMode", false);
}

VisualDebugger& DeveloperDisplays::GetVisualDebugger() const {
    return *visualDebugger;
}

void DeveloperDisplays::UpdateStatistics() {
    panels->UpdateStatistics();
}

void DeveloperDisplays::ForgetBricks() {
    // The points and the isolated parts hold references, which would keep bricks alive after the
    // scene has let them go.
    measurePoints.Clear();
    EndIsolation();
}

// --- Keys ---

// Neither, the first, the second, both.
static void CyclePair(unsigned& flags, unsigned first, unsigned second) {
    // Take first as 1 and second as 2: 0 becomes 1, 1 becomes 2 by flipping both bits, 2 becomes
    // 3, and 3 becomes 0. Other bits of the flags stay as they are.
    flags ^= flags & first ? first | second : first;
}

// False for a key that means none of them.
static bool ChangeOptions(SceneViewOptions& options, char16_t key) {
    using namespace RigidElementDebug;
    using enum SceneViewOptions::DebugMode;
    const auto cycle = [&](SceneViewOptions::DebugMode first, SceneViewOptions::DebugMode second) {
        // The second mode is tested before the first, so a key that passes the same mode twice,
        // such as 'h', just switches it on and off. From an unrelated mode a key goes to its first
        // one.
        options.debugMode = options.debugMode == second ? None : options.debugMode == first ? second : first;
    };
    switch (key) {
    case '1': CyclePair(options.physicsDebugFlags, BodyBox, BodySphere); break;
    case '2': CyclePair(options.physicsDebugFlags, GroupBoxes, GroupSpheres); break;
    case '3': CyclePair(options.physicsDebugFlags, ElementBoxes, ElementSpheres); break;
    case 'b': options.physicsDebugFlags ^= BoneAxes; break;
    case 'c': options.physicsDebugFlags ^= ConnectionFields; break;
    // These four keys flip one bit each, so they combine freely: 'k' and then 'Q' turn 0 into 1
    // and then 5.
    case 'k': options.geometryOptions ^= 1; break;
    case 'q': options.geometryOptions ^= 2; break;
    case 'Q': options.geometryOptions ^= 4; break;
    case 'K': options.geometryOptions ^= 8; break;
    case 'P': options.drawEdges = !options.drawEdges; break;
    case 'V': options.physicsDebugDetail = !options.physicsDebugDetail; break;
    case 'W': options.wireframe = !options.wireframe; break;
    case 'h': cycle(HingedElements, HingedElements); break;
    case 'o': cycle(WithoutMaterials, WithoutMaterials); break;
    case 'r': cycle(PrimitiveRigidElements, RigidElements); break;
    case 'v': cycle(CollisionElements, SceneViewOptions::DebugMode::CollisionVolumes); break;
    default: return false;
    }
    return true;
}

void DeveloperDisplays::OnChar(char16_t character) {
    if (!IsDeveloperMode())
        return;
    SceneRenderer& renderer = control.GetRenderer();
    SceneCamera& camera = control.GetCamera();
    // Works on a copy, which goes back to the view only when the key meant an option; otherwise
    // the key goes on to the switch below.
    if (SceneViewOptions options = renderer.GetView().GetOptions(); ChangeOptions(options, character)) {
        renderer.GetView().SetOptions(options);
        renderer.OnMeshesChanged();
        return;
    }
    switch (character) {
    case 'A': panels->ToggleInfoPanel(); break;
    case 'S': panels->ToggleStatisticsPanel(); break;
    case 't': panels->ToggleEffectChooser(); break;
    case 'G': renderer.ShowGrid(!renderer.IsGridShown()); break;
    case 'g': renderer.ToggleDrawBrickSurfaces(); break;
    case 'J': visualDebugger->ClearAll(); break;
    case 'p': drawPhysicsDebug = !drawPhysicsDebug; break;
    case 'm': ToggleIsolation(); break;
    case 'M': EndIsolation(); break;
    case 'R': camera.FitCameraToScene(); break;
    case 'j': camera.SetCameraLookAt({1, 0, 10}, {1, 0, 0}, camera.GetCameraUp()); break;
    case 'l': control.GetScene().EndSolver(false); break;
    case 'x':
        if (PostProcessingEffect* effect = renderer.GetPostProcessingEffect())
            effect->LoadShaders();
        break;
    default: return;
    }
    control.RequestRedraw();
}

// --- Isolation ---

void DeveloperDisplays::ToggleIsolation() {
    isIsolating = !isIsolating;
    // An empty selection leaves the list of the last time in place. If that is empty too, IsShown
    // is false for every part.
    if (isIsolating && !control.GetSelection().IsEmpty())
        isolatedParts = control.GetSelection().GetParts();
    ShowIsolation();
}

void DeveloperDisplays::EndIsolation() {
    isIsolating = false;
    isolatedParts.Clear();
    ShowIsolation();
}

void DeveloperDisplays::ShowIsolation() {
    // The set holds plain pointers, which stay valid because the list owns references to the same
    // parts. So this must run after each change of the list.
    isolatedSet.clear();
    for (const RefPointer<Part>& part : isolatedParts)
        isolatedSet.insert(part.Get());
    control.GetRenderer().GetView().SetIsolation(isIsolating ? &isolatedParts : nullptr);
    control.GetRenderer().OnMeshesChanged();
}

// --- Measuring ---

void DeveloperDisplays::OnMiddleButton(const Vector2& point) {
    if (IsDeveloperMode() && Window::IsKeyDown(Key::M))
        Measure(point);
}

void DeveloperDisplays::Measure(const Vector2& point) {
    // Asked for before the early returns, since a click beside the bricks changes the picture too,
    // by clearing the line.
    control.RequestRedraw();
    const PickedPart picked = control.GetPicker().PickPart(point);
    if (!picked) {
        measurePoints.Clear();
        return;
    }
    constexpr float reachSquared = 9;
    ConnectionField::PickerAccumulator features;
    for (const RefPointer<ConnectionField>& field : picked.element->GetFields())
        field->AccumulatePicks(field->GetTransformation(), picked.pointInElement, reachSquared, features);
    const ConnectionField::PickerAccumulator::PickedFeature* nearest = features.GetNearest();
    if (!nearest)
        return;
    // The first one stays, so that several places can be measured from it.
    if (measurePoints.Size() == 2)
        measurePoints.PopBack();
    // Kept in the frame of the element, so that the line follows when its brick moves. With points
    // A and B, a third pick C has dropped B by now and leaves A and C.
    measurePoints.PushBack({picked.element, nearest->field->GetTransformation().TransformPoint(nearest->position)});
}

BasicArray<Vector3> DeveloperDisplays::GetMeasurePoints() const {
    BasicArray<Vector3> points;
    for (const auto& [element, position] : measurePoints)
        points.PushBack(element->GetWorldTransform().TransformPoint(position));
    return points;
}

// --- Drawing ---

void DeveloperDisplays::Queue(RenderQueue& queue) const {
    SceneResources& resources = control.GetSceneManager();
    BasicArray<PlacedMesh> meshes;
    if (IsDeveloperMode()) {
        meshes.PushBack({resources.GetAxesMesh(), {}});
        // Yellow marks the end that stays, blue the one that the next pick replaces.
        if (const BasicArray<Vector3> ends = GetMeasurePoints(); ends.Size() == 2) {
            ColoredVertices line;
            line.Add(ends[0], Color::Yellow());
            line.Add(ends[1], Color::Blue());
            meshes.PushBack(
                {CreateColoredMesh(control.GetRender(), line, resources.GetSilhouetteMaterial(), true), {}});
        }
    }
    if (drawPhysicsDebug)
        BuildPhysicsDebugMeshes(*control.GetScene().GetPhysicsScene().GetDebugInfo(), resources, meshes);
    for (const PlacedMesh& placed : meshes)
        if (placed.mesh)
            queue.Add(placed.mesh.Get(), placed.transform, 0, 0, 1);
    if (!control.IsLoading())
        visualDebugger->QueueShapes(queue, Matrix3D::Identity());
}
}
