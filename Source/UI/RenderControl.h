#pragma once
#include "Render/TextLayoutRender.h"
#include "UI/BufferedAbleRenderControl.h"
#include "UI/NineSlices.h"

namespace PLOQ {
class Shader;

// A control that shows an image, or else its blend colour, and a text on top.
//
//     RefPointer<RenderControl> label(new RenderControl(manager));
//     label->Create({.parent = panel});
//     label->SetTransparent(true);
//     label->SetFont(font);
//     label->SetText("Bricks");
//     label->ResizeToFitText();
//
// It is complete when constructed, and has SizeFromImage then: every new image gives it its size, unless it is tiled or
// drawn as a frame. With WrapsText, lines break at its width.
class RenderControl : public BufferedAbleRenderControl {
public:
    using HorizontalAlignment = TextLayout::HorizontalAlignment;
    using VerticalAlignment = TextLayout::VerticalAlignment;
    enum class FrameCenter { Drawn, Empty };

    explicit RenderControl(ControlManager& controlManager);
    ~RenderControl() override;

    // Null is no image. `source` is in the image's pixels, and may be mirrored; without it the whole image shows.
    Texture* GetImage() const { return image.Get(); }
    void SetImage(Texture* texture, const std::optional<Rect>& source = std::nullopt);
    // One that the ImageLoader knows; any other name is no image.
    void SetImageByName(const String& name);
    const Rect& GetImageRect() const { return imageRect; }
    void SetImageRect(const std::optional<Rect>& source) { SetImage(image.Get(), source); }
    // In force while the image is drawn; null for none.
    void SetImageShader(Shader* shader);
    // Repeats the whole texture instead of stretching the image.
    bool IsTileImage() const { return isTiled; }
    void SetTileImage(bool tiles);
    // As a frame, the image's borders keep their widths. The control can't be smaller than the sums afterwards.
    void SetFrame(const FrameWidths& columns, const FrameWidths& rows, FrameCenter center = FrameCenter::Drawn);
    const FrameWidths& GetFrameWidths(Axis axis) const { return axis == Axis::X ? frameColumns : frameRows; }
    FrameCenter GetFrameCenter() const { return frameCenter; }
    bool IsDrawImageAsFrame() const { return isFrame; }
    void SetDrawImageAsFrame(bool drawsFrame);
    // Without an image, a transparent control isn't filled.
    bool IsTransparent() const { return isTransparent; }
    void SetTransparent(bool transparent);

    // The setters answer false when the renderer makes no text layout. Nothing shows without a font.
    String GetText() const { return textLayout ? textLayout->GetText() : String(); }
    virtual bool SetText(const String& text);
    Font* GetFont() const { return textLayout ? textLayout->GetFont() : nullptr; }
    virtual bool SetFont(Font* font);
    bool SetTextAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical);
    bool SetHAlignment(HorizontalAlignment horizontal);
    bool SetVAlignment(VerticalAlignment vertical);
    // Added to the place that the alignment gives.
    const Vector2& GetAlignmentOffsets() const { return textOffset; }
    void SetAlignmentOffsets(const Vector2& offset);
    void SetHAlignmentOffset(float offset) { SetAlignmentOffsets({offset, textOffset.y}); }
    void SetVAlignmentOffset(float offset) { SetAlignmentOffsets({textOffset.x, offset}); }
    // Null until something about the text has been set, or it is ensured.
    TextLayoutRender* GetTextLayout() const { return textLayout.Get(); }
    TextLayoutRender* EnsureTextLayout();
    void SetTextLayout(TextLayoutRender* layout);
    // Both stay within the size of a plain image. `maxWidth` is where lines break; 0 is nowhere.
    virtual bool ResizeToFitText(int maxWidth = 0);
    virtual bool ResizeHeightToFitText();

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void Draw(ControlDrawContext& context) override;

protected:
    // The steps of Draw, in the effective colour; the viewport is set. DrawImage comes only with an image.
    virtual void DrawImage(ControlDrawContext& context, const Color& color);
    void DrawText(ControlDrawContext& context, const Color& color);

private:
    // A member and no base, so that derived classes are free to be observers of their own.
    class Watcher : public TextureObserver, public TextLayoutObserver {
    public:
        explicit Watcher(Control& watching) : control(watching) {}
        void OnTextureChanged(int) override { control.InvalidateUnlessDrawing(); }
        void OnTextLayoutChanged(TextLayout*) override { control.InvalidateUnlessDrawing(); }
        void OnFinalRelease() override {}

    private:
        Control& control;
    };

    bool ShowsPlainImage() const { return image && !isFrame && !isTiled; }
    Vector2 MeasureText(int maxWidth);
    void WrapTextAtWidth();

    RefPointer<Texture> image;
    RefPointer<Shader> imageShader;
    RefPointer<TextLayoutRender> textLayout;
    Rect imageRect;
    Vector2 textOffset;
    FrameWidths frameColumns, frameRows;
    FrameCenter frameCenter = FrameCenter::Drawn;
    bool isTransparent = false, isFrame = false, isTiled = false;
    Watcher watcher{*this};
};
}
