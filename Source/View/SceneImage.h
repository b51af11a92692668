#pragma once
#include "Render/DataStream.h"
#include "Render/Render.h"
#include <array>
#include <functional>

// Pictures of scenes: the light that they stand in, and drawing them into memory.
namespace PLOQ {
class Camera;
class PostProcessingEffect;
class SceneView;
class Skybox;

// They stand with the camera.
using SceneLights = std::array<Light, 3>;
const SceneLights& GetSceneLights();
// White, of these strengths.
Light MakeDirectionalLight(float diffuse, float specular, const Vector3& from);
// Leaves the view matrix at identity: set the camera's afterwards.
void SetLights(Render& render, const SceneLights& lights);
void ClearLights(Render& render);
// Through a wider lens than the camera's, which makes it seem far away. The view matrix is set already; set the
// projection afterwards.
void DrawSkybox(Render& render, Skybox& skybox, const Camera& camera, const Vector2& viewSize);

// Pixels in memory with their owner, the top row first.
class Bitmap {
public:
    enum class Alpha { Without, With };

    // As BGR or BGRA bytes, without padding.
    Bitmap(unsigned width, unsigned height, Alpha alpha = Alpha::With);
    Bitmap(const Bitmap&) = delete;
    Bitmap& operator=(const Bitmap&) = delete;

    const TextureSettings& GetSettings() const { return settings; }
    unsigned GetWidth() const { return settings.width; }
    unsigned GetHeight() const { return settings.height; }
    bool HasAlpha() const { return settings.pixelFormat & PixelFormats::AlphaFlag; }
    std::uint8_t* GetPixels() { return pixels.Data(); }
    const std::uint8_t* GetPixels() const { return pixels.Data(); }

private:
    BasicArray<std::uint8_t> pixels;
    TextureSettings settings;
};

// The bytes of a file. Null when it fails.
RefPointer<DataStream> EncodePNG(const Bitmap& bitmap);
// For a picture of that size. Null when the renderer has none.
RefPointer<Texture> CreateImageTarget(Render& render, unsigned width, unsigned height);
// During a frame: what follows is drawn into that part of the target, with depth test, light and culling.
void SetUpTarget(Render& render, Texture* target, const Rect& picture);

// Clears a picture, lets `draw` fill it and reads it; with alpha the background is transparent. Not during a frame.
// `target` is at least as large as the image. Without one the image must fit into the window; where the renderer can't
// draw elsewhere it is drawn there, on a solid ground, so ask for a new frame afterwards. False when no picture was
// made.
[[nodiscard]] bool DrawToImage(Render& render, Bitmap& image, Texture* target, const Color& background,
                               const std::function<void()>& draw);

// What a scene is seen through and stands in front of.
struct SceneStage {
    // It isn't changed; a copy takes the proportions of the image.
    const Camera& camera;
    Skybox* skybox = nullptr;
    // With an effect the image may be larger than the window. It is left at the image's size: Resize it afterwards.
    PostProcessingEffect* effect = nullptr;
};
// As DrawToImage, on a transparent ground. Only the bricks; the view is brought up to date first.
[[nodiscard]] bool RenderToImage(Render& render, SceneView& view, const SceneStage& stage, Bitmap& image,
                                 Texture* target);
// The same for any meshes. The queue is empty afterwards, also when it fails.
[[nodiscard]] bool RenderQueueToImage(Render& render, RenderQueue& queue, const SceneStage& stage, Bitmap& image,
                                      Texture* target);
}
