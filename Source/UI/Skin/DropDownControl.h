#pragma once
#include "UI/ButtonControl.h"
#include "UI/ControlManagerObserver.h"

namespace PLOQ {
class DropDownControl;

class DropDownControlObserver : public Observer<DropDownControl, DropDownControlObserver> {
public:
    virtual void OnItemSelected(Control& /*item*/, int /*index*/) {}
};

// A face of 141 x 22 with a text and an arrow; a press opens a list of controls, eight to a column, and a press on one
// of these chooses it. What the face says is up to the observers.
//
// The list hangs below the face and would be cut away with it: give it a parent with room, by SetListParent.
class DropDownControl : public RenderControl,
                        public Notifier<DropDownControlObserver>,
                        private ControlObserver,
                        private ControlManagerObserver {
public:
    // Whether observers also hear when the user chooses what is chosen already.
    enum class Telling { ChangesOnly, Always };

    explicit DropDownControl(ControlManager& controlManager, Telling newTelling = Telling::ChangesOnly);

    // False without the atlas.
    [[nodiscard]] bool Create(Control* newParent, Control* after, const Vector2& newPosition);
    // On top of its other children.
    void SetListParent(Control& listParent);
    Control& GetList() const { return *list; }

    // Items are held, and must take mouse input. Both add to those that are there.
    void AddItem(Control& item) { SetItems({&item}); }
    void SetItems(const BasicArray<RefPointer<Control>>& moreItems);
    const BasicArray<RefPointer<Control>>& GetItems() const { return items; }
    // -1 at first.
    int GetSelectedIndex() const { return selectedIndex; }
    // Always tells the observers. Nothing for a number without an item.
    void Select(int index);
    // Of the face.
    bool SetText(const String& text) override { return face->SetText(text); }
    String GetText() const { return face->GetText(); }

    void Hidden() override;
    void Disabled() override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<DropDownControlObserver>::AddObserver;
    using Notifier<DropDownControlObserver>::RemoveObserver;

private:
    void OnMousePressed(Control& sender, const Vector2&, int) override;
    void OnManagerMousePressed(const Vector2& mouse, int) override;
    void LayOutItems();

    RefPointer<RenderControl> face, list;
    RefPointer<ButtonControl> arrow;
    BasicArray<RefPointer<Control>> items;
    int selectedIndex = -1;
    Telling telling;
};
}
