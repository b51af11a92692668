/*
 * Provides what effects on the finished picture share: a colour target for the scene with a depth
 * texture of its own, a quad over the view, passes that draw textures through a shader into a
 * destination, and a target for the scene's normals. Initialize has to succeed before Resize,
 * which places the corners of the quad, and Resize before the scene is drawn. FullScreenStage sets
 * up a flat view in pixels for its lifetime and puts the former view back at its end.
 */
#include "Render/PostProcessingEffect.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/ShadedRoundEdgeMaterial.h"

namespace PLOQ {
PostProcessingEffect::PostProcessingEffect(Render& renderer, Directory& shaders, Directory* roundEdgeShaders)
    : render(renderer), shaderFolder(&shaders), roundEdgeFolder(roundEdgeShaders) {}
PostProcessingEffect::~PostProcessingEffect() = default;

bool PostProcessingEffect::Initialize() {
    // Without render targets no effect can work.
    if (render.GetMaxColorAttachments() == 0)
        return false;
    // Four corners with two sets of texture coordinates: set 0 addresses a render target, set 1
    // runs from 0 to 1 over the view. PlaceQuad fills in both.
    VertexBuffer::CreateArgs args(4, 4);
    args.texCoordDims = {2, 2};
    quad = render.CreateVertexBuffer(args);
    if (!quad)
        return false;
    const int indices[] = {0, 1, 2, 3};
    quad->SetIndices(indices, 0, 4, 0);
    quad->SetPrimitiveType(PrimitiveType::TriangleStrip);
    return true;
}

RefPointer<Texture> PostProcessingEffect::CreateTarget(const Vector2& size, PixelFormatCode format,
                                                       Contents contents) const {
    Texture::RenderTargetCreateArgs2D args;
    args.pixelFormat = format;
    args.isSmooth = contents == Contents::Picture;
    args.wrapMode = Texture::WrapMode::ClampToEdge;
    args.width = static_cast<unsigned>(size.x);
    args.height = static_cast<unsigned>(size.y);
    const RefPointer<Texture> target = render.CreateTexture(args);
    render.SetDrawnSize(target.Get(), viewSize);
    return target;
}

bool PostProcessingEffect::Resize(const Vector2& newViewSize, const Vector2& targetSize) {
    // The qualified name releases only the targets of this class, even if a derived class
    // overrides the method.
    PostProcessingEffect::ReleaseRenderTargets();
    // Stored before anything is created, because CreateTarget and PlaceQuad read it.
    viewSize = newViewSize;
    // Render targets share their depths with all others of their size. Those of the scene are read while other targets
    // are drawn into, so they are its own.
    Texture::DepthBufferCreateArgs2D depthArgs;
    depthArgs.width = static_cast<unsigned>(targetSize.x);
    depthArgs.height = static_cast<unsigned>(targetSize.y);
    sceneDepth = render.CreateTexture(depthArgs);
    colorTarget = CreateTarget(targetSize, PixelFormats::ABGR, Contents::Picture);
    // Both or none: if one texture is missing, the other is released too.
    if (!sceneDepth || !colorTarget) {
        PostProcessingEffect::ReleaseRenderTargets();
        return false;
    }
    render.SetDepthBuffer(colorTarget.Get(), sceneDepth.Get());
    PlaceQuad(colorTarget->GetAllocatedSize());
    return true;
}

// Over the view, which takes up the first rows of each target.
void PostProcessingEffect::PlaceQuad(const Vector2& targetSize) {
    const float width = std::floor(viewSize.x), height = std::floor(viewSize.y);
    const Vector3 corners[] = {{0, 0, 0}, {width, 0, 0}, {0, height, 0}, {width, height, 0}};
    // Rows count from the top of the view, while v is 1 there and falls downwards. A view of 800
    // by 600 in a target of 1024 by 1024 gives right = 0.78125 and bottom = 424 / 1024, about
    // 0.414. These values hold only for textures of that allocated size.
    const float right = viewSize.x / targetSize.x, bottom = (targetSize.y - viewSize.y) / targetSize.y;
    const Vector2 inTarget[] = {{0, 1}, {right, 1}, {0, bottom}, {right, bottom}};
    const Vector2 inView[] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    quad->SetPositionsRaw(corners, 0, 4, 0);
    quad->SetTexCoordsRaw(inTarget, 0);
    quad->SetTexCoordsRaw(inView, 1);
}

void PostProcessingEffect::ReleaseRenderTargets() {
    colorTarget = nullptr;
    sceneDepth = nullptr;
    // Resize gets here too but doesn't make the normals again, so CreateNormalsTarget has to be
    // called after each Resize.
    normals = nullptr;
}

void PostProcessingEffect::BeginScene(const Color& clearColor) {
    render.SetRenderTarget(colorTarget.Get());
    Clear(clearColor);
}

void PostProcessingEffect::Clear(const Color& color) {
    render.SetClearColor(color);
    render.Clear(Render::ColorBuffer | Render::DepthBuffer | Render::StencilBuffer);
}

// The old state is read before any of it is changed. The projection spans the texture in pixels,
// which are also the units of the quad's corners.
PostProcessingEffect::FullScreenStage::FullScreenStage(Render& renderer, const Texture& sizingTexture)
    : render(renderer), scissor(render.GetScissor()), viewport(render.GetViewport()), view(render.GetViewMatrix()),
      projection(render.GetProjectionMatrix()) {
    const Rect whole(sizingTexture.GetSize());
    render.SetViewport(whole);
    render.SetScissor(whole);
    Matrix3D flat;
    flat.MakeOrthographic(whole, -1, 1);
    render.SetViewMatrix(Matrix3D::Identity());
    render.SetProjectionMatrix(flat);
    render.SetCullMode(CullMode::None);
    render.EnableDepthTest(false);
}
PostProcessingEffect::FullScreenStage::~FullScreenStage() {
    // Culling and depth test go back to fixed values, not to saved ones; code that runs with other
    // settings must set them again after the stage.
    render.SetCullMode(CullMode::Back);
    render.EnableDepthTest(true);
    // An empty rectangle stands for no scissor, so it is switched off instead of being set to
    // nothing.
    if (scissor.HasArea())
        render.SetScissor(scissor);
    else
        render.DisableScissor();
    render.SetViewport(viewport);
    render.SetViewMatrix(view);
    render.SetProjectionMatrix(projection);
}

void PostProcessingEffect::DrawPass(Texture& destination, Shader& shader, std::initializer_list<Texture*> inputs,
                                    Blending blending) {
    // It may have kept the scene's depths from the frame before, which are read now.
    render.SetDepthBuffer(&destination, nullptr);
    render.SetDrawnSize(&destination, viewSize);
    render.SetRenderTarget(&destination);
    render.SetShader(&shader);
    render.SetVertexBuffer(quad.Get());
    // Inputs take the units 0, 1, 2 and so on in the order of the list, which has to match the
    // samplers of the shader.
    unsigned unit = 0;
    for (Texture* input : inputs)
        render.SetTexture(input, unit++);
    render.EnableBlending(blending == Blending::On);
    render.DrawVertexBuffer();
    render.SetShader(nullptr);
    // Released again, so that no input is still bound when a later pass draws into it.
    while (unit > 0)
        render.SetTexture(nullptr, --unit);
}

// DrawPass takes the depths away from its destination, so this has to be called after a pass into
// the same target.
void PostProcessingEffect::KeepSceneDepth(Texture& target) {
    render.SetDepthBuffer(&target, sceneDepth.Get());
}

static bool Load(Render& render, Directory& folder, const char* file, RefPointer<Shader>& shader) {
    Shader::LoadArgs args(Path(file, &folder));
    args.recompile = true;
    // The shader is replaced only if the new one loads. After a failed reload the old one stays in
    // use and the result is still true; it is false only if there has never been one.
    if (const RefPointer<Shader> loaded = render.CreateShader(args))
        shader = loaded;
    return shader != nullptr;
}
bool PostProcessingEffect::LoadShader(const char* file, RefPointer<Shader>& shader) const {
    return Load(render, *shaderFolder, file, shader);
}

bool PostProcessingEffect::LoadNormalsShader() {
    // Vertex buffers with round edges have vertices that only their own shaders understand.
    if (roundEdgeFolder) {
        if (!Load(render, *roundEdgeFolder, "RENormals.sh", normalsShader))
            return false;
        // Made anew after each load, so that the material refers to the shader now held.
        normalsMaterial = new SceneNormalsRoundEdgeMaterial(*normalsShader);
        return true;
    }
    if (!LoadShader("Normals.sh", normalsShader))
        return false;
    normalsMaterial = new SceneNormalsMaterial(*normalsShader);
    return true;
}

bool PostProcessingEffect::CreateNormalsTarget(const Vector2& size, Contents contents) {
    // Needs the sceneDepth from Resize.
    normals = CreateTarget(size, PixelFormats::ABGR16F, contents);
    // Depths with several samples a pixel are of no use to a target with one.
    if (normals && contents == Contents::Picture)
        render.SetDepthBuffer(normals.Get(), sceneDepth.Get());
    return normals != nullptr;
}

void PostProcessingEffect::DrawNormals(RenderQueue& scene) {
    render.SetRenderTarget(normals.Get());
    render.SetClearColor(Color(0.8f, 0.8f, 0.8f, 0));
    // With the scene's depths attached, clearing would destroy what the scene has drawn, so they
    // are kept. A target with other depths must have them cleared, or old values would hide the
    // new drawing.
    const bool hasSceneDepth = render.GetDepthBuffer(normals.Get()) == sceneDepth;
    render.Clear(Render::ColorBuffer | Render::StencilBuffer | (hasSceneDepth ? 0u : Render::DepthBuffer));
    render.SetDefaultMaterial(normalsMaterial.Get());
    scene.Draw(RenderQueue::Order::AsAdded, RenderQueue::Materials::Default);
    // Taken back, so that later drawing doesn't use the normals material.
    render.SetDefaultMaterial(nullptr);
}
}
