#pragma once
#include "Foundation/Color.h"
#include "Foundation/RefPointer.h"
#include "UI/NineSlices.h"
#include <memory>

namespace PLOQ {
class Control;
class Render;
class TextLayoutRender;
class Texture;
class VertexBuffer;
struct Matrix3D;

// The few vertices that all controls of a window take turns on.
struct ControlDrawBuffers {
    // Null when the graphics card refuses.
    static std::unique_ptr<ControlDrawBuffers> Create(Render& render);
    ~ControlDrawBuffers();

    RefPointer<VertexBuffer> quad, slices, line;
};

enum class ViewportMode { TwoD, ThreeD };

// What a control draws with: where it lies in the present target, and flat shapes in its own units, on whole pixels.
//
//     void Needle::Draw(ControlDrawContext& context) {
//         context.SetViewport(ViewportMode::TwoD);
//         context.DrawLine({0, 0}, GetSize(), Color::Black());
//     }
//
// Shapes are blended whenever their colour or their picture may let something shine through.
class ControlDrawContext {
public:
    ControlDrawContext(Render& renderer, ControlDrawBuffers& sharedBuffers)
        : render(renderer), buffers(sharedBuffers) {}

    Render& GetRender() const { return render; }
    // Of the control being drawn, in its own units.
    const Vector2& GetSize() const { return place.size; }
    // What can be seen of it, in its own units.
    Rect GetLocalClip() const;
    // Where it lies in the target, and what can be seen of it there, in the target's pixels.
    Rect GetPixelRect() const;
    Rect GetPixelClip() const;

    // Cuts away what lies outside the control. TwoD: no depth, no light, own units. ThreeD: the viewport is the
    // control, with depth test, light and culling; the matrices are the caller's. Those states are set only when the
    // mode changes, so a Draw takes back what it changes of them, or calls ForgetViewport.
    void SetViewport(ViewportMode newMode);
    void ForgetViewport() { isModeKnown = false; }
    // For what follows in 2D, until the next SetViewport; `matrix` acts first.
    void MultiplyModelView(const Matrix3D& matrix);

    void FillRect(const Color& color, const Rect& rect);
    // One pixel wide, through the pixels that these points name.
    void DrawLine(const Vector2& from, const Vector2& to, const Color& color);
    // `source` is in the image's pixels, and may be mirrored. Where it is stretched, its neighbours don't shine in.
    void DrawImagePart(const Rect& rect, Texture& texture, const Rect& source, const Color& color = {});
    // Each source on its rectangle, as DrawImagePart would, in one go.
    void DrawSlices(const NineSlices& rects, Texture& texture, const NineSlices& sources, const Color& color = {});
    // `coordinates` are pixels divided by the texture's allocated size.
    void DrawImage(const Rect& rect, Texture& texture, const Rect& coordinates, const Color& color = {});
    // In the font's colour times `color`.
    void DrawText(const Vector2& corner, TextLayoutRender& text, const Color& color = {});
    // The top left `pixels` of a render target that was drawn into with the usual blending.
    void DrawBuffer(const Rect& rect, Texture& buffer, const Vector2& pixels, const Color& color = {});

    // Clears a buffer, or the window for null, and draws into it from now on, with so many pixels to a unit.
    void BeginTarget(Texture* target, const Color& clearColor, const Vector2& resolution = {1, 1});

private:
    friend class ControlDrawPass;

    // Of one control, in the units of the target.
    struct Place {
        static Place Whole(const Vector2& size) { return {{0, 0}, {1, 1}, Rect(size), size}; }
        Place Of(const Control& child) const;

        Vector2 origin, scale;
        Rect clip;
        Vector2 size;
    };

    void EnterMode(ViewportMode newMode);
    void DrawQuad(const Rect& rect, Texture* texture, const Rect& coordinates, const Color& color);
    void Submit(VertexBuffer& buffer, Texture* texture, const Color& color);

    Render& render;
    ControlDrawBuffers& buffers;
    Place place = Place::Whole({});
    Vector2 resolutionScale = {1, 1};
    ViewportMode mode = ViewportMode::TwoD;
    bool isModeKnown = false;
};
}
