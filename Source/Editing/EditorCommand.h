#pragma once
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/UndoManager.h"
#include "Foundation/Command.h"

namespace PLOQ {
// A command about the model of a scene control. It asks `condition` afresh whenever the model, the selection or the
// history changes. While a model is loading, and once the control has gone, it is grey.
//
//     new EditorCommand(control, HasSelection, [&] { control.GetEdits().DeleteSelection(); });
class EditorCommand : public Command, private BrickConnectSceneControlObserver, private UndoManagerObserver {
public:
    using Condition = std::function<bool(const BrickConnectSceneControl&)>;
    static bool HasBricks(const BrickConnectSceneControl& control);
    static bool HasSelection(const BrickConnectSceneControl& control);

    EditorCommand(BrickConnectSceneControl& control, Condition condition, std::function<void()> work);

    void Do() final;
    void UpdateEnable() final;
    void OnFinalRelease() override;

protected:
    // There while the command is enabled.
    BrickConnectSceneControl& GetSceneControl() const { return *BrickConnectSceneControlObserver::GetSubject(); }

private:
    void OnDetached(BrickConnectSceneControl*) override { UpdateEnable(); }
    void OnSceneReplaced() override { UpdateEnable(); }
    void OnModelLoadStarted(StorageScene2&) override { SetEnable(false); }
    void OnModelLoaded(StorageScene2&, bool) override { UpdateEnable(); }
    void OnSceneContentChanged() override { UpdateEnable(); }
    void OnSelectionEmptyChanged(bool) override { UpdateEnable(); }
    void OnCanUndoChanged(bool) override { UpdateEnable(); }
    void OnCanRedoChanged(bool) override { UpdateEnable(); }

    const Condition isPossible;
    const std::function<void()> action;
};
}
