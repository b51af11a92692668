#pragma once
#include "View/WholeModelControl.h"

namespace PLOQ {
// A thumbnail of a model as it was read from its file.
class StorageSceneControl : public WholeModelControl {
public:
    using WholeModelControl::WholeModelControl;

    // It is kept alive, and seen from where its camera stands, if it has one. Makes the control interactive.
    void SetStorageScene(StorageScene2& shown);
    // Null before that.
    StorageScene2* GetStorageScene() const { return model.Get(); }

protected:
    void ListNeeds(LazyLoadData& needs) const override;
    bool AddParts(BrickDraw& draw, MaterialSet set) override;

private:
    RefPointer<StorageScene2> model;
};
}
