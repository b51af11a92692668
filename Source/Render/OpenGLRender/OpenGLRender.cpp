/*
 * Carries out drawing calls on the OpenGL context of one window. Settings such as blending, depth
 * test and write masks are only noted in state and reach OpenGL when PrepareDraw, Clear or
 * LeaveBindings applies them, while matrices, lights, viewport, scissor and clip planes go there
 * at once. Colour and material also wait for the draw, and are sent when they differ from what was
 * sent last. Initialise has to come before anything is made or drawn, because it registers the
 * factories and reads the limits. Once MakeCurrent has failed or the window is gone, isContextGone
 * stays true and MakeCurrent refuses from then on.
 */
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Foundation/Plane.h"
#include "Render/FontPlatform.h"
#include "Render/Material.h"
#include "Render/OpenGLRender/GLErrors.h"
#include "Render/OpenGLRender/OpenGLShaderFactory.h"
#include "Render/OpenGLRender/OpenGLTexture2DRenderTargetFBO.h"
#include "Render/OpenGLRender/OpenGLTextureFactory.h"
#include "Render/OpenGLRender/OpenGLVertexBuffer.h"
#include "Render/OpenGLRender/OpenGLVertexBufferFactory.h"
#include "Render/PlatformTextLayout.h"
#include "Render/RenderQueue.h"
#include <GL/glu.h>
#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>
#include <cstring>

