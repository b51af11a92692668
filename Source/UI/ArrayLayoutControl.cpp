/*
 * Places the visible items one after another along `axis` in two passes: Measure works out the
 * size the control needs, then Layout sets it and moves the items. A new item, a changed setting
 * and an observed change of an item lead to Layout. While it runs, `isInLayout` makes ItemChanged
 * ignore the events that its own moves cause.
 */
#include "UI/ArrayLayoutControl.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
void ArrayLayoutControl::InsertControl(Control& control, unsigned index) {
    const HeldControl held(this);
    const RefPointer<Control> item(&control);
    control.SetParent(this);
    // An index beyond the end appends.
    items.Insert(items.begin() + std::min(index, items.Size()), 1, item);
    itemObserver.AddSubject(&control);
    Layout();
}

void ArrayLayoutControl::Dismiss(Control& control) {
    itemObserver.RemoveSubject(&control);
    LayoutControl::Dismiss(control);
}

void ArrayLayoutControl::ItemChanged() {
    if (!isInLayout && !IsReleased())
        Layout();
}

Vector2 ArrayLayoutControl::Measure() const {
    Vector2 needed = GetSize();
    if (autoSizeMode == AutoSizeMode::Off)
        return needed;
    // Starts one spacing short, because each visible item adds one. With margins 5 and 5, spacing
    // 2 and lengths 10 and 20: 8 + 12 + 22 = 42.
    float length = startMargin + endMargin - spacing, breadth = 0;
    for (const RefPointer<Control>& item : items)
        if (item->IsEffectivelyVisible()) {
            const Vector2 extent = RoundToPixel(item->GetExtent());
            length += Along(extent, axis) + spacing;
            breadth = Max(breadth, Along(extent, GetOtherAxis(axis)));
        }
    Along(needed, axis) = length;
    if (autoSizeMode == AutoSizeMode::Both)
        Along(needed, GetOtherAxis(axis)) = breadth;
    return needed;
}

void ArrayLayoutControl::Layout() {
    const HeldControl held(this);
    const ScopedValue inLayout(isInLayout, true);
    const Vector2 needed = Measure();
    SetSize(needed);

    float distance = startMargin;
    // By number: an event may change the list.
    for (unsigned i = 0; i < items.Size(); ++i) {
        Control& item = *items[i];
        if (!item.IsEffectivelyVisible())
            continue;
        // Rounded as in Measure, so that the places add up to the length found there.
        const float length = RoundToPixel(Along(item.GetExtent(), axis));
        Vector2 place;
        // Reversed, with 42 needed, a distance of 5 and a length of 10, the item stands at 27.
        Along(place, axis) = isReversed ? Along(needed, axis) - distance - length : distance;
        distance += length + spacing;
        item.SetPosition(place);
    }
}

bool ParseArrayAutoSizeMode(const String& text, unsigned& pos, ArrayLayoutControl::AutoSizeMode& mode) {
    const char* const keywords[] = {"off", "single", "both"};
    for (int i = 0; i < 3; ++i)
        if (text.MatchTokenAt(pos, keywords[i], u',')) {
            mode = ArrayLayoutControl::AutoSizeMode(i);
            return true;
        }
    mode = ArrayLayoutControl::AutoSizeMode::Single;
    return false;
}
}
