/*
 * Draws the rectangles, pictures, text and lines of controls through three shared vertex buffers.
 * BeginTarget chooses and clears the target, SetViewport then sets up the render for the current
 * place, and the drawing methods work in that control's own units. Each of them overwrites a
 * shared buffer and draws it at once through Submit, so nothing is collected for later. Render
 * state set on entering a mode is relied on until the mode changes, so whatever alters it in
 * between has to put it back.
 */
#include "UI/ControlDrawContext.h"
#include "Render/Render.h"
#include "Render/TextLayoutRender.h"
#include "UI/Control.h"

namespace PLOQ {
static constexpr unsigned SliceCount = 9, MostVertices = 4 * SliceCount;

// Null when the render can't create one. The indices are written once here; positions, colours and
// coordinates change with each drawing, hence a dynamic buffer.
static RefPointer<VertexBuffer> CreateBuffer(Render& render, unsigned vertexCount, const BasicArray<int>& indices,
                                             PrimitiveType type) {
    VertexBuffer::CreateArgs arguments(vertexCount, indices.Size());
    arguments.dynamic = true;
    arguments.colorSetCount = 1;
    arguments.texCoordDims = {2};
    RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(arguments);
    if (buffer) {
        buffer->SetIndices(indices.Data(), 0, indices.Size(), 0);
        buffer->SetPrimitiveType(type);
    }
    return buffer;
}

std::unique_ptr<ControlDrawBuffers> ControlDrawBuffers::Create(Render& render) {
    BasicArray<int> sliceIndices;
    // Two triangles for each slice, from corners in the order that WriteCorners uses: top left,
    // top right, bottom left, bottom right. The second slice gets 4, 5, 6 and 6, 5, 7.
    for (int first = 0; first < static_cast<int>(MostVertices); first += 4)
        sliceIndices.Append({first, first + 1, first + 2, first + 2, first + 1, first + 3});
    auto buffers = std::make_unique<ControlDrawBuffers>();
    buffers->quad = CreateBuffer(render, 4, {0, 1, 2, 3}, PrimitiveType::TriangleStrip);
    buffers->slices = CreateBuffer(render, MostVertices, sliceIndices, PrimitiveType::Triangles);
    buffers->line = CreateBuffer(render, 2, {0, 1}, PrimitiveType::Lines);
    // All three or none, so the drawing methods need not check for a missing buffer.
    return buffers->quad && buffers->slices && buffers->line ? std::move(buffers) : nullptr;
}

ControlDrawBuffers::~ControlDrawBuffers() = default;

static Vector2 Times(const Vector2& a, const Vector2& b) {
    return {a.x * b.x, a.y * b.y};
}

ControlDrawContext::Place ControlDrawContext::Place::Of(const Control& child) const {
    // Origins and clips stay in the units of the target before `resolutionScale`. In a place with
    // origin 10 and scale 2, a child at 5 with scale 3 gets origin 20 and scale 6.
    Place inner{Times(child.GetPosition(), scale) + origin, Times(child.GetScale(), scale), clip, child.GetSize()};
    // The clip can only shrink on the way down, so a child never shows outside the controls above
    // it.
    inner.clip.Intersect({inner.origin, Times(inner.size, inner.scale)});
    return inner;
}

Rect ControlDrawContext::GetLocalClip() const {
    // The way back from Place::Of: a clip that starts at 30, with origin 10 and scale 2, starts at
    // 10 for the control.
    Rect clip(place.clip.Position() - place.origin, place.clip.Size());
    clip.DivideBy(place.scale);
    return clip;
}

Rect ControlDrawContext::GetPixelRect() const {
    Rect rect(place.origin, Times(place.size, place.scale));
    rect.Scale(resolutionScale);
    return rect;
}

Rect ControlDrawContext::GetPixelClip() const {
    Rect clip = place.clip;
    clip.Scale(resolutionScale);
    return clip;
}

void ControlDrawContext::SetViewport(ViewportMode newMode) {
    // Setting up a mode resets much of the render's state, so neighbours that share a mode skip
    // it. The place differs from control to control and is set below each time.
    if (!isModeKnown || mode != newMode)
        EnterMode(newMode);
    if (mode == ViewportMode::ThreeD) {
        // In 3D the control's rectangle is the viewport itself, and the matrices are left to
        // whoever draws. In 2D the viewport stays the whole target, and the world matrix moves the
        // control into place.
        render.SetViewport(GetPixelRect());
    } else {
        const Vector2 scale = Times(place.scale, resolutionScale), origin = Times(place.origin, resolutionScale);
        Matrix3D matrix;
        matrix.SetScale(scale.x, scale.y, 1);
        // Whole pixels, so that pictures and text stay sharp: an origin of 10.25 at resolution 2
        // is 20.5 and becomes 20.
        matrix.SetPosition({std::floor(origin.x), std::floor(origin.y), 0});
        render.SetWorldMatrix(matrix);
    }
    render.SetScissor(GetPixelClip());
}

void ControlDrawContext::EnterMode(ViewportMode newMode) {
    mode = newMode;
    isModeKnown = true;
    const bool is3D = mode == ViewportMode::ThreeD;
    render.SetMaterial(nullptr);
    render.SetShader(nullptr);
    render.SetTexture(nullptr, 0);
    render.EnableDepthTest(is3D);
    render.EnableLighting(is3D);
    render.SetCullMode(is3D ? CullMode::Back : CullMode::None);
    render.SetBlendFunc(BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
    render.EnableBlending(true);
    if (is3D)
        return;
    // One unit of the projection is one pixel of the target, or of the window when there is none.
    // It fits that size only, so another target needs the mode to be entered again.
    const Texture* target = render.GetRenderTarget();
    const Rect whole(target ? target->GetAllocatedSize() : render.GetWindowSize());
    Matrix3D projection;
    projection.MakeOrthographic(whole, -1, 1);
    render.SetViewport(whole);
    render.SetProjectionMatrix(projection);
    render.SetViewMatrix(Matrix3D::Identity());
}

void ControlDrawContext::MultiplyModelView(const Matrix3D& matrix) {
    // In 2D this lasts until the next SetViewport, which sets the world matrix anew.
    render.SetWorldMatrix(render.GetWorldMatrix() * matrix);
}

static Color Premultiply(const Color& color) {
    return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

void ControlDrawContext::BeginTarget(Texture* target, const Color& clearColor, const Vector2& resolution) {
    resolutionScale = resolution;
    ForgetViewport();
    render.SetRenderTarget(target);
    // Scissor and depth writing can both limit what a clear reaches, so they are set before it.
    render.DisableScissor();
    const bool isOpaque = !target || target->GetAlphaMode() == Texture::AlphaMode::Opaque;
    // A target with alpha collects premultiplied colours, as DrawBuffer expects when it draws that
    // target later. An opaque one gets full alpha.
    render.SetClearColor(isOpaque ? Color(clearColor.r, clearColor.g, clearColor.b, 1) : Premultiply(clearColor));
    render.SetDepthWrite(true);
    render.Clear(Render::ColorBuffer | Render::DepthBuffer | Render::StencilBuffer);
}

static void WriteCorners(const Rect& rect, Vector3* corners) {
    // Rounding each edge, not the size, lets neighbours that share an edge meet without gap or
    // overlap: 10.6 to 20.6 and 20.6 to 30.6 become 10 to 20 and 20 to 30.
    const float x0 = std::floor(rect.x0), y0 = std::floor(rect.y0), x1 = std::floor(rect.x1), y1 = std::floor(rect.y1);
    corners[0] = {x0, y0, 0};
    corners[1] = {x1, y0, 0};
    corners[2] = {x0, y1, 0};
    corners[3] = {x1, y1, 0};
}

static void WriteCorners(const Rect& rect, Vector2* corners) {
    corners[0] = rect.Position();
    corners[1] = rect.CornerX1Y0();
    corners[2] = rect.CornerX0Y1();
    corners[3] = rect.CornerX1Y1();
}

// The outer pixels of a stretched picture would be mixed with whatever lies beside it on its sheet. So it is read only
// from the middle of its first pixel to the middle of its last.
static void KeepInside(float& from, float& to, float drawnLength) {
    // Nothing changes at the original size or below. A source from 10 to 20 drawn 40 long is read
    // from 10.5 to 19.5, and a mirrored one, from 20 to 10, from 19.5 to 10.5.
    if (Abs(drawnLength) <= Abs(to - from) || from == to)
        return;
    const float half = to > from ? 0.5f : -0.5f;
    from += half;
    to -= half;
}

static Rect ToCoordinates(Rect source, const Rect& drawn, const Texture& texture) {
    KeepInside(source.x0, source.x1, drawn.Width());
    KeepInside(source.y0, source.y1, drawn.Height());
    // By the allocated size, because coordinates from 0 to 1 span the whole storage, which may be
    // larger than the picture.
    source.DivideBy(texture.GetAllocatedSize());
    return source;
}

void ControlDrawContext::Submit(VertexBuffer& buffer, Texture* texture, const Color& color) {
    const unsigned count = buffer.GetVertexCount();
    // Room for the largest buffer, the slices; a buffer with more vertices would write past the
    // end. The copy below takes four floats in a row, starting at `r`.
    float colors[MostVertices][4];
    for (unsigned i = 0; i < count; ++i)
        std::memcpy(colors[i], &color.r, sizeof colors[i]);
    buffer.SetColorsRaw(colors, 0, count, 0);
    render.SetVertexBuffer(&buffer);
    render.SetTexture(texture, 0);
    // Blending is left out only when neither the colour nor the texture can let anything through.
    render.EnableBlending(color.a != 1 || (texture && texture->GetAlphaMode() != Texture::AlphaMode::Opaque));
    render.DrawVertexBuffer();
}

void ControlDrawContext::DrawQuad(const Rect& rect, Texture* texture, const Rect& coordinates, const Color& color) {
    Vector3 positions[4];
    Vector2 corners[4];
    WriteCorners(rect, positions);
    WriteCorners(coordinates, corners);
    buffers.quad->SetPositionsRaw(positions, 0, 4, 0);
    buffers.quad->SetTexCoordsRaw(corners, 0);
    Submit(*buffers.quad, texture, color);
}

void ControlDrawContext::FillRect(const Color& color, const Rect& rect) {
    DrawQuad(rect, nullptr, {}, color);
}

void ControlDrawContext::DrawLine(const Vector2& from, const Vector2& to, const Color& color) {
    // Through the middle of the pixels: on their border a smoothed line would be two grey ones.
    const Vector3 ends[] = {{std::floor(from.x) + 0.5f, std::floor(from.y) + 0.5f, 0},
                            {std::floor(to.x) + 0.5f, std::floor(to.y) + 0.5f, 0}};
    buffers.line->SetPositionsRaw(ends, 0, 2, 0);
    render.SetLineWidth(1);
    Submit(*buffers.line, nullptr, color);
}

void ControlDrawContext::DrawImage(const Rect& rect, Texture& texture, const Rect& coordinates, const Color& color) {
    DrawQuad(rect, &texture, coordinates, color);
}

void ControlDrawContext::DrawImagePart(const Rect& rect, Texture& texture, const Rect& source, const Color& color) {
    DrawQuad(rect, &texture, ToCoordinates(source, rect, texture), color);
}

void ControlDrawContext::DrawSlices(const NineSlices& rects, Texture& texture, const NineSlices& sources,
                                    const Color& color) {
    Vector3 positions[MostVertices];
    Vector2 corners[MostVertices];
    for (unsigned i = 0; i < SliceCount; ++i) {
        // The buffer is drawn with all its vertices each time, so a slice without area has its
        // corners put on one point, where it covers nothing.
        WriteCorners(rects[i].HasArea() ? rects[i] : Rect(), positions + 4 * i);
        WriteCorners(ToCoordinates(sources[i], rects[i], texture), corners + 4 * i);
    }
    buffers.slices->SetPositionsRaw(positions, 0, MostVertices, 0);
    buffers.slices->SetTexCoordsRaw(corners, 0);
    Submit(*buffers.slices, &texture, color);
}

void ControlDrawContext::DrawText(const Vector2& corner, TextLayoutRender& text, const Color& color) {
    if (text.IsEmpty())
        return;
    const Rect rect(corner, text.GetSize());
    // Tested before the texture is asked for, so text that is out of sight costs no drawing.
    Rect inSight = GetLocalClip();
    inSight.Intersect(rect);
    if (!inSight.HasArea())
        return;
    // The texture has the font's colour already, but for its alpha.
    if (Texture* texture = text.GetTexture())
        DrawQuad(rect, texture, text.GetTexCoords(),
                 {color.r, color.g, color.b, color.a * text.GetFont()->GetColor().a});
}

void ControlDrawContext::DrawBuffer(const Rect& rect, Texture& buffer, const Vector2& pixels, const Color& color) {
    // A buffer's first row is its lowest, and its colours are multiplied by their alpha already.
    const Vector2 storage = buffer.GetAllocatedSize();
    // The source must not be multiplied by its alpha a second time. For the same reason the colour
    // is premultiplied: at alpha 0.5 it has to halve the red, green and blue as well.
    render.SetBlendFunc(BlendFactor::One, BlendFactor::OneMinusSourceAlpha);
    // With 384 of 512 rows in use, the top edge reads at 1 and the bottom edge at 0.25, which
    // turns the picture upright and leaves out the unused rows.
    DrawQuad(rect, &buffer, {0, 1, pixels.x / storage.x, 1 - pixels.y / storage.y}, Premultiply(color));
    // EnterMode sets this only when the mode changes, so the next drawing would otherwise blend
    // with the wrong factors.
    render.SetBlendFunc(BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
}
}