namespace PLOQ {
// What the trace and whoever reads it know this file by.
static constexpr char TraceName[] = "..\\..\\..\\Source\\Render\\OpenGLRender\\OpenGLRender";

// Looks up entry points through the window, which needs its context to be current; hence the
// constructor calls this only after MakeCurrent has succeeded.
static GLDriver FindDriver(const OpenGLWindow& window) {
    return GLDriver::Current([&window](const char* name) { return window.GetProcAddress(name); });
}

// The initialisers rely on the order in which the members are declared: MakeCurrent comes first,
// since reading the driver needs a context, and state is built from the finished extensions.
// Without a context an empty GLDriver takes the driver's place.
OpenGLRender::OpenGLRender(OpenGLWindow& openGLWindow, unsigned compatibilityModeLevel)
    : window(&openGLWindow), isContextGone(!openGLWindow.MakeCurrent()),
      extensions(isContextGone ? GLDriver() : FindDriver(openGLWindow), compatibilityModeLevel), state(extensions),
      clientSize(openGLWindow.GetClientSize()) {
    Observe(&openGLWindow);
}
OpenGLRender::~OpenGLRender() = default;

// Lets the queues go while the renderer they were made with is still whole, instead of leaving
// them to the destruction of the members.
void OpenGLRender::OnFinalRelease() {
    queues.Clear();
    WindowObserver::OnFinalRelease();
}

// Fails when no texture size could be read or the version lies below 1.1. The depth test and the
// blend factors are merely noted in state here and reach OpenGL with the next Apply.
bool OpenGLRender::Initialise() {
    RegisterFactories();
    state.settings.depthTest = true;
    state.settings.depthFunc = CompareFunc::LessOrEqual;
    SetBlendFunc(BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
    ReadLimits();
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // llvmpipe is Mesa's renderer on the processor, for which DrawVertexBuffer limits the backlog.
    // A null name counts as a graphics card.
    isSoftware = name && std::string_view(name).starts_with("llvmpipe");
    return limits.textureSize > 0 && extensions.openGLVersion >= Version{1, 1};
}

void OpenGLRender::RegisterFactories() {
    objectFactory = new ObjectFactory;
    objectFactory->Register(typeid(OpenGLVertexBuffer), typeid(VertexBuffer), new OpenGLVertexBufferFactory(*this));
    objectFactory->Register(typeid(OpenGLTexture), typeid(Texture), new OpenGLTextureFactory(*this));
    objectFactory->Register(typeid(OpenGLShader), typeid(Shader), new OpenGLShaderFactory(*this));
    objectFactory->Register(typeid(FontPlatform), typeid(Font), new FontPlatformFactory);
    // One factory serves both of the registrations below, so a counted pointer holds it in
    // between.
    const RefPointer<SpecificObjectFactory> textLayouts(new PlatformTextLayoutFactory(*this));
    objectFactory->Register(typeid(PlatformTextLayout), typeid(TextLayout), textLayouts);
    // Whoever draws its text asks for a TextLayoutRender.
    objectFactory->Register(typeid(TextLayoutRender), typeid(TextLayout), textLayouts);
}

// A limit whose feature is absent stays 0 without a question to OpenGL, which would answer an
// unknown name with an error.
void OpenGLRender::ReadLimits() {
    const auto read = [](bool isThere, GLenum name) {
        GLint limit = 0;
        if (isThere)
            glGetIntegerv(name, &limit);
        return limit;
    };
    const int largest = read(extensions.openGLVersion >= Version{1, 1}, GL_MAX_TEXTURE_SIZE);
    // Rounded down to a power of two: 20000 becomes 16384. For 0 the result is 0, and then
    // Initialise fails.
    limits.textureSize = static_cast<int>(std::bit_floor(static_cast<unsigned>(std::max(largest, 0))));
    limits.colorAttachments = read(extensions.frameBufferObjects, GL_MAX_COLOR_ATTACHMENTS_EXT);
    if (extensions.multisampleFrameBuffers) {
        // GL_SAMPLES describes the framebuffer that is bound, so the window's own has to be bound
        // first. A window with 8 samples on a driver that allows 4 in render targets gives 4.
        glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, 0);
        limits.targetSamples = std::min(read(true, GL_SAMPLES), read(true, GL_MAX_SAMPLES_EXT));
    }
    limits.vertexTextureUnits = read(extensions.floatTextures, GL_MAX_VERTEX_TEXTURE_IMAGE_UNITS);
    limits.textureUnits = read(extensions.glsl120, GL_MAX_TEXTURE_IMAGE_UNITS);
    limits.combinedTextureUnits = read(extensions.glsl120, GL_MAX_COMBINED_TEXTURE_IMAGE_UNITS);
    limits.fragmentUniformComponents = read(extensions.glsl120, GL_MAX_FRAGMENT_UNIFORM_COMPONENTS);
    limits.vertexUniformComponents = read(extensions.glsl120, GL_MAX_VERTEX_UNIFORM_COMPONENTS);
    limits.varyingFloats = read(extensions.glsl120, GL_MAX_VARYING_FLOATS);
}

bool OpenGLRender::MakeCurrent() {
    if (isContextGone)
        return false;
    if (window->MakeCurrent())
        return true;
    // The window stands, but its context is lost: nothing will ever be drawn again.
    isContextGone = true;
    // Reported once at most, since isContextGone is set by now and ends later calls at the first
    // test.
    ReportOpenGLCrash(TraceName, __LINE__);
    return false;
}

// Only the size is noted. ToGL measures from this height, so a viewport or scissor for the window
// has to be set again to follow it.
void OpenGLRender::WindowResized(const Vector2&, const Vector2& newClientSize) {
    clientSize = newClientSize;
}

void OpenGLRender::WindowDestroyed() {
    // The last moment at which anything can be unbound. What is held here would keep the renderer alive in turn.
    LeaveBindings();
    defaultMaterial = nullptr;
    renderTarget = nullptr;
    // From here on MakeCurrent answers false without asking the window.
    isContextGone = true;
}

// Viewport and scissor

int OpenGLRender::GetTargetHeight() const {
    return static_cast<int>(std::floor((renderTarget ? renderTarget->GetDrawnHeight() : clientSize.y) + 0.5f));
}

// Rows count from the top here, and from the bottom in OpenGL.
OpenGLRender::PixelRect OpenGLRender::ToGL(const Rect& rect) const {
    // With a target 600 high, a rectangle at y 100 that is 200 high begins at OpenGL's row 300:
    // 600 - 200 - 100. The corner is rounded down and the size up, so a width of 10.2 takes 11
    // pixels.
    const int x = static_cast<int>(std::floor(rect.x0)), y = static_cast<int>(std::floor(rect.y0));
    const int width = static_cast<int>(std::ceil(rect.Width())), height = static_cast<int>(std::ceil(rect.Height()));
    return {x, GetTargetHeight() - height - y, width, height};
}

void OpenGLRender::SetViewport(const Rect& rect) {
    // Kept as it was given, counted from the top, so that SetRenderTarget can convert it anew for
    // a target of another height.
    viewport = rect;
    const PixelRect pixels = ToGL(rect);
    glViewport(pixels.x, pixels.y, pixels.width, pixels.height);
}

void OpenGLRender::SetScissor(const Rect& rect) {
    scissor = rect;
    const PixelRect pixels = ToGL(rect);
    glScissor(pixels.x, pixels.y, pixels.width, pixels.height);
    glEnable(GL_SCISSOR_TEST);
}

void OpenGLRender::DisableScissor() {
    // An empty rectangle tells SetRenderTarget that there is no scissor to set again; otherwise a
    // change of target would turn the test back on.
    scissor = {};
    glDisable(GL_SCISSOR_TEST);
}

// Frames

void OpenGLRender::SetClearColor(const Color& color) {
    glClearColor(color.r, color.g, color.b, color.a);
}

void OpenGLRender::Clear(unsigned clearFlags) {
    const GLbitfield buffers = (clearFlags & ColorBuffer ? GL_COLOR_BUFFER_BIT : 0) |
                               (clearFlags & DepthBuffer ? GL_DEPTH_BUFFER_BIT : 0) |
                               (clearFlags & StencilBuffer ? GL_STENCIL_BUFFER_BIT : 0);
    if (!buffers)
        return;
    // Clearing heeds what may be written.
    state.Apply();
    glClear(buffers);
}

bool OpenGLRender::BeginFrame() {
    // True only with a current context. SetRenderTarget reads it to decide whether the bindings
    // have to be let go.
    inFrame = MakeCurrent();
    return inFrame;
}

void OpenGLRender::EndFrame() {
    LeaveBindings();
    inFrame = false;
}

// Drops the references to shader, material, textures and geometry and unbinds them in OpenGL too.
// The Apply at the end passes on what state has only noted, which would otherwise wait for the
// next draw or Clear.
void OpenGLRender::LeaveBindings() {
    SetShader(nullptr);
    SetMaterial(nullptr);
    for (unsigned unit = 0; unit < TextureUnitCount; ++unit)
        SetTexture(nullptr, unit);
    vertexBuffer = nullptr;
    state.SetVertexArrays({});
    state.Apply();
}

void OpenGLRender::Present() {
    if (!MakeCurrent())
        return;
    // Whoever makes something looks for errors himself, so these come from drawing. Other errors cost a part of the
    // picture; without memory the driver makes no promises any more.
    if (CheckGLErrors("a frame") == GLResult::OutOfMemory)
        ReportOpenGLCrash(TraceName, __LINE__);
    window->SwapBuffers();
}

// State

void OpenGLRender::SetPolygonOffset(float factor, float units) {
    state.settings.offsetFactor = factor;
    state.settings.offsetUnits = units;
}

void OpenGLRender::SetAlphaFunc(CompareFunc function, float reference) {
    state.settings.alphaFunc = function;
    // The reference shrinks with the opacity, so that fading alone does not make pixels fail the
    // test: 0.5 at opacity 0.5 becomes 0.25. The opacity of this moment counts, so SetOpacity has
    // to come first.
    state.settings.alphaReference = reference * opacity;
}

void OpenGLRender::SetBlendFunc(BlendFactor source, BlendFactor destination) {
    state.settings.blendSource = source;
    state.settings.blendDestination = destination;
}

int OpenGLRender::GetMaxClipPlanes() const {
    GLint count = 0;
    glGetIntegerv(GL_MAX_CLIP_PLANES, &count);
    return count;
}

// OpenGL transforms a plane by the modelview matrix that is loaded when the plane is given.
// Loading the view matrix alone makes it a plane in world space, and the push and pop leave the
// present world matrix in force.
void OpenGLRender::SetClipPlane(const Plane& plane, unsigned index) {
    const GLdouble equation[] = {plane.normal.x, plane.normal.y, plane.normal.z, plane.d};
    glPushMatrix();
    glLoadMatrixf(viewMatrix.m);
    glClipPlane(GL_CLIP_PLANE0 + index, equation);
    glPopMatrix();
}

void OpenGLRender::EnableClipPlane(bool enable, unsigned index) {
    if (enable)
        glEnable(GL_CLIP_PLANE0 + index);
    else
        glDisable(GL_CLIP_PLANE0 + index);
}

// Makes a queue at the first request for its id and hands out the same one afterwards. The map
// owns it; the caller gets a plain pointer.
RenderQueue* OpenGLRender::GetRenderQueue(unsigned id) {
    RefPointer<RenderQueue>& queue = queues[id];
    if (!queue)
        queue = new RenderQueue(*this, 2000);
    return queue.Get();
}

// Render targets

Texture* OpenGLRender::GetRenderTarget() const {
    return renderTarget.Get();
}

// Null, or a texture that is no render target, stands for the present target. When that is the
// window, there is no depth texture to give and the result is null.
Texture* OpenGLRender::GetDepthBuffer(Texture* texture) const {
    const auto* target = ObjectCast<OpenGLTexture2DRenderTargetFBO>(texture);
    if (!target)
        target = renderTarget.Get();
    return target ? target->GetDepthBuffer() : nullptr;
}

void OpenGLRender::SetDepthBuffer(Texture* texture, Texture* depth) {
    auto* target = ObjectCast<OpenGLTexture2DRenderTargetFBO>(texture);
    if (!target)
        target = renderTarget.Get();
    auto* depthBuffer = ObjectCast<OpenGLTexture2DDepthBuffer>(depth);
    // A null depth is passed on, but a texture that is no depth buffer is ignored: the cast makes
    // depthBuffer null while depth is not, and so the two sides differ.
    if (target && !depthBuffer == !depth)
        target->SetDepthBuffer(depthBuffer);
}

void OpenGLRender::SetDrawnSize(Texture* texture, const Vector2& size) {
    if (auto* target = ObjectCast<OpenGLTexture2DRenderTargetFBO>(texture))
        target->SetDrawnSize(size);
}

void OpenGLRender::BindRenderTarget() {
    if (renderTarget)
        renderTarget->Bind();
    else if (extensions.frameBufferObjects)
        glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, 0);
}

