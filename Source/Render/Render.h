#pragma once
#include "Catalogue/MaterialColors.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/ObjectFactory.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"
#include "Render/Shader.h"
#include "Render/Texture.h"
#include "Render/VertexBuffer.h"

namespace PLOQ {
class Font;
class Material;
class Mesh;
class RenderQueue;
class TextLayout;
struct Plane;

enum class CompareFunc { Never, Less, Equal, LessOrEqual, Greater, NotEqual, GreaterOrEqual, Always };
enum class BlendFactor {
    Zero,
    One,
    SourceAlpha,
    OneMinusSourceAlpha,
    DestinationAlpha,
    OneMinusDestinationAlpha,
    DestinationColor,
    OneMinusDestinationColor,
    SourceColor,
    OneMinusSourceColor,
    ConstantColor,
    OneMinusConstantColor,
    ConstantAlpha,
    OneMinusConstantAlpha
};
enum class PolygonMode { Points, Lines, Fill };
enum class FrontFace { Clockwise, CounterClockwise };
// Which faces are left out.
enum class CullMode { None, Back, Front };

struct Light {
    enum class Kind { Directional, Point, Spot };

    Kind kind = Kind::Directional;
    Color diffuse, specular, ambient;
    Vector3 position;
    // Of a directional light: where the light comes from. Of a spot: where it shines.
    Vector3 direction;
    // A point or spot light at distance d has the strength 1 / (constant + linear d + quadratic d^2).
    float constantAttenuation = 0, linearAttenuation = 0, quadraticAttenuation = 0;
    // Half the opening of a spot: 0 to 90 degrees.
    float spotCutoffDegrees = 0;
    // 0 lights the whole spot evenly, 128 its middle most.
    float spotExponent = 0;
};

// Everything that the program shows is drawn through this interface, and everything that lives on the graphics card is
// made by it.
//
//     render.BeginFrame();
//     render.SetRenderTarget(nullptr);
//     render.SetViewport(Rect(render.GetWindowSize()));
//     render.Clear(Render::ColorBuffer | Render::DepthBuffer);
//     render.SetProjectionMatrix(camera.GetProjectionMatrix());
//     render.SetViewMatrix(camera.GetViewMatrix());
//     ... meshes through a render queue ...
//     render.EndFrame();
//     render.Present();
//
// State stays until it is set anew, also from frame to frame; but EndFrame leaves no shader, material, texture or
// vertex buffer in force, and a change of the render target inside a frame does the same. What is in force is kept
// alive by the renderer. Rectangles are pixels from the top left corner, y downwards. Main thread only.
class Render : public virtual Object {
public:
    static constexpr unsigned TextureUnitCount = 16;
    enum ClearFlags : unsigned { ColorBuffer = 1, DepthBuffer = 2, StencilBuffer = 4 };

    // Makes textures, vertex buffers, shaders, fonts and text layouts of the records that each class declares.
    virtual ObjectFactory* GetObjectFactory() const = 0;
    // All answer null when the factory refuses.
    template <class T> RefPointer<T> CreateObject(ObjectFactoryArgs& arguments) const {
        return ObjectCast<T>(GetObjectFactory()->Create(typeid(T), arguments));
    }
    RefPointer<Texture> CreateTexture(ObjectFactoryArgs& arguments) const { return CreateObject<Texture>(arguments); }
    RefPointer<VertexBuffer> CreateVertexBuffer(VertexBuffer::CreateArgs& arguments) const {
        return CreateObject<VertexBuffer>(arguments);
    }
    RefPointer<Shader> CreateShader(Shader::LoadArgs& arguments) const { return CreateObject<Shader>(arguments); }

    virtual Vector2 GetWindowSize() const = 0;
    virtual void SetViewport(const Rect& rect) = 0;
    virtual Rect GetViewport() const = 0;
    // Draws only inside `rect`, until DisableScissor.
    virtual void SetScissor(const Rect& rect) = 0;
    // Without an area while there is none.
    virtual Rect GetScissor() const = 0;
    virtual void DisableScissor() = 0;

