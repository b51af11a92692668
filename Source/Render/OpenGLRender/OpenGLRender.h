/*
 * Declares the renderer that turns calls on Render into OpenGL for one window, and holds what it
 * has to remember between them. The inline setters note a value without touching OpenGL;
 * PrepareDraw or Clear passes the settings on before they count. Viewport, matrices and limits are
 * answered from kept values, not by the driver. Textures, shader, material and vertex buffer are
 * held by counted pointers while they are set, until EndFrame, a change of target within a frame
 * or the end of the window lets them go.
 */
#pragma once
#include "Foundation/Containers.h"
#include "Platform/OpenGLWindow.h"
#include "Render/OpenGLRender/GLState.h"
#include "Render/Render.h"

namespace PLOQ {
class OpenGLTexture;
class OpenGLTexture2DRenderTargetFBO;
class OpenGLVertexBuffer;

// The one renderer there is: OpenGL 1.1 with what GLExtensions finds beyond it.
//
//     RefPointer<OpenGLRender> render(new OpenGLRender(*window, window->GetCompatibilityModeLevel()));
//     if (!render->Initialise()) ...   // "Requires OpenGL version 1.1 or above"
//
// It keeps its window, which must exist already. When the native window goes, so does everything on the graphics card;
// from then on nothing is drawn and nothing can be made, but whatever is left may still be released.
class OpenGLRender : public Render, public WindowObserver {
public:
    // The level goes to GLExtensions along with what the driver offers. Initialise has to follow,
    // and the renderer is of use only if that returns true.
    OpenGLRender(OpenGLWindow& openGLWindow, unsigned compatibilityModeLevel);
    ~OpenGLRender() override;
    [[nodiscard]] bool Initialise();

    // Null until Initialise has registered the factories.
    ObjectFactory* GetObjectFactory() const override { return objectFactory.Get(); }

    Vector2 GetWindowSize() const override { return clientSize; }
    // Rectangles count from the top of the present target; the conversion to OpenGL's rows happens
    // inside.
    void SetViewport(const Rect& rect) override;
    Rect GetViewport() const override { return viewport; }
    void SetScissor(const Rect& rect) override;
    Rect GetScissor() const override { return scissor; }
    void DisableScissor() override;

    void SetClearColor(const Color& color) override;
    void Clear(unsigned clearFlags) override;
    bool BeginFrame() override;
    void EndFrame() override;
    void Present() override;

    // Setters of this kind write to state.settings alone, so of several changes before a draw only
    // the last one matters.
    void SetCullMode(CullMode mode) override { state.settings.cullMode = mode; }
    void SetPolygonMode(PolygonMode mode) override { state.settings.polygonMode = mode; }
    void SetFrontFace(FrontFace face) override { state.settings.frontFace = face; }
    void SetLineWidth(unsigned pixels) override { state.settings.lineWidth = pixels; }
    void SetDepthFunc(CompareFunc function) override { state.settings.depthFunc = function; }
    void SetPolygonOffset(float factor, float units) override;
    void SetAlphaFunc(CompareFunc function, float reference) override;
    void SetBlendFunc(BlendFactor source, BlendFactor destination) override;
    int GetMaxClipPlanes() const override;
    void SetClipPlane(const Plane& plane, unsigned index) override;

    void EnableBlending(bool enable) override { state.settings.blending = enable; }
    void EnableLighting(bool enable) override { state.settings.lighting = enable; }
    void SetLocalViewer(bool local) override { state.settings.localViewer = local; }
    void SetColorWrite(bool write) override { state.settings.colorWrite = write; }
    void SetAlphaWrite(bool write) override { state.settings.alphaWrite = write; }
    void EnableAlphaTest(bool enable) override { state.settings.alphaTest = enable; }
    void EnableDepthTest(bool enable) override { state.settings.depthTest = enable; }
    void SetDepthWrite(bool write) override { state.settings.depthWrite = write; }
    void EnablePolygonOffset(bool enable) override { state.settings.polygonOffset = enable; }
    void EnableClipPlane(bool enable, unsigned index) override;
    void EnableFog(bool enable) override { state.settings.fog = enable; }