void OpenGLRender::ResolveRenderTarget() {
    if (!renderTarget || limits.targetSamples < 2)
        return;
    // OpenGL clips a copy between framebuffers to the scissor box, so the test is off during the
    // resolve. The attribute stack then brings back the box and the test as they were.
    glPushAttrib(GL_SCISSOR_BIT);
    glDisable(GL_SCISSOR_TEST);
    renderTarget->Resolve();
    glPopAttrib();
}

void OpenGLRender::SetRenderTarget(Texture* texture) {
    auto* target = ObjectCast<OpenGLTexture2DRenderTargetFBO>(texture);
    // The present target again, or a texture that cannot be drawn into, changes nothing. Null
    // chooses the window.
    if (target == renderTarget.Get() || (texture && !target))
        return;
    // Nothing that is drawn into one picture may be in use from another.
    const bool wasInFrame = inFrame;
    // EndFrame lets the bindings go but also clears inFrame, which is put back right after, since
    // the frame goes on in the new target.
    if (inFrame)
        EndFrame();
    inFrame = wasInFrame;

    // Has to come before renderTarget changes, for it resolves whichever target it finds there.
    ResolveRenderTarget();
    const RefPointer<OpenGLTexture2DRenderTargetFBO> previous = renderTarget;
    renderTarget = target;
    BindRenderTarget();
    // Both count from the top, and what is drawn into now may have another height.
    if (viewport.HasArea())
        SetViewport(viewport);
    if (scissor.HasArea())
        SetScissor(scissor);
    if (!target || !previous)
        return;
    previous->Upload(0);
    if (const RefPointer<OpenGLTexture> depth = previous->GetDepthBuffer())
        depth->Upload(0);
}