    virtual void SetClearColor(const Color& color) = 0;
    virtual void Clear(unsigned clearFlags) = 0;
    virtual bool BeginFrame() = 0;
    virtual void EndFrame() = 0;
    // Shows what has been drawn to the window.
    virtual void Present() = 0;

    virtual void SetCullMode(CullMode mode) = 0;
    virtual void SetPolygonMode(PolygonMode mode) = 0;
    virtual void SetFrontFace(FrontFace face) = 0;
    virtual void SetLineWidth(unsigned pixels) = 0;
    virtual void SetDepthFunc(CompareFunc function) = 0;
    // Moves filled polygons in depth: by `factor` times their slope and `units` smallest steps.
    virtual void SetPolygonOffset(float factor, float units) = 0;
    // The reference is multiplied by the present opacity, so that a fading texture keeps its outline.
    virtual void SetAlphaFunc(CompareFunc function, float reference) = 0;
    // With (SourceAlpha, OneMinusSourceAlpha), a target that was cleared to transparent black holds its colours
    // multiplied by its alpha: draw it with (One, OneMinusSourceAlpha), and a tint that is multiplied by its own alpha.
    virtual void SetBlendFunc(BlendFactor source, BlendFactor destination) = 0;
    virtual int GetMaxClipPlanes() const = 0;
    // In world coordinates; what lies on its negative side is cut away. Set the view matrix first.
    virtual void SetClipPlane(const Plane& plane, unsigned index) = 0;

    virtual void EnableBlending(bool enable) = 0;
    virtual void EnableLighting(bool enable) = 0;
    // Whether highlights are computed from the eye's place or, cheaper, from its direction.
    virtual void SetLocalViewer(bool local) = 0;
    virtual void SetColorWrite(bool write) = 0;
    virtual void SetAlphaWrite(bool write) = 0;
    virtual void EnableAlphaTest(bool enable) = 0;
    virtual void EnableDepthTest(bool enable) = 0;
    virtual void SetDepthWrite(bool write) = 0;
    virtual void EnablePolygonOffset(bool enable) = 0;
    virtual void EnableClipPlane(bool enable, unsigned index) = 0;
    virtual void EnableFog(bool enable) = 0;

    // The queue of that number, which lives as long as the renderer.
    virtual RenderQueue* GetRenderQueue(unsigned id) = 0;
    virtual const char* GetName() const = 0;

    // Null is the window.
    virtual Texture* GetRenderTarget() const = 0;
    // The depth buffer that belongs to a render target; for any other texture, and for null, to the present target.
    virtual Texture* GetDepthBuffer(Texture* target) const = 0;
    // On the way from one texture to another, observers of the one that is left, and of its depth buffer, hear that its
    // contents have changed.
    virtual void SetRenderTarget(Texture* target) = 0;
    // Gives a render target another depth buffer, or none; for any other texture, and for null, the present target.
    virtual void SetDepthBuffer(Texture* target, Texture* depth) = 0;
    // How much of a render target is drawn on, from its first corner: the rest stays undefined, and saves the memory
    // for smooth outlines. All of it unless set. From the next time on that it becomes the present target.
    virtual void SetDrawnSize(Texture* target, const Vector2& size) = 0;

    virtual void SetProjectionMatrix(const Matrix3D& matrix) = 0;
    // Resets the world matrix to identity.
    virtual void SetViewMatrix(const Matrix3D& matrix) = 0;
    virtual void SetWorldMatrix(const Matrix3D& matrix) = 0;
    virtual const Matrix3D& GetProjectionMatrix() const = 0;
    virtual const Matrix3D& GetViewMatrix() const = 0;
    virtual const Matrix3D& GetWorldMatrix() const = 0;

