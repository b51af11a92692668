/*
 * Finds the surface under the mouse, lights it up and turns a press and release on it into a click
 * for the derived tool. Mouse and scene events pass through PickSurface to Hover, which calls
 * OnHoverChanged only when the surface differs. That builds the highlight meshes, and they stay in
 * `highlights` to be queued at each render. While something is lit, the tool observes the updater
 * and asks for redraws, which makes the colour pulse. Initialise must come before the first hover,
 * since the highlight needs its material.
 */
#include "Editing/Tools/SurfacePickTool.h"
#include "Catalogue/BrickDatabase.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/ScenePicker.h"
#include "Foundation/Clock.h"
#include "Model/PrimitiveElement.h"
#include "Program/QMZApplication.h"
#include "Render/Material.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "UI/ControlManager.h"
#include "View/PartSurfaces.h"

namespace PLOQ {
static const MaterialColors HighlightColors{Color(0, 0, 0, 0.6f), Color(0.05f, 0.05f, 0.05f, 0), Color::Transparent(),
                                            Color::Transparent(), 85};

// A veil that grows lighter and darker.
class SurfacePickTool::PickerMaterial : public Material {
public:
    // With shaders, `shaded` draws in the colours that this one sets. Null without them.
    explicit PickerMaterial(Material* shaded) : innerMaterial(shaded) {}

    // It begins at its brightest. A dark colour is lightened, or nothing would be seen to pulse.
    void SetBaseColor(const Color& color) {
        baseColor = Vector3(color.r, color.g, color.b);
        // For example, (0.2, 0.2, 0.2) has a length of about 0.35 and becomes (0.5, 0.5, 0.5),
        // while (0.6, 0.6, 0.6) with about 1.04 stays as it is.
        if (baseColor.Length() <= 0.5f)
            baseColor = baseColor * 2.5f;
        // The pulse counts from here, so each newly lit surface starts at phase 0.
        startMs = GetMilliseconds();
    }