// Matrices and lights

void OpenGLRender::SetProjectionMatrix(const Matrix3D& matrix) {
    projectionMatrix = matrix;
    glMatrixMode(GL_PROJECTION);
    glLoadMatrixf(matrix.m);
    // Modelview stays selected between calls; the methods for view, world and clip planes load
    // their matrices without selecting it.
    glMatrixMode(GL_MODELVIEW);
}

// A new view resets the world matrix to identity, so SetWorldMatrix has to be called after this
// and not before.
void OpenGLRender::SetViewMatrix(const Matrix3D& matrix) {
    viewMatrix = matrix;
    worldMatrix.SetIdentity();
    glLoadMatrixf(matrix.m);
}

void OpenGLRender::SetWorldMatrix(const Matrix3D& matrix) {
    worldMatrix = matrix;
    // OpenGL has a single matrix for view and world, so each change of the world is combined with
    // the kept view.
    glLoadMatrixf(Matrix3D(viewMatrix, matrix).m);
}

// OpenGL transforms the position and the spot direction by the modelview matrix loaded at this
// moment. For lights given in world space this belongs after SetViewMatrix and before
// SetWorldMatrix.
void OpenGLRender::SetLight(const Light* light, unsigned index) {
    const GLenum name = GL_LIGHT0 + index;
    if (!light) {
        // Shaders don't see whether a light is on.
        constexpr GLfloat black[] = {0, 0, 0, 1};
        for (GLenum color : {GL_DIFFUSE, GL_AMBIENT, GL_SPECULAR})
            glLightfv(name, color, black);
        glDisable(name);
        return;
    }
    glLightfv(name, GL_DIFFUSE, &light->diffuse.r);
    glLightfv(name, GL_AMBIENT, &light->ambient.r);
    glLightfv(name, GL_SPECULAR, &light->specular.r);
    const bool isDirectional = light->kind == Light::Kind::Directional, isSpot = light->kind == Light::Kind::Spot;
    const Vector3& place = isDirectional ? light->direction : light->position;
    // The fourth number decides: 0 makes the other three a direction, 1 makes them a place.
    const GLfloat position[] = {place.x, place.y, place.z, isDirectional ? 0.0f : 1.0f};
    glLightfv(name, GL_POSITION, position);
    // 180 is OpenGL's value for a light that shines all round. It has to be set each time, because
    // the same index may have held a spot before.
    glLightf(name, GL_SPOT_CUTOFF, isSpot ? light->spotCutoffDegrees : 180);
    if (!isDirectional) {
        glLightf(name, GL_CONSTANT_ATTENUATION, light->constantAttenuation);
        glLightf(name, GL_LINEAR_ATTENUATION, light->linearAttenuation);
        glLightf(name, GL_QUADRATIC_ATTENUATION, light->quadraticAttenuation);
    }
    if (isSpot) {
        glLightf(name, GL_SPOT_EXPONENT, light->spotExponent);
        glLightfv(name, GL_SPOT_DIRECTION, light->direction.Data());
    }
    glEnable(name);
}