    // Null switches the light off. Its place is taken under the present view and world matrices.
    virtual void SetLight(const Light* light, unsigned index) = 0;
    // For what is drawn without a shader, and for materials that take on the renderer's colours.
    virtual void SetMaterialParameters(const MaterialColors& colors) = 0;
    virtual const MaterialColors& GetMaterialParameters() const = 0;
    // From 0 to 1; multiplies the alpha of everything that follows.
    virtual void SetOpacity(float opacity) = 0;
    virtual float GetOpacity() const = 0;

    // One of the pictures of a multiple render target.
    virtual void SetTextureIndexed(Texture* texture, int index, unsigned unit) = 0;
    // Null empties the unit, one of TextureUnitCount.
    virtual void SetTexture(Texture* texture, unsigned unit) = 0;
    virtual Texture* GetTexture(unsigned unit) const = 0;
    // Null returns to drawing without a program.
    virtual void SetShader(Shader* shader) = 0;
    virtual void SetVertexBuffer(VertexBuffer* buffer) = 0;
    // The data textures of a buffer with round edges, on units 4 to 6; other buffers have none. Before the material,
    // which looks at them.
    virtual void BindExtraTextures(VertexBuffer* buffer) = 0;
    virtual void UnbindExtraTextures(VertexBuffer* buffer) = 0;
    // Ends the material in force and begins this one. Null only ends.
    virtual void SetMaterial(Material* material) = 0;
    // What meshes are drawn with when their own materials are left out.
    virtual void SetDefaultMaterial(Material* material) = 0;
    virtual void ApplyDefaultMaterial() = 0;

    // Reads the top left of what has been drawn: rows from the top, without padding, as BGR or BGRA bytes, whose
    // colours are not multiplied by their alpha. Of the window, read before Present. False, with nothing read, when the
    // picture is smaller than that.
    [[nodiscard]] virtual bool ReadPixels(void* pixels, unsigned width, unsigned height, bool withAlpha) = 0;

    // For debugging. The sphere lies in world coordinates, the box in those of the world matrix.
    virtual void DrawSphere(const Vector3& center, float radius, bool wireframe) = 0;
    virtual void DrawBox(const Vector3& minimum, const Vector3& maximum, bool wireframe) = 0;
    virtual void DrawVertexBuffer() = 0;
    // Of vertices that have no colour, while lighting is off. White again with the next SetMaterial.
    virtual void SetColor(const Color& color) = 0;

    // How much of a mesh can be seen behind what a picture already holds:
    //
    //     if (render.IsOcclusionQuerySupported()) {
    //         RefPointer<Texture> previous = render.BeginOcclusionTest(target);
    //         ... clear, set the matrices, draw what hides ...
    //         unsigned visible = render.CountVisibleSamples(mesh, place);
    //         render.EndOcclusionTest(previous.Get());
    //     }
    //
    // Each count waits for the graphics card.
    virtual bool IsOcclusionQuerySupported() { return false; }
    // Answers the render target so far; null is the window.
    virtual RefPointer<Texture> BeginOcclusionTest(Texture* target) = 0;
    virtual unsigned CountVisibleSamples(Mesh* mesh, const Matrix3D& transform) = 0;
    virtual void EndOcclusionTest(Texture* previousTarget) = 0;

    virtual bool AreShadersAvailable() const = 0;
    // Whether shaders see to materials themselves; then the renderer leaves colours alone while one is in force.
    virtual void SetShaderMaterials(bool shaders) = 0;
    virtual bool GetShaderMaterials() const = 0;
    virtual bool IsFloatTextureSupported() const = 0;
    virtual bool AreDrawBuffersSupported() const = 0;
    // 0 where the graphics card has no such thing.
    virtual int GetMaxColorAttachments() const = 0;
    // A power of two.
    virtual int GetMaxTextureSize() const = 0;
    virtual int GetMaxVertexTextureUnits() const = 0;
    virtual int GetMaxTextureUnits() const = 0;
    virtual int GetMaxCombinedTextureUnits() const = 0;
    virtual int GetMaxVertexUniformComponents() const = 0;
    virtual int GetMaxFragmentUniformComponents() const = 0;
    virtual int GetMaxVaryingFloats() const = 0;
};
}
