/*
 * Keeps a window cursor for each shape the program uses, and gives the window the one in force.
 * The constructor fills the map with system cursors first and then with the program's own
 * pictures. Afterwards SetShape and Show only change the state, and UpdateWindow carries it to the
 * window. The table of own cursors also supplies the names that RegisterCursorNames makes known.
 */
#include "UI/Skin/QMZCursor.h"
#include "Storage/StandardDirectories.h"
#include "UI/ControlManager.h"
#include "UI/CursorNameTable.h"

namespace PLOQ {
// The name is also that of the picture in Graphics/Cursors.
static constexpr struct OwnCursor {
    CursorId id;
    const char* name;
    // The point of the picture that counts as the mouse's position, from its top left corner.
    int hotX, hotY;
} OwnCursors[] = {
    {CursorId::OpenHand, "openHand", 13, 5},
    {CursorId::ClosedHand, "closedHand", 13, 9},
    {CursorId::SelectMultiple, "selectMultiple", 1, 0},
    {CursorId::SelectConnected, "selectConnected", 1, 0},
    {CursorId::SelectSameColor, "selectSameColor", 1, 0},
    {CursorId::SelectSameShape, "selectSameShape", 1, 0},
    {CursorId::SelectSameColorAndShape, "selectSameColorAndShape", 1, 0},
    {CursorId::Hinge, "hinge", 1, 0},
    {CursorId::Clone, "clone", 1, 0},
    {CursorId::Paint, "paint", 1, 0},
    {CursorId::DeletePointer, "deletePointer", 0, 0},
    {CursorId::ColorPicker, "colorPicker", 0, 0},
    {CursorId::Decoration, "decoration", 0, 0},
    {CursorId::HingeAlign, "hingeAlign", 1, 0},
    {CursorId::HingeAlign2, "hingeAlign2", 1, 0},
    {CursorId::Hide, "hide", 0, 0},
};

void RegisterCursorNames() {
    for (const OwnCursor& own : OwnCursors)
        CursorNameTable::Add(own.id, own.name);
}

static RefPointer<WindowCursor> LoadPicture(const OwnCursor& own) {
    // For "openHand" this gives Graphics/Cursors/openHand.png in the assets directory.
    const Path path(String("Graphics/Cursors/") + String(own.name) + String(".png"),
                    GetStandardDirectory(StandardDirectoryKind::Assets));
    return WindowCursor::Load(StorageToNativePath(path.GetFullPath()), own.hotX, own.hotY);
}

QMZCursor::QMZCursor(ControlManager& controlManager) : RenderCursor(controlManager) {
    const auto addSystemCursor = [this](CursorShape native, std::initializer_list<CursorId> ids) {
        // One cursor object is shared by all the ids in the list.
        const RefPointer<WindowCursor> shared(new WindowCursor(native));
        for (const CursorId id : ids)
            shapes[id] = shared;
    };
    using Id = CursorId;
    // Pointer has to be in the map before the pictures are loaded, since it stands in for those
    // that fail.
    addSystemCursor(CursorShape::Arrow,
                    {Id::Pointer, Id::Clickable, Id::Clicked, Id::Pickable, Id::Picked, Id::GoodJob});
    addSystemCursor(CursorShape::Hand, {Id::Grabable, Id::Grabbed, Id::Release, Id::Drop});
    addSystemCursor(CursorShape::SizeVertical, {Id::Up, Id::Down});
    addSystemCursor(CursorShape::SizeHorizontal, {Id::Left, Id::Right});
    addSystemCursor(CursorShape::SizeRising, {Id::DiagonalRightUpLeftDown});
    addSystemCursor(CursorShape::SizeFalling, {Id::DiagonalRightDownLeftUp});
    addSystemCursor(CursorShape::Wait, {Id::Busy});
    for (const OwnCursor& own : OwnCursors) {
        const RefPointer<WindowCursor> picture = LoadPicture(own);
        shapes[own.id] = picture ? picture : shapes[Id::Pointer];
    }
}

bool QMZCursor::Attach() {
    if (!RenderCursor::Attach())
        return false;
    // Hands over the starting shape. SetShape(Pointer) would not do so, as it returns early when
    // the shape stays the same.
    UpdateWindow();
    return true;
}

void QMZCursor::Show(bool shows) {
    isShown = shows;
    UpdateWindow();
}

WindowCursor* QMZCursor::GetWindowCursor(CursorId id) const {
    const auto found = shapes.find(id);
    return found == shapes.end() ? nullptr : found->second.Get();
}

bool QMZCursor::SetShape(CursorId newShape) {
    if (newShape == shape)
        return true;
    // None has no entry in the map and is still accepted. Any other id without a cursor is refused
    // before anything changes, so the old shape stays in force.
    if (newShape != CursorId::None && !GetWindowCursor(newShape))
        return false;
    shape = newShape;
    UpdateWindow();
    // Comes last, so that observers find the new shape already set, both here and in the window.
    Notifier<QMZCursorObserver>::Notify(&QMZCursorObserver::OnCursorChanged, newShape);
    return true;
}

void QMZCursor::UpdateWindow() {
    Window& window = GetManager().GetWindow();
    if (shape != CursorId::None)
        window.SetCursor(GetWindowCursor(shape));
    // Show(false) and the shape None each hide the cursor on their own. After Show(true) it stays
    // hidden while the shape is None.
    window.SetCursorVisible(isShown && shape != CursorId::None);
}

void QMZCursor::OnFinalRelease() {
    // Both bases have a version of this, so the call must be passed on to each.
    Notifier<QMZCursorObserver>::OnFinalRelease();
    RenderCursor::OnFinalRelease();
}
}