// Materials

void OpenGLRender::SetMaterialParameters(const MaterialColors& colors) {
    // Exactly, and not within the tolerance of colours.
    if (std::memcmp(&materialParameters, &colors, sizeof colors) == 0)
        return;
    materialParameters = colors;
    // Marks what OpenGL has as outdated; the new values go out with the next ApplyMaterialState.
    appliedMaterial = Applied::Nothing;
}

// Clamped before it is compared, so 1.5 after 1 changes nothing.
void OpenGLRender::SetOpacity(float newOpacity) {
    const float clamped = std::clamp(newOpacity, 0.0f, 1.0f);
    if (clamped == opacity)
        return;
    opacity = clamped;
    appliedMaterial = Applied::Nothing;
}

void OpenGLRender::SetColor(const Color& color) {
    // Exactly, and not within the tolerance of colours.
    if (std::memcmp(&unlitColor, &color, sizeof color) == 0)
        return;
    unlitColor = color;
    appliedMaterial = Applied::Nothing;
}

// Chooses the material when lighting is on and the unlit colour otherwise, and sends it unless it
// is still in force from an earlier draw. With a shader and shaderMaterials set, OpenGL's own
// colour and material are left alone.
void OpenGLRender::ApplyMaterialState() {
    if (shader && shaderMaterials)
        return;
    const Applied wanted = state.settings.lighting ? Applied::Material : Applied::UnlitColor;
    if (appliedMaterial != wanted) {
        Color diffuse = unlitColor;
        if (wanted == Applied::Material) {
            const MaterialColors& colors = materialParameters;
            diffuse = colors.diffuse;
            // A diffuse alpha of 0.8 at opacity 0.5 becomes 0.4. Only the local copy changes, so
            // the factor does not pile up in materialParameters. The unlit colour keeps its alpha.
            diffuse.a *= opacity;
            glMaterialfv(GL_FRONT_AND_BACK, GL_DIFFUSE, &diffuse.r);
            glMaterialfv(GL_FRONT_AND_BACK, GL_AMBIENT, &colors.ambient.r);
            glMaterialfv(GL_FRONT_AND_BACK, GL_SPECULAR, &colors.specular.r);
            glMaterialfv(GL_FRONT_AND_BACK, GL_EMISSION, &colors.emission.r);
            glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, colors.shininess);
        }
        // The lit diffuse colour goes into the current colour as well, which is what a vertex
        // shader reads as gl_Color.
        glColor4fv(&diffuse.r);
    }
    // The colours of vertices overwrite both.
    appliedMaterial = state.HasVertexColors() ? Applied::Nothing : wanted;
}

