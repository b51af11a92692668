/*
 * Keeps a console-like column of text lines and drops the oldest once their heights add up to more
 * than MaxHeight. Each line is a RenderControl of its own, made and measured in AddLine.
 */
#include "UI/TextOutputControl.h"
#include "UI/RenderControl.h"

namespace PLOQ {
TextOutputControl::TextOutputControl(ControlManager& controlManager) : ArrayLayoutControl(controlManager) {
    SetColumnMode(false);
    SetAutoSizeMode(AutoSizeMode::Both);
}

void TextOutputControl::SetFont(Font* newFont) {
    const HeldControl held(this);
    font = newFont;
    // Goes through a copy of the list, so that a change of the children while they are resized
    // can't upset the loop.
    for (const RefPointer<Control>& item : BasicArray<RefPointer<Control>>(GetControls()))
        if (auto* line = dynamic_cast<RenderControl*>(item.Get())) {
            line->SetFont(newFont);
            line->ResizeToFitText(MaxLineWidth);
        }
}

void TextOutputControl::AddLine(const String& text) {
    if (text.IsEmpty())
        return;
    const HeldControl held(this);
    const RefPointer<RenderControl> line(new RenderControl(GetManager()));
    line->Create({});
    line->SetTransparent(true);
    line->SetFont(font.Get());
    line->SetText(text.Length() <= MaxLength ? text : text.Substring(0, MaxLength) + "...");
    line->ResizeToFitText(MaxLineWidth);
    AddControl(*line);

    // Not its own height: a hidden list has none, however many lines come.
    float height = 0;
    for (const RefPointer<Control>& item : GetControls())
        height += item->GetSize().y;
    // With lines of 1990 in all, a new one of 20 makes 2010, over 2000, so the first goes. The
    // newest stays, however high it is.
    while (GetNumberOfControls() > 1 && height > MaxHeight) {
        height -= GetControls().Front()->GetSize().y;
        RemoveControl(*GetControls().Front());
    }
}
}
