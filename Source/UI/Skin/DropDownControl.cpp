/*
 * Puts a drop-down list together from a face, an arrow and a list, and observes them and the
 * items. A press on the face or the arrow opens or closes the list. A press on an item closes it
 * and goes on to Select, which stores the index and tells the observers. Presses elsewhere are
 * heard through the manager and close the list. Create gives the parts their places and pictures
 * and starts the observing of face, arrow and manager.
 */
#include "UI/Skin/DropDownControl.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static constexpr unsigned ItemsInColumn = 8;
static constexpr float MarginBeforeItems = 5, MarginBehindItems = 12;
static const Vector2 FaceSize(125, 22), ArrowSize(16, 22);

DropDownControl::DropDownControl(ControlManager& controlManager, Telling newTelling)
    : RenderControl(controlManager), face(new RenderControl(controlManager)), list(new RenderControl(controlManager)),
      arrow(new ButtonControl(controlManager)), telling(newTelling) {
    SetTransparent(true);
}

bool DropDownControl::Create(Control* newParent, Control* after, const Vector2& newPosition) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    const Rect rectangle(newPosition, FaceSize.x + ArrowSize.x, FaceSize.y);
    // The atlas is checked first, so without it no control is created.
    if (!atlas || !Control::Create({.parent = newParent, .after = after, .rectangle = rectangle}))
        return false;

    face->Create({.parent = this, .rectangle = Rect(FaceSize), .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    // Must come before SetImage: a plain image could give the face its own 6 x 22 in place of 125
    // x 22.
    face->SetDrawImageAsFrame(true);
    face->SetImage(atlas.Get(), Rect({45, 437}, 6, 22));
    // The top row takes the full height of 22, so the face stretches only sideways: of its 125
    // pixels, 4 and 1 keep their width and 120 are stretched.
    face->SetFrame({4, 1, 1}, {22, 0, 0});
    face->SetFont(QMZApplication::Get().GetFont(FontUse::Label));
    face->SetTextAlignment(HorizontalAlignment::Center, VerticalAlignment::Center);
    AddSubject(face.Get());

    arrow->Create({.parent = this});
    arrow->SetImages(atlas.Get(), {Rect({44, 367}, ArrowSize), Rect({64, 367}, ArrowSize), Rect({44, 391}, ArrowSize),
                                   Rect({64, 391}, ArrowSize)});
    arrow->SetAnchor(AnchorPoint::TopRight, AnchorPoint::TopRight);
    AddSubject(arrow.Get());

    list->Create({.parent = this, .isHitWithoutMask = true, .isVisible = false});
    list->SetImage(atlas.Get(), Rect({45, 520}, 24, 178));
    list->SetDrawImageAsFrame(true);
    // The left and right columns use up the source's 24 pixels, and the middle has a source of no
    // width. The list can't get smaller than 24 x 24 after this.
    list->SetFrame({7, 0, 17}, {12, 0, 12});
    // Placed by the arrow and not by the parent, so it keeps its place below when SetListParent
    // moves it elsewhere.
    list->SetAnchor(AnchorPoint::TopRight, AnchorPoint::BottomRight, {-7, 0}, arrow.Get());

    SetSubject(&GetManager());
    return true;
}

void DropDownControl::SetListParent(Control& listParent) {
    list->SetParent(&listParent);
}

void DropDownControl::SetItems(const BasicArray<RefPointer<Control>>& moreItems) {
    // Goes through a copy, because the caller may pass what GetItems returns, and PushBack would
    // then change the array under the loop.
    for (const RefPointer<Control>& item : BasicArray<RefPointer<Control>>(moreItems)) {
        items.PushBack(item);
        item->SetParent(list.Get());
        AddSubject(item.Get());
    }
    LayOutItems();
}

void DropDownControl::LayOutItems() {
    // The largest width and height among all items make the cell, so a bigger newcomer also moves
    // the earlier ones.
    Vector2 cell;
    for (const RefPointer<Control>& item : items)
        cell = {Max(cell.x, item->GetSize().x), Max(cell.y, item->GetSize().y)};
    // With cells of 60 x 20, item 10 is in column 1 and row 2, at 65, 45.
    for (unsigned i = 0; i < items.Size(); ++i)
        items[i]->SetPosition({static_cast<float>(i / ItemsInColumn) * cell.x + MarginBeforeItems,
                               static_cast<float>(i % ItemsInColumn) * cell.y + MarginBeforeItems});
    // Ten items of 60 x 20 reach to 125, 165, which makes a list of 137 x 177. Without children
    // the list keeps its size.
    if (const std::optional<Rect> bounds = list->GetChildrenBounds())
        list->SetSize(bounds->CornerX1Y1() + Vector2(MarginBehindItems, MarginBehindItems));
}

void DropDownControl::Select(int index) {
    if (index < 0 || index >= static_cast<int>(items.Size()))
        return;
    // Set before the observers are told, so that GetSelectedIndex already gives them the new
    // number.
    selectedIndex = index;
    const RefPointer<Control> item = items[index];
    Notifier<DropDownControlObserver>::Notify(&DropDownControlObserver::OnItemSelected, std::ref(*item), index);
}

void DropDownControl::OnMousePressed(Control& sender, const Vector2&, int) {
    // An observer that Select tells may let go of this control while the press is still being
    // handled.
    const HeldControl held(this);
    if (&sender == face.Get() || &sender == arrow.Get()) {
        list->MoveAfter(nullptr);
        list->SetVisible(!list->IsVisible());
        GetManager().SetPopUp(*list);
        return;
    }
    // Any other sender is an item, since nothing else is observed. One that isn't found would give
    // the number of items, which Select ignores.
    const int index = static_cast<int>(std::find(items.begin(), items.end(), &sender) - items.begin());
    // Closed before Select, so observers find the list already hidden.
    list->SetVisible(false);
    if (index != selectedIndex || telling == Telling::Always)
        Select(index);
}

void DropDownControl::OnManagerMousePressed(const Vector2& mouse, int) {
    if (!list->IsVisible())
        return;
    const Control* pressed = GetManager().ControlAt(mouse);
    // Face and arrow are left to OnMousePressed. If the list were hidden here first, the toggle
    // there would open it again.
    const bool isOwn = pressed == face.Get() || pressed == arrow.Get() || pressed == list.Get();
    if (!isOwn && !(pressed && pressed->IsDescendantOf(*list)))
        list->SetVisible(false);
}

// Under another parent the list would stay behind.
void DropDownControl::Hidden() {
    list->SetVisible(false);
    RenderControl::Hidden();
}

// The list may hang under a parent that stays enabled, where it would remain open.
void DropDownControl::Disabled() {
    list->SetVisible(false);
    RenderControl::Disabled();
}

void DropDownControl::OnFinalRelease() {
    // Each base has its own part to end, and the control itself comes last.
    ControlManagerObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    Notifier<DropDownControlObserver>::OnFinalRelease();
    RenderControl::OnFinalRelease();
}
}
