/*
 * Restores a control's rectangle from a preference at layout and writes it back whenever the
 * rectangle changes. Both ways do nothing while the key is empty.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControlAugmentation.h"
#include "ScriptedUI/SavedPlace.h"
#include "Scripting/AttributeReader.h"
#include "Settings/Preferences.h"

namespace PLOQ {
namespace {
// Keeps its control's rectangle in a preference: "left top right bottom".
class LuaSaveRectAugmentation : public LuaControlAugmentation<ControlAugmentationControlObserver> {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override {
        LuaLayout::Layout(element, context);
        if (place.Read(element))
            Restore();
    }

private:
    void OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) override { Save(sender); }

    void Save(const Control& saved) const {
        // The key is copied, because storing informs observers, whose scripts might change the
        // member meanwhile.
        if (!place.key.IsEmpty())
            Preferences::Instance()->SetRect(String(place.key), saved.GetRect());
    }
    void Restore() const {
        const HeldControl target(GetControl());
        if (!target || place.key.IsEmpty())
            return;
        String text;
        Rect stored = target->GetRect();
        const bool isStored = Preferences::Instance()->GetString(place.key, text) &&
                              AttributeReader(text).ReadEach({&stored.x0, &stored.y0, &stored.x1, &stored.y1});
        // An infinite or NaN edge makes the width or height non-finite too. In that case, or with
        // nothing readable stored, the present rectangle is saved instead.
        if (!isStored || !std::isfinite(stored.Width()) || !std::isfinite(stored.Height()))
            return Save(*target);
        // "10 20 310 220" gives the position (10, 20) and the size 300 by 200.
        place.Apply(*target, stored.Position(), stored.Size());
        // The parent may be smaller now than when the rectangle was stored.
        target->ConstrainToParent();
    }

    SavedPlace place;
};
}

void RegisterSaveRectAugmentationClass(LuaState& state) {
    RegisterAugmentationClass<LuaSaveRectAugmentation>(state, "SaveRectAugmentation", "saveRect");
}
}
