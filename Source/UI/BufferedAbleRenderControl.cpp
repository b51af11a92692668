/*
 * Tints a control and, while it is buffered, has it drawn into a texture that is then drawn as a
 * whole with the tint. BeginBuffering gets the texture from RenewBuffer, changes of size or format
 * may replace it, and EndBuffering drops it. BeginBufferedDraw directs drawing into the texture,
 * and DrawBuffered draws the result. `bufferUnits` remembers the size in own units that the
 * texture was made for.
 */
#include "UI/BufferedAbleRenderControl.h"
#include "Render/Render.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include <bit>

namespace PLOQ {
BufferedAbleRenderControl::BufferedAbleRenderControl(ControlManager& controlManager) : Control(controlManager) {
    SetHitWithoutMask(true);
}

// Not within a tolerance: a fade must arrive at exactly 0 and 1.
static bool IsSame(const Color& a, const Color& b) {
    return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a;
}

void BufferedAbleRenderControl::SetBlendColor(Color color) {
    // Clamped before the comparison, so that a colour out of range doesn't count as a change when
    // it ends up the same.
    color.Clamp();
    if (IsSame(std::exchange(blendColor, color), color))
        return;
    const HeldControl held(this);
    SetHitWithoutMask(color.a > 1 / 65535.0f);
    ColorChanged();
    // The picture in a buffer is drawn with white and stays valid under a new tint, so only the
    // parent has to draw again.
    if (!IsBuffered())
        InvalidateUnlessDrawing();
    else if (IsVisibleInParent() && !GetManager().IsDrawing())
        InvalidateParent();
}

void BufferedAbleRenderControl::SetClearColor(Color color) {
    color.Clamp();
    // Only a buffer is ever cleared with this colour. Without one the value is just kept for
    // later.
    if (!IsSame(std::exchange(clearColor, color), color) && IsBuffered())
        InvalidateUnlessDrawing();
}

void BufferedAbleRenderControl::SetBufferFormat(const BufferFormat& newFormat) {
    if (std::exchange(format, newFormat) == newFormat || !HasBehaviour(KeepsBuffer))
        return;
    if (!RenewBuffer())
        RemoveBehaviour(KeepsBuffer);
}

static unsigned ToPowerOfTwo(float length) {
    // The limits come first because std::bit_ceil needs a result that fits its type. 300 gives
    // 512, and 0.2 rounds to 0 and gives 1.
    return std::bit_ceil(static_cast<unsigned>(Min(Max(RoundToPixel(length), 1), 1 << 30)));
}

RefPointer<Texture> BufferedAbleRenderControl::CreateBuffer(const Vector2& units) {
    Texture::RenderTargetCreateArgs2D arguments;
    arguments.wrapMode = Texture::WrapMode::ClampToEdge;
    arguments.alphaMode = format.alphaMode;
    arguments.width = ToPowerOfTwo(units.x * format.resolutionScale.x);
    arguments.height = ToPowerOfTwo(units.y * format.resolutionScale.y);
    return GetManager().GetRender().CreateTexture(arguments);
}

bool BufferedAbleRenderControl::RenewBuffer() {
    buffer = nullptr;
    bufferUnits = {};
    // No area counts as success, so KeepsBuffer stays. `bufferUnits` is then zero, which suits no
    // real size, and RectangleChanged makes the texture once there is an area.
    if (!GetRect().HasArea())
        return true;
    bufferUnits = {static_cast<float>(ToPowerOfTwo(GetSize().x)), static_cast<float>(ToPowerOfTwo(GetSize().y))};
    buffer = CreateBuffer(bufferUnits);
    Invalidate();
    return buffer != nullptr;
}

void BufferedAbleRenderControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    const auto suits = [&](Axis axis) {
        const float length = Along(GetSize(), axis), room = Along(bufferUnits, axis);
        // Room for 256 serves lengths from 128 to 256. Including the exact half keeps a size that
        // wavers between 128 and 129 from renewing the texture each time.
        return room / 2 <= length && length <= room;
    };
    if (HasBehaviour(KeepsBuffer) && GetRect().HasArea() && !(suits(Axis::X) && suits(Axis::Y)) && !RenewBuffer())
        RemoveBehaviour(KeepsBuffer);
    Control::RectangleChanged(oldPosition, oldSize);
}

bool BufferedAbleRenderControl::BeginBuffering() {
    return Control::BeginBuffering() && RenewBuffer();
}

void BufferedAbleRenderControl::EndBuffering() {
    buffer = nullptr;
    bufferUnits = {};
    Control::EndBuffering();
}

// How much of its buffer a control takes up.
static Vector2 GetBufferPixels(const BufferedAbleRenderControl& control) {
    const Vector2& scale = control.GetBufferFormat().resolutionScale;
    // Usually less than the whole texture: 300 by 100 units at scale 2 fill 600 by 200 pixels of
    // 1024 by 256.
    return {control.GetSize().x * scale.x, control.GetSize().y * scale.y};
}

bool BufferedAbleRenderControl::BeginBufferedDraw(ControlDrawContext& context) {
    if (!buffer)
        return false;
    GetManager().GetRender().SetDrawnSize(buffer.Get(), GetBufferPixels(*this));
    context.BeginTarget(buffer.Get(), clearColor, format.resolutionScale);
    return true;
}

void BufferedAbleRenderControl::DrawBuffered(ControlDrawContext& context) {
    if (!buffer)
        return;
    context.SetViewport(ViewportMode::TwoD);
    context.DrawBuffer(Rect(GetSize()), *buffer, GetBufferPixels(*this), blendColor);
}
}
