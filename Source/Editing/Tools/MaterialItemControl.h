#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
class BrickDatabase;
class MaterialItemControl;

class MaterialItemControlObserver : public Observer<MaterialItemControl, MaterialItemControlObserver> {
public:
    virtual void OnMaterialChanged(unsigned /*material*/) {}
};

// A swatch: a square in the colour of one material, which its tooltip names. Chequers show through a clear one.
class MaterialItemControl : public RenderControl, public Notifier<MaterialItemControlObserver> {
public:
    // Until it is given another size.
    static constexpr float Side = 34;

    // The catalogue outlives it.
    MaterialItemControl(ControlManager& controlManager, const BrickDatabase& catalogue);
    ~MaterialItemControl() override;

    // False without its picture.
    [[nodiscard]] bool Create(Control* newParent, Control* after = nullptr);

    // 0 at first. One that the catalogue doesn't know is taken and told like any other, but changes no look.
    unsigned GetMaterial() const { return material; }
    virtual void SetMaterial(unsigned newMaterial);

    // Each draws a ring.
    bool IsSelected() const { return isSelected; }
    void SetSelected(bool selected);
    void SetHoverHighlight(bool highlights);

    void MouseEntered(const Vector2& point) override;
    void MouseLeft(const Vector2& point) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<MaterialItemControlObserver>::AddObserver;
    using Notifier<MaterialItemControlObserver>::RemoveObserver;

protected:
    const BrickDatabase& database;

private:
    unsigned material = 0;
    RefPointer<Texture> icons;
    // Not tinted, so that white shows on white.
    RefPointer<RenderControl> overlay;
    bool isSelected = false, hasHoverHighlight = false;
};
}