    RenderQueue* GetRenderQueue(unsigned id) override;
    const char* GetName() const override { return "OpenGL"; }

    Texture* GetRenderTarget() const override;
    Texture* GetDepthBuffer(Texture* target) const override;
    // Null stands for the window. Within a frame this lets go of shader, material, textures and
    // vertex buffer, so they have to be set again afterwards.
    void SetRenderTarget(Texture* target) override;
    void SetDepthBuffer(Texture* target, Texture* depth) override;
    void SetDrawnSize(Texture* target, const Vector2& size) override;

    void SetProjectionMatrix(const Matrix3D& matrix) override;
    void SetViewMatrix(const Matrix3D& matrix) override;
    void SetWorldMatrix(const Matrix3D& matrix) override;
    const Matrix3D& GetProjectionMatrix() const override { return projectionMatrix; }
    const Matrix3D& GetViewMatrix() const override { return viewMatrix; }
    const Matrix3D& GetWorldMatrix() const override { return worldMatrix; }

    void SetLight(const Light* light, unsigned index) override;
    void SetMaterialParameters(const MaterialColors& colors) override;
    const MaterialColors& GetMaterialParameters() const override { return materialParameters; }
    void SetOpacity(float newOpacity) override;
    float GetOpacity() const override { return opacity; }

    // The index chooses among the OpenGL names of the texture; the unit has to be below
    // TextureUnitCount.
    void SetTextureIndexed(Texture* texture, int index, unsigned unit) override;
    void SetTexture(Texture* texture, unsigned unit) override { SetTextureIndexed(texture, 0, unit); }
    Texture* GetTexture(unsigned unit) const override;
    void SetShader(Shader* newShader) override;
    void SetVertexBuffer(VertexBuffer* buffer) override;
    void BindExtraTextures(VertexBuffer* buffer) override;
    void UnbindExtraTextures(VertexBuffer* buffer) override;
    void SetMaterial(Material* newMaterial) override;
    void SetDefaultMaterial(Material* newMaterial) override;
    void ApplyDefaultMaterial() override;

    [[nodiscard]] bool ReadPixels(void* pixels, unsigned width, unsigned height, bool withAlpha) override;

    void DrawSphere(const Vector3& center, float radius, bool wireframe) override;
    void DrawBox(const Vector3& minimum, const Vector3& maximum, bool wireframe) override;
    void DrawVertexBuffer() override;
    void SetColor(const Color& color) override;

    bool IsOcclusionQuerySupported() override;
    RefPointer<Texture> BeginOcclusionTest(Texture* target) override;
    unsigned CountVisibleSamples(Mesh* mesh, const Matrix3D& transform) override;
    void EndOcclusionTest(Texture* previousTarget) override;

    bool AreShadersAvailable() const override { return extensions.HasShaders(); }
    // While this is true and a shader is set, ApplyMaterialState sends neither colour nor
    // material.
    void SetShaderMaterials(bool shaders) override { shaderMaterials = shaders; }
    bool GetShaderMaterials() const override { return shaderMaterials; }
    bool IsFloatTextureSupported() const override { return extensions.floatTextures; }
    bool AreDrawBuffersSupported() const override { return extensions.drawBuffers; }
    // This and the other limits are 0 before Initialise, and stay 0 for features that are not
    // there.
    int GetMaxColorAttachments() const override { return limits.colorAttachments; }
    int GetMaxTextureSize() const override { return limits.textureSize; }
    int GetMaxVertexTextureUnits() const override { return limits.vertexTextureUnits; }
    int GetMaxTextureUnits() const override { return limits.textureUnits; }
    int GetMaxCombinedTextureUnits() const override { return limits.combinedTextureUnits; }
    int GetMaxVertexUniformComponents() const override { return limits.vertexUniformComponents; }
    int GetMaxFragmentUniformComponents() const override { return limits.fragmentUniformComponents; }
    int GetMaxVaryingFloats() const override { return limits.varyingFloats; }

