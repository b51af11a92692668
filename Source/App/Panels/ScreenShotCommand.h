#pragma once
#include "Editing/EditorCommand.h"
#include "Storage/Path.h"

namespace PLOQ {
// Saves the 3D view as "QMZScreenShot1.png", 2, 3, ... in the user's pictures, and tells where. Grey without bricks.
class ScreenShotCommand : public EditorCommand {
public:
    explicit ScreenShotCommand(BrickConnectSceneControl& control);

    // Made when it is missing. Null when that fails.
    static RefPointer<Directory> GetPicturesDirectory();

protected:
    // What is drawn in place of the model; null for the model itself.
    virtual RenderQueue* FillQueue() { return nullptr; }

private:
    void TakeScreenShot();
};
}
