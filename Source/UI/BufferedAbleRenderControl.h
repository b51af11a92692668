#pragma once
#include "Foundation/Color.h"
#include "Render/Texture.h"
#include "UI/Control.h"

namespace PLOQ {
// A control with a tint, which can keep a picture of itself and its children: with KeepsBuffer they are drawn only when
// one of them has changed, and the tint is that of the whole picture. It is hit without a mask, unless made invisible.
class BufferedAbleRenderControl : public Control {
public:
    struct BufferFormat {
        Texture::AlphaMode alphaMode = Texture::AlphaMode::AlphaChannel;
        // Pixels of the buffer to one own unit.
        Vector2 resolutionScale = {1, 1};

        friend bool operator==(const BufferFormat&, const BufferFormat&) = default;
    };

    explicit BufferedAbleRenderControl(ControlManager& controlManager);

    // Multiplies what it draws. Every change also decides whether it is hit without a mask: at alpha 0 it isn't.
    const Color& GetBlendColor() const { return blendColor; }
    void SetBlendColor(Color color);
    void SetAlpha(float alpha) { SetBlendColor({blendColor.r, blendColor.g, blendColor.b, alpha}); }
    // What a Draw multiplies with: white while buffered, since the buffer is tinted as a whole.
    Color GetEffectiveColor() const { return IsBuffered() ? Color::White() : blendColor; }

    // What the buffer holds where nothing is drawn.
    const Color& GetClearColor() const { return clearColor; }
    void SetClearColor(Color color);
    const BufferFormat& GetBufferFormat() const { return format; }
    void SetBufferFormat(const BufferFormat& newFormat);
    // Null without KeepsBuffer, and while the control has no area.
    Texture* GetBuffer() const { return buffer.Get(); }

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    bool BeginBuffering() override;
    void EndBuffering() override;
    bool BeginBufferedDraw(ControlDrawContext& context) override;
    void DrawBuffered(ControlDrawContext& context) override;

protected:
    // `units` are powers of two. Null when the graphics card refuses; the control then draws without a buffer.
    virtual RefPointer<Texture> CreateBuffer(const Vector2& units);
    virtual void ColorChanged() {}

private:
    bool RenewBuffer();

    Color blendColor, clearColor = Color::Transparent();
    BufferFormat format;
    RefPointer<Texture> buffer;
    Vector2 bufferUnits;
};
}
