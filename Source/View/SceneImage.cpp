/*
 * Draws meshes into a picture, reads the pixels back into a bitmap and can encode that as PNG.
 * RenderToImage has the view fill the render's first queue; RenderQueueToImage draws a queue with
 * lights, sky and an optional effect. Both end in DrawToImage, which owns the frame: it sets and
 * clears the target, calls back for the drawing, reads the pixels and puts the previous target
 * back. The steps change the render's matrices as they go, so their order matters.
 */
#include "View/SceneImage.h"
#include "Render/Camera.h"
#include "Render/PNGBitmapCodec.h"
#include "Render/PostProcessingEffect.h"
#include "Render/RenderQueue.h"
#include "Render/Skybox.h"
#include "View/SceneView.h"
#include <bit>

namespace PLOQ {
Light MakeDirectionalLight(float diffuse, float specular, const Vector3& from) {
    Light light;
    light.diffuse = Color(diffuse, diffuse, diffuse, 1);
    light.specular = Color(specular, specular, specular, 1);
    light.direction = from;
    return light;
}

const SceneLights& GetSceneLights() {
    static const SceneLights lights{MakeDirectionalLight(0.7f, 0.7f, {1.01f, 1.01f, 1.01f}),
                                    MakeDirectionalLight(0.65f, 0.65f, {-1.01f, 1.01f, -1.01f}),
                                    MakeDirectionalLight(0.3f, 0.3f, {0.501f, -1.01f, -1.01f})};
    return lights;
}

void SetLights(Render& render, const SceneLights& lights) {
    // The lights are set under an identity matrix, which stays behind: whoever draws next must set
    // the camera's view matrix after this call.
    render.SetViewMatrix(Matrix3D::Identity());
    for (unsigned i = 0; i < lights.size(); ++i)
        render.SetLight(&lights[i], i);
}

void ClearLights(Render& render) {
    for (unsigned i = 0; i < std::tuple_size_v<SceneLights>; ++i)
        render.SetLight(nullptr, i);
}

void DrawSkybox(Render& render, Skybox& skybox, const Camera& camera, const Vector2& viewSize) {
    Camera wide = camera;
    // A quarter of the focal length gives a wider view, but 12 is the least: 80 becomes 20, while
    // 40 would give 10 and becomes 12.
    wide.SetFocalLength(Max(12.0f, camera.GetFocalLength() / 4));
    // Widened once more, it would look past the sky.
    wide.SetFrameAspect(MaxFloat);
    wide.SetViewportSize(viewSize.x, viewSize.y);
    // The sky's projection stays set, so the caller has to set its own before drawing anything
    // else.
    render.SetProjectionMatrix(wide.GetProjectionMatrix());
    skybox.Render();
}

Bitmap::Bitmap(unsigned width, unsigned height, Alpha alpha) {
    settings.width = width;
    settings.height = height;
    settings.pixelFormat = alpha == Alpha::With ? PixelFormats::BGRA : PixelFormats::BGR;
    settings.pitch = static_cast<int>(ComputeRowByteCount(width, BitsPerPixel(settings.pixelFormat)));
    // Widened before multiplying, so that the size of a large picture doesn't overflow an int. The
    // pointer in the settings is taken after this, since resizing may move the pixels.
    pixels.Resize(std::size_t(settings.pitch) * height);
    settings.byteSize = pixels.Size();
    settings.pixels = pixels.Data();
}

RefPointer<DataStream> EncodePNG(const Bitmap& bitmap) {
    const RefPointer<BitmapCodec> codec(new PNGBitmapCodec);
    const unsigned most = codec->GetMaxEncodedSize(bitmap.GetSettings());
    if (most == 0)
        return nullptr;
    // The encoded size isn't known beforehand, so the buffer has the largest size that the codec
    // names. The stream owns it and frees it, also when encoding fails.
    codec->SetStream(new DataStream(new std::uint8_t[most], most, DataStream::Ownership::Owned));
    return codec->Encode(bitmap.GetSettings()) ? codec->GetStream() : nullptr;
}

RefPointer<Texture> CreateImageTarget(Render& render, unsigned width, unsigned height) {
    Texture::RenderTargetCreateArgs2D args;
    args.wrapMode = Texture::WrapMode::ClampToEdge;
    args.alphaMode = Texture::AlphaMode::AlphaChannel;
    args.width = width;
    args.height = height;
    return render.CreateTexture(args);
}

// Sets each state anew instead of counting on what earlier drawing has left, such as a scissor or
// blending.
void SetUpTarget(Render& render, Texture* target, const Rect& picture) {
    render.SetRenderTarget(target);
    render.SetViewport(picture);
    render.DisableScissor();
    render.SetMaterial(nullptr);
    render.SetTexture(nullptr, 0);
    render.EnableBlending(false);
    render.EnableDepthTest(true);
    render.SetDepthWrite(true);
    render.EnableLighting(true);
    render.SetCullMode(CullMode::Back);
}

static Vector2 GetSize(const Bitmap& image) {
    return {static_cast<float>(image.GetWidth()), static_cast<float>(image.GetHeight())};
}

// A transparent ground is black while it is drawn on, or see-through bricks would take on its colour.
static Color GetClearColor(const Bitmap& image, const Color& background) {
    return image.HasAlpha() ? Color::Transparent() : background;
}

// For viewers that know no alpha.
static void ColorEmptyPixels(Bitmap& image, const Color& background) {
    // Adding a half rounds to the nearest byte: 0.8 gives 204.
    const auto byte = [](float channel) { return static_cast<std::uint8_t>(255 * channel + 0.5f); };
    const std::uint8_t color[] = {byte(background.b), byte(background.g), byte(background.r)};
    // With alpha a pixel has 4 bytes, in the order blue, green, red, alpha. Three are written, so
    // the pixel stays fully transparent. Without alpha the loop ends at once.
    for (std::size_t pixel = 0; image.HasAlpha() && pixel < image.GetSettings().byteSize; pixel += 4)
        if (image.GetPixels()[pixel + 3] == 0)
            std::ranges::copy(color, image.GetPixels() + pixel);
}

bool DrawToImage(Render& render, Bitmap& image, Texture* target, const Color& background,
                 const std::function<void()>& draw) {
    const Rect picture(GetSize(image));
    // An empty picture, or one larger than what it is drawn on, is refused before the render's
    // state is touched.
    if (!picture.HasArea() || !picture.IsInside(Rect(target ? target->GetAllocatedSize() : render.GetWindowSize())))
        return false;
    // What is covered of a window has no pixels to read.
    const RefPointer<Texture> used = target ? target : CreateImageTarget(render, image.GetWidth(), image.GetHeight());
    // Held by reference, so that it still exists when it is put back.
    const RefPointer<Texture> previous = render.GetRenderTarget();
    if (!render.BeginFrame())
        return false;
    render.SetDrawnSize(used.Get(), picture.Size());
    SetUpTarget(render, used.Get(), picture);
    // A window may have no alpha.
    render.SetClearColor(used ? GetClearColor(image, background) : Color(background.r, background.g, background.b, 1));
    render.Clear(Render::ColorBuffer | Render::DepthBuffer | Render::StencilBuffer);
    draw();
    // Must come before the previous target is put back, as the pixels are read from the current
    // one.
    const bool isRead = render.ReadPixels(image.GetPixels(), image.GetWidth(), image.GetHeight(), image.HasAlpha());
    render.SetRenderTarget(previous.Get());
    render.EndFrame();
    ColorEmptyPixels(image, background);
    return isRead;
}

static Camera FitToImage(const Camera& camera, const Bitmap& image) {
    // Works on a copy: the stage's camera keeps its own viewport.
    Camera fitted = camera;
    fitted.UpdateViewMatrix();
    fitted.SetViewportSize(GetSize(image).x, GetSize(image).y);
    return fitted;
}

bool RenderToImage(Render& render, SceneView& view, const SceneStage& stage, Bitmap& image, Texture* target) {
    RenderQueue& queue = *render.GetRenderQueue(0);
    // Brings the view up to date before its surfaces are queued, or the picture could show an
    // older state.
    view.Update();
    view.QueueSurfaces(queue, FitToImage(stage.camera, image));
    return RenderQueueToImage(render, queue, stage, image, target);
}

bool RenderQueueToImage(Render& render, RenderQueue& queue, const SceneStage& stage, Bitmap& image, Texture* target) {
    const Color background(0.8f, 0.8f, 0.8f, 0);
    const Vector2 size = GetSize(image);
    const Camera camera = FitToImage(stage.camera, image);
    // Effects fill the whole storage of a target.
    RefPointer<Texture> used = target;
    // Rounds each side up to a power of two: 800 by 600 gets a target of 1024 by 1024, of which
    // the picture fills a part.
    if (!used && stage.effect)
        used = CreateImageTarget(render, std::bit_ceil(image.GetWidth()), std::bit_ceil(image.GetHeight()));
    // If the effect can't be resized or there is no target for it, the picture is still drawn,
    // just without it.
    const bool hasEffect = stage.effect && used && stage.effect->Resize(size, used->GetAllocatedSize());
    // As in the window, an effect changes what is solid.
    RenderQueue seeThrough(render, 0);
    // See-through meshes wait until the effect has been applied to the solid ones. Without an
    // effect they stay in the main queue, and the second queue draws nothing.
    if (hasEffect)
        queue.MoveSeeThroughTo(seeThrough);
    const bool isMade = DrawToImage(render, image, used.Get(), background, [&] {
        if (hasEffect)
            stage.effect->BeginScene(GetClearColor(image, background));
        SetLights(render, GetSceneLights());
        // Has to follow SetLights, which leaves an identity matrix.
        render.SetViewMatrix(camera.GetViewMatrix());
        if (stage.skybox)
            DrawSkybox(render, *stage.skybox, camera, size);
        // Has to follow the sky, which leaves its own wider projection.
        render.SetProjectionMatrix(camera.GetProjectionMatrix());
        queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        if (hasEffect)
            stage.effect->Apply({size, &queue, used.Get(), GetSceneLights().data(), camera.GetProjectionMatrix(),
                                 camera.GetViewportFieldOfView(size.x, size.y), camera.GetNearPlane(),
                                 camera.GetFarPlane()});
        seeThrough.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        ClearLights(render);
    });
    // Emptied after a failure too, or these meshes would turn up in the next picture drawn from
    // this queue.
    queue.Clear();
    return isMade;
}
}
