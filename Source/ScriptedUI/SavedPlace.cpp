/*
 * Reads which parts of a control's place are to be restored, and applies just those parts.
 */
#include "ScriptedUI/SavedPlace.h"
#include "Scripting/LayoutElement.h"
#include "UI/Control.h"

namespace PLOQ {
bool SavedPlace::Read(const LayoutElement& element) {
    // An absent attribute keeps the value from before, so several elements can be read in turn,
    // each changing only what it mentions.
    restoresSize = element.ReadBool("saveSize").value_or(restoresSize);
    restoresPosition = element.ReadBool("savePosition").value_or(restoresPosition);
    key = element.ReadText("preference").value_or(key);
    return element.HasAttribute("preference");
}

void SavedPlace::Apply(Control& control, const Vector2& position, const Vector2& size) const {
    if (restoresPosition)
        control.SetPosition(position);
    if (restoresSize)
        control.SetSize(size);
}
}
