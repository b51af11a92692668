#pragma once
#include "View/ModelControl.h"
#include <optional>

namespace PLOQ {
// A thumbnail of any number of bricks. While it has KeepsBuffer it also keeps the picture of the bricks by itself, so
// that a frame or a button that lights up draws none of them.
//
// Without a graphics card, thousands of bricks take seconds. So a large model is painted between frames, some bricks
// with each update; meanwhile its former picture stays, or the sign.
class WholeModelControl : public ModelControl, private UpdateObserver {
public:
    using ModelControl::ModelControl;

    // ResetGeometry after an edit of what it shows. A large model waits with that until the edits pause.
    void OnModelEdited();
    // It keeps a picture, and that shows the model as it is.
    bool IsPictureUpToDate() const;

    void EndBuffering() override;
    bool BeginBufferedDraw(ControlDrawContext& context) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

private:
    // A picture in the making.
    struct Painting {
        RefPointer<Texture> target;
        Vector2 angles;
        BasicArray<unsigned> order;
        unsigned paintedCount = 0;
    };

    void ForgetGeometry() override;
    void RequestPicture() override;
    void Update() override;

    bool IsLarge() const;
    Vector2 GetPictureSize() const;
    void RenewGeometry();
    void StartPaintingIfStale();
    // During a frame. The renderer's target is another afterwards.
    void PaintSome();
    void PaintBetweenFrames();

    RefPointer<Texture> picture;
    std::optional<Painting> painting;
    // Neither of the two has the present meshes and angles.
    bool isStale = true;
    // Of the last edit, while it waits for a pause.
    std::optional<std::uint64_t> editedAtMs;
};
}