void OpenGLRender::PrepareDraw() {
    state.Apply();
    ApplyMaterialState();
}

// The old material ends before the new one begins, and the colour returns to white in between, so
// that a material which sets none does not inherit one. Giving the same material again ends it and
// begins it anew.
void OpenGLRender::SetMaterial(Material* newMaterial) {
    if (material)
        material->End(*this);
    SetColor(Color::White());
    material = newMaterial;
    if (material)
        material->Begin(*this);
}

void OpenGLRender::SetDefaultMaterial(Material* newMaterial) {
    defaultMaterial = newMaterial;
}

void OpenGLRender::ApplyDefaultMaterial() {
    SetMaterial(defaultMaterial.Get());
}

// Textures, shaders and geometry

void OpenGLRender::SetTextureIndexed(Texture* texture, int index, unsigned unit) {
    assert(unit < TextureUnitCount);
    textures[unit] = texture;
    // The cast is unchecked, so only textures made for this renderer may come here. Null becomes
    // target 0 and name 0.
    const auto* bound = static_cast<const OpenGLTexture*>(texture);
    state.SetTexture(unit, bound ? bound->GetTarget() : 0, bound ? bound->GetGLName(index) : 0);
}

Texture* OpenGLRender::GetTexture(unsigned unit) const {
    assert(unit < TextureUnitCount);
    return textures[unit].Get();
}

void OpenGLRender::SetShader(Shader* newShader) {
    if (newShader == shader.Get())
        return;
    // Unbound before its reference is dropped, which may be the last one.
    if (shader)
        shader->Unbind();
    shader = newShader;
    if (shader)
        shader->Bind();
}

void OpenGLRender::SetVertexBuffer(VertexBuffer* buffer) {
    vertexBuffer = buffer;
}

void OpenGLRender::BindExtraTextures(VertexBuffer* buffer) {
    static_cast<OpenGLVertexBuffer*>(buffer)->BindExtraTextures();
}

void OpenGLRender::UnbindExtraTextures(VertexBuffer* buffer) {
    static_cast<OpenGLVertexBuffer*>(buffer)->UnbindExtraTextures();
}

void OpenGLRender::DrawVertexBuffer() {
    if (!vertexBuffer)
        return;
    static_cast<OpenGLVertexBuffer*>(vertexBuffer.Get())->Draw();
    if (isSoftware)
        LimitBacklog(vertexBuffer->GetIndexCount());
}

// Without a graphics card, Mesa notes some 300 bytes for each triangle until other threads have filled it in. Where
// those lag behind, that grows to gigabytes, and it is kept for later frames. So they get their work early, and now and
// then we wait for them.
void OpenGLRender::LimitBacklog(unsigned indexCount) {
    // In triangle lists 900,000 indices are 300,000 triangles, some 90 MB at 300 bytes each. Every
    // second time the limit is reached we wait instead of flushing, so about 180 MB gather, or
    // more if single draws are large.
    constexpr unsigned indicesPerFlush = 3 * 300'000, flushesPerWait = 2;
    unflushedIndexCount += indexCount;
    if (unflushedIndexCount < indicesPerFlush)
        return;
    unflushedIndexCount = 0;
    ++flushCount % flushesPerWait == 0 ? glFinish() : glFlush();
}