    // For the rest of this folder.

    // Before any use of OpenGL outside a draw. False when there is no OpenGL any more.
    bool MakeCurrent();
    const GLExtensions& GetExtensions() const { return extensions; }
    // Of smooth render targets: as many as the window has. Below 2 where there are none.
    int GetTargetSampleCount() const { return limits.targetSamples; }
    GLState& GetState() { return state; }
    // Tells OpenGL everything that a draw needs, but for the geometry of a vertex buffer, which goes to GetState first.
    void PrepareDraw();
    // Makes the present render target OpenGL's own again, after another one was bound to make or change it.
    void BindRenderTarget();

    void WindowResized(const Vector2& windowSize, const Vector2& newClientSize) override;
    void WindowDestroyed() override;
    void OnFinalRelease() override;

private:
    struct Limits {
        int textureSize = 0, colorAttachments = 0, vertexTextureUnits = 0, textureUnits = 0, combinedTextureUnits = 0,
            vertexUniformComponents = 0, fragmentUniformComponents = 0, varyingFloats = 0, targetSamples = 0;
    };
    // In OpenGL's sense: y is the lowest row, counted from the bottom.
    struct PixelRect {
        int x, y, width, height;
    };

    void RegisterFactories();
    void ReadLimits();
    void LeaveBindings();
    void ResolveRenderTarget();
    int GetTargetHeight() const;
    PixelRect ToGL(const Rect& rect) const;
    void ApplyMaterialState();
    void LimitBacklog(unsigned indexCount);

    // Declared first because the constructor needs it for what follows, and because it is then the
    // last member to be destroyed, after those that belong to its context.
    const RefPointer<OpenGLWindow> window;
    // Goes from false to true and never back. It has to stand before extensions, whose initialiser
    // reads it.
    bool isContextGone;
    const GLExtensions extensions;
    // Built from extensions, so it has to come after them.
    GLState state;
    Limits limits;
    RefPointer<ObjectFactory> objectFactory;
    // Filled on demand by GetRenderQueue and emptied in OnFinalRelease.
    BasicMap<unsigned, RefPointer<RenderQueue>> queues;

    // Of the window, even while a render target is set. Its height is the one from which rows are
    // turned round when there is no target.
    Vector2 clientSize;
    // As the caller gave them, counted from the top. An empty scissor means that the test is off.
    Rect scissor, viewport;
    // OpenGL has view and world only as one product, so they are kept apart here for
    // SetWorldMatrix, SetClipPlane and DrawSphere.
    Matrix3D projectionMatrix, viewMatrix, worldMatrix;
    MaterialColors materialParameters;
    // Used while lighting is off. SetMaterial puts it back to white.
    Color unlitColor;
    // From 0 to 1. It scales the diffuse alpha of lit materials and the reference given to
    // SetAlphaFunc.
    float opacity = 1;
    // What OpenGL's own colour and material were made from last.
    enum class Applied { Nothing, UnlitColor, Material } appliedMaterial = Applied::Nothing;
    bool shaderMaterials = false;
    bool inFrame = false;
    bool isSoftware = false;
    // Used by LimitBacklog alone, and therefore only when drawing in software.
    unsigned unflushedIndexCount = 0, flushCount = 0;

    // These references keep a texture alive while it is set, since state is given no more than its
    // target and name.
    RefPointer<Texture> textures[TextureUnitCount];
    RefPointer<Shader> shader;
    // The default material outlasts a frame: LeaveBindings drops material alone, WindowDestroyed
    // both.
    RefPointer<Material> material, defaultMaterial;
    RefPointer<VertexBuffer> vertexBuffer;
    // Null while the window itself is drawn into.
    RefPointer<OpenGLTexture2DRenderTargetFBO> renderTarget;
};
}
