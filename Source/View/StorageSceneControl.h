#pragma once
#include "View/ModelControl.h"

namespace PLOQ {
// A thumbnail of a model as it was read from its file.
class StorageSceneControl : public ModelControl {
public:
    using ModelControl::ModelControl;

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