// Reading pixels

// What is drawn see-through lies in a picture multiplied by its alpha; files want the colours themselves.
static void DivideByAlpha(BasicArray<std::uint8_t>& pixels) {
    // Pixels have four bytes with alpha last. Alpha 0 would divide by zero, and 255 would change
    // nothing. Half of alpha is added for rounding: 64 at alpha 128 gives (16320 + 64) / 128 =
    // 128. A channel above its alpha would pass 255, hence the cap.
    for (std::uint8_t* pixel = pixels.begin(); pixel != pixels.end(); pixel += 4)
        if (const unsigned alpha = pixel[3]; alpha != 0 && alpha != 255)
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = static_cast<std::uint8_t>(std::min((pixel[channel] * 255u + alpha / 2) / alpha, 255u));
}

// Delivers the upper rows first, blue before red, without padding between rows. The caller
// provides width * height * 4 bytes with alpha, or * 3 without. When the context is gone or more
// is asked for than there is, the result is false and pixels stays untouched.
bool OpenGLRender::ReadPixels(void* pixels, unsigned width, unsigned height, bool withAlpha) {
    const Vector2 size = renderTarget ? renderTarget->GetAllocatedSize() : clientSize;
    if (!MakeCurrent() || static_cast<float>(width) > size.x || static_cast<float>(height) > size.y)
        return false;
    const std::size_t rowBytes = std::size_t(width) * (withAlpha ? 4 : 3);
    BasicArray<std::uint8_t> rows;
    rows.Resize(rowBytes * height);
    ResolveRenderTarget();
    glReadBuffer(renderTarget ? GL_COLOR_ATTACHMENT0_EXT : GL_BACK);
    // The first row to read counts from the bottom: 100 rows of a window 1080 high start at row
    // 980.
    glReadPixels(0, static_cast<GLint>(size.y) - static_cast<GLint>(height), static_cast<GLsizei>(width),
                 static_cast<GLsizei>(height), withAlpha ? GL_BGRA : GL_BGR, GL_UNSIGNED_BYTE, rows.Data());
    BindRenderTarget();
    if (withAlpha && extensions.separateBlending)
        DivideByAlpha(rows);
    std::uint8_t* out = static_cast<std::uint8_t*>(pixels);
    // The last row read is the top one, so it is copied first. Testing before counting down lets
    // the unsigned y end at 0, and a height of 0 copies nothing.
    for (std::size_t y = height; y-- > 0; out += rowBytes)
        std::memcpy(out, rows.Data() + y * rowBytes, rowBytes);
    return true;
}

// Debug shapes

void OpenGLRender::DrawSphere(const Vector3& center, float radius, bool wireframe) {
    // GLU supplies its own vertices, so no arrays of an earlier vertex buffer may stay in force.
    // This has to precede PrepareDraw, which passes it on.
    state.SetVertexArrays({});
    PrepareDraw();
    Matrix3D place;
    place.SetTranslation(center);
    glPushMatrix();
    // Only the view and the centre place the sphere. The world matrix does not count, and the pop
    // brings it back.
    glLoadMatrixf(Matrix3D(viewMatrix, place).m);
    GLUquadric* quadric = gluNewQuadric();
    gluQuadricDrawStyle(quadric, wireframe ? GLU_LINE : GLU_FILL);
    gluSphere(quadric, radius, 32, 32);
    gluDeleteQuadric(quadric);
    glPopMatrix();
}

