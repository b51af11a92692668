#pragma once
#include "Foundation/Color.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include "Render/Material.h"
#include "Render/Shader.h"
#include "Render/Texture.h"
#include <initializer_list>

namespace PLOQ {
class Directory;
struct Light;
class Render;
class RenderQueue;
class VertexBuffer;

// Changes the picture of a 3D view when the scene has been drawn. The view first draws into a target of the effect's,
// which then composes the final picture:
//
//     if (effect->Resize(viewSize, buffer->GetAllocatedSize())) {    // once, and whenever the view's size changes
//         effect->BeginScene(background);
//         ... draw the queue of the scene ...
//         effect->Apply(frame);
//         ... draw into the buffer what the effect is to leave alone ...
//     }
//
// When Resize fails, the graphics card is full or can't do it: draw without the effect. Main thread only.
class PostProcessingEffect : public Object {
public:
    struct Frame {
        // In pixels.
        Vector2 viewSize;
        // The meshes that have been drawn; some effects draw them again.
        RenderQueue* scene = nullptr;
        // The render target of the view.
        Texture* target = nullptr;
        // The three lights of the scene.
        const Light* lights = nullptr;
        Matrix3D projection;
        // From top to bottom, in radians.
        float fieldOfView = 0;
        float nearPlane = 0, farPlane = 0;
    };

    // `roundEdgeShaders` is null where bricks have no round edges.
    PostProcessingEffect(Render& renderer, Directory& shaders, Directory* roundEdgeShaders);
    ~PostProcessingEffect() override;

    // Once. False when something is missing that the effect needs.
    [[nodiscard]] virtual bool Initialize();
    [[nodiscard]] virtual bool Resize(const Vector2& viewSize, const Vector2& targetSize);
    virtual void ReleaseRenderTargets();
    virtual void BeginScene(const Color& clearColor);
    // Afterwards the view's target is the present one, and the renderer looks at the scene again.
    virtual void Apply(const Frame& frame) = 0;
    // Reads the shaders anew. One that fails leaves the old one in its place.
    virtual bool LoadShaders() = 0;
    virtual String GetName() const = 0;

protected:
    // Colours, depths and stencils of the present target.
    void Clear(const Color& color);

    // While it lives, the renderer draws flat pictures of the target's size.
    class FullScreenStage {
    public:
        FullScreenStage(Render& renderer, const Texture& sizingTexture);
        ~FullScreenStage();

    private:
        Render& render;
        const Rect scissor, viewport;
        const Matrix3D view, projection;
    };

    enum class Blending { Off, On };
    // Fills the view's part of `destination`. The inputs are bound from unit 0 on; the depths of the scene may be among
    // them.
    void DrawPass(Texture& destination, Shader& shader, std::initializer_list<Texture*> inputs, Blending blending);
    // After the last pass: what is drawn into `target` from now on can be hidden by the scene.
    void KeepSceneDepth(Texture& target);

    // `shader` keeps what it holds when the file can't be loaded. False when it holds none.
    bool LoadShader(const char* file, RefPointer<Shader>& shader) const;
    Directory& GetShaderFolder() const { return *shaderFolder; }

    // Only what is seen has outlines to smooth.
    enum class Contents { Picture, Data };
    RefPointer<Texture> CreateTarget(const Vector2& size, PixelFormatCode format, Contents contents) const;

    // For effects that must know which way the surfaces of the scene look. DrawNormals draws it a second time, into a
    // target of that size.
    bool LoadNormalsShader();
    [[nodiscard]] bool CreateNormalsTarget(const Vector2& size, Contents contents);
    void DrawNormals(RenderQueue& scene);
    Texture* GetNormals() const { return normals.Get(); }

    // What BeginScene has had drawn.
    Texture* GetColorTarget() const { return colorTarget.Get(); }
    // The depths of the scene, for shaders to read.
    Texture* GetSceneDepth() const { return sceneDepth.Get(); }

    Render& render;

private:
    void PlaceQuad(const Vector2& targetSize);

    const RefPointer<Directory> shaderFolder, roundEdgeFolder;
    RefPointer<Shader> normalsShader;
    RefPointer<Material> normalsMaterial;
    Vector2 viewSize;
    // Null before Resize, and after it has failed.
    RefPointer<Texture> colorTarget, sceneDepth, normals;
    // Null before Initialize.
    RefPointer<VertexBuffer> quad;
};
}