    bool IsOpaque() const override { return false; }
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override {
        const float phase = 0.005f * static_cast<float>(GetMilliseconds() - startMs);
        // The factor swings between 1 and 0.2: at 0 ms the cosine is 1 and gives 2 * 0.4 + 0.2 =
        // 1, and after about 628 ms it is -1 and gives 0.2. A full pulse takes about 1257 ms.
        const Vector3 shown = baseColor * ((Cos(phase) + 1) * 0.4f + 0.2f);
        MaterialColors colors = HighlightColors;
        // Only the colour pulses; the alpha stays that of HighlightColors.
        colors.diffuse = {shown.x, shown.y, shown.z, colors.diffuse.a};
        render.EnableLighting(true);
        render.SetMaterialParameters(colors);
        LiftDecal(render, true);
        // It comes last because it draws with the parameters set above.
        if (innerMaterial)
            innerMaterial->Begin(render);
    }
    void End(Render& render) override {
        LiftDecal(render, false);
        render.EnableLighting(false);
        if (innerMaterial)
            innerMaterial->End(render);
    }

private:
    const RefPointer<Material> innerMaterial;
    Vector3 baseColor;
    std::uint64_t startMs = 0;
};

SurfacePickTool::SurfacePickTool(Surfaces kind, bool newCursorFlag)
    : BrickConnectSceneControlTool(newCursorFlag), surfaces(kind) {}

SurfacePickTool::~SurfacePickTool() = default;

// Both base classes have a release step, and neither would run the other's.
void SurfacePickTool::OnFinalRelease() {
    BrickConnectSceneControlTool::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

bool SurfacePickTool::Initialise(BrickConnectSceneManager& resources) {
    Material* shaded = nullptr;
    if (QMZApplication::Get().UseShadersInScene()) {
        shaded = resources.GetShinyMaterial(MaterialManual::ShinyPlastic, HighlightColors, MaterialSet::ColorChange);
        // Fails before pickerMaterial is set. Without shaders this is no failure: the material
        // then works with a null inner one.
        if (!shaded)
            return false;
    }
    pickerMaterial = new PickerMaterial(shaded);
    return true;
}

void SurfacePickTool::OnAttached(BrickConnectSceneControl* control) {
    BrickConnectSceneControlTool::OnAttached(control);
    HoverAnew();
}

void SurfacePickTool::OnDetached(BrickConnectSceneControl* control) {
    pressed = {};
    // Hover reports only while there is a control, so the highlight has to go before the base
    // class detaches.
    Hover({});
    BrickConnectSceneControlTool::OnDetached(control);
}

SurfacePickTool::Surface SurfacePickTool::PickSurface(const Vector2& point) const {
    const BrickConnectSceneControl& control = *GetSceneControl();
    const PickedPart picked = control.IsMouseInside() ? control.GetPicker().PickPart(point) : PickedPart();
    if (!picked)
        return {};
    // The kind of tool decides which index counts: the mesh that was hit, or the face that stands
    // for all meshes sharing its material. Surfaces are compared by this index, so with ByMaterial
    // moving between such meshes is no change.
    const Surface surface{picked.element->GetPart(), surfaces == Surfaces::ByMesh ? picked.surface : picked.face};
    return AcceptSurface(surface) ? surface : Surface();
}

void SurfacePickTool::Hover(const Surface& surface) {
    // `hovered` is already the new surface when OnHoverChanged runs, so GetHoveredSurface() agrees
    // with the argument.
    if (std::exchange(hovered, surface) != surface && GetSceneControl())
        OnHoverChanged(surface);
}

// Also for the same surface, which may stand elsewhere now.
void SurfacePickTool::HoverAnew() {
    const BrickConnectSceneControl& control = *GetSceneControl();
    // Without this step Hover would see no change for the same surface, and its highlight would
    // stay where the part was.
    Hover({});
    Hover(PickSurface(control.GetManager().GetMousePosition(control)));
}

void SurfacePickTool::OnMouseMoved(Control&, const Vector2& point) {
    Hover(PickSurface(point));
}

void SurfacePickTool::OnMouseLeft(Control&, const Vector2&) {
    Hover({});
}

void SurfacePickTool::OnMousePressed(Control&, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    // May be none, when the press hits no accepted surface; the release then does nothing.
    pressed = PickSurface(point);
    pressPoint = point;
}

void SurfacePickTool::OnMouseReleased(Control&, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    // `pressed` is emptied as it is read, so one press gives at most one click. Pressing on
    // surface 2 and releasing on surface 3 gives none.
    if (const Surface surface = std::exchange(pressed, {}); surface && PickSurface(point) == surface)
        OnSurfaceClicked(surface, pressPoint);
}

void SurfacePickTool::OnTransformsChanged() {
    HoverAnew();
}

void SurfacePickTool::OnSceneContentChanged() {
    // The pressed part may have left the scene, so the press is given up. A mere move of parts,
    // handled above, leaves it standing.
    pressed = {};
    HoverAnew();
}

void SurfacePickTool::OnHoverChanged(const Surface& surface) {
    BrickConnectSceneControl& control = *GetSceneControl();
    highlights.Clear();
    control.RequestRedraw();
    // The updater is observed only while a surface is lit, so an idle tool causes no steady
    // redraws.
    UpdateObserver::SetSubject(surface ? &control.GetManager().GetUpdater() : nullptr);
    if (!surface)
        return;

    BrickConnectSceneManager& resources = control.GetSceneManager();
    MaterialColors colors;
    const bool isKnown = resources.GetDatabase().GetMaterialColors(surface.part->GetMaterial(surface.index), colors);
    // A material that the database doesn't know still gets a highlight, in gray.
    pickerMaterial->SetBaseColor(isKnown ? colors.diffuse : Color::Gray());

    const BasicArray<unsigned>& leaders = surface.part->GetPrimitive().subMaterialRedirectLookupTable;
    for (unsigned face = 0; face < surface.part->GetMaterialCount(); ++face) {
        // With ByMaterial, the table names for each face the one that it shares its material with;
        // faces past its end stand for themselves. With a table of 0, 1, 1 and surface 1, faces 1
        // and 2 light up. With ByMesh it is only the face with that very index.
        const bool hasLeader = surfaces == Surfaces::ByMaterial && face < leaders.Size();
        if ((hasLeader ? leaders[face] : face) != surface.index)
            continue;
        // A face may yield no mesh, and then nothing is added for it.
        if (const PlacedMesh lit = CreateFaceMesh(*surface.part, face, pickerMaterial.Get(), resources); lit.mesh)
            highlights.PushBack(lit);
    }
}

void SurfacePickTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue&) {
    for (const PlacedMesh& lit : highlights)
        opaque.Add(lit.mesh.Get(), lit.transform, 0, 0, 1);
}

void SurfacePickTool::Update() {
    // An update may arrive while the tool has no control, and then there is nothing to redraw.
    if (BrickConnectSceneControl* control = GetSceneControl())
        control->RequestRedraw();
}
}