void OpenGLRender::DrawBox(const Vector3& minimum, const Vector3& maximum, bool wireframe) {
    // Each face by its normal and the corners that go round it; a bit set means the maximum of x, y, z.
    static constexpr struct {
        GLfloat normal[3];
        // Corner 6 is binary 110: minimum x, maximum y and maximum z. Seen from outside, the
        // corners go round counter-clockwise.
        int corners[4];
    } faces[] = {
        {{0, 0, -1}, {0, 2, 3, 1}}, {{0, 0, 1}, {7, 6, 4, 5}}, {{1, 0, 0}, {3, 7, 5, 1}},
        {{-1, 0, 0}, {2, 0, 4, 6}}, {{0, 1, 0}, {7, 3, 2, 6}}, {{0, -1, 0}, {5, 4, 0, 1}},
    };
    state.SetVertexArrays({});
    PrepareDraw();
    // Unlike the sphere, the box is drawn with the modelview matrix as loaded, so the world matrix
    // moves it. As lines, each edge is drawn twice, once for either face that shares it.
    for (const auto& face : faces) {
        glBegin(wireframe ? GL_LINE_LOOP : GL_QUADS);
        glNormal3fv(face.normal);
        for (int corner : face.corners)
            glVertex3f((corner & 1 ? maximum : minimum).x, (corner & 2 ? maximum : minimum).y,
                       (corner & 4 ? maximum : minimum).z);
        glEnd();
    }
}

// Occlusion tests

bool OpenGLRender::IsOcclusionQuerySupported() {
    // A driver may have the extension and still a counter of 0 bits, which means that it cannot
    // count. Without extension or context the 0 stays as well.
    GLint bits = 0;
    if (extensions.occlusionQuery && MakeCurrent())
        glGetQueryivARB(GL_SAMPLES_PASSED_ARB, GL_QUERY_COUNTER_BITS_ARB, &bits);
    return bits > 0;
}

// Returns the earlier target, which the caller keeps for EndOcclusionTest. Null may mean the
// window or a lack of support; IsOcclusionQuerySupported tells which. The target must not be null.
// Nothing is cleared here, so that is left to the caller.
RefPointer<Texture> OpenGLRender::BeginOcclusionTest(Texture* target) {
    if (!IsOcclusionQuerySupported())
        return nullptr;
    BeginFrame();
    const RefPointer<Texture> previous = renderTarget;
    // What is counted shall be pixels.
    if (auto* counted = ObjectCast<OpenGLTexture2DRenderTargetFBO>(target))
        counted->UseOneSample();
    SetRenderTarget(target);
    // SetRenderTarget returns at once when target is the present one already, so it is bound here
    // in any case after the change of samples.
    BindRenderTarget();
    SetViewport(Rect(target->GetSize()));
    DisableScissor();
    SetClearColor(Color::Black());
    SetMaterial(nullptr);
    SetTexture(nullptr, 0);
    // Clear heeds the depth mask, so without this the depth buffer would keep its old contents.
    SetDepthWrite(true);
    EnableDepthTest(true);
    EnableLighting(false);
    SetCullMode(CullMode::Back);
    return previous;
}

// Counts the samples of the mesh that pass the depth test against what was drawn before. With all
// writing off, one count does not influence the next. Afterwards writing is on, whatever it was
// before.
unsigned OpenGLRender::CountVisibleSamples(Mesh* mesh, const Matrix3D& transform) {
    if (!IsOcclusionQuerySupported())
        return 0;
    SetColorWrite(false);
    SetAlphaWrite(false);
    SetDepthWrite(false);
    GLuint query = 0, samples = 0;
    glGenQueriesARB(1, &query);
    glBeginQueryARB(GL_SAMPLES_PASSED_ARB, query);
    // Queue 0 has to be empty at this point: anything waiting in it would be drawn and counted
    // too.
    RenderQueue* queue = GetRenderQueue(0);
    queue->Add(mesh, transform, 0, 0, 1);
    queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    queue->Clear();
    glEndQueryARB(GL_SAMPLES_PASSED_ARB);
    // Waits for the card.
    glGetQueryObjectuivARB(query, GL_QUERY_RESULT_ARB, &samples);
    glDeleteQueriesARB(1, &query);
    SetColorWrite(true);
    SetAlphaWrite(true);
    SetDepthWrite(true);
    return samples;
}

void OpenGLRender::EndOcclusionTest(Texture* previousTarget) {
    SetRenderTarget(previousTarget);
    // Needed besides the change of target, because SetRenderTarget leaves inFrame as it was.
    EndFrame();
}
}
