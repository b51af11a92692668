/*
 * Turns the drawn scene into the final picture. LoadShaders ties each sampler name to a texture
 * unit, and Apply lists the input textures in that same order, so the two must be changed
 * together. Effects that need surface normals make a target for them in Resize and fill it at the
 * start of Apply, while the scene's own matrices are still set. SSDO prepares extra inputs and
 * then runs the two passes of SSAO. Apply needs loaded shaders and a Resize that has succeeded.
 */
#include "Render/PostProcessingEffects.h"
#include "Render/Render.h"

namespace PLOQ {
// Blur

bool PostProcessingEffectBlur::LoadShaders() {
    // Also true when a reload fails but an older shader is still held; its unit is then just set
    // again.
    if (!LoadShader("DownSamplingShader.sh", shader))
        return false;
    shader->SetUniformInt1("high_res_texture", 0);
    return true;
}

void PostProcessingEffectBlur::Apply(const Frame& frame) {
    // Needs its name: an unnamed temporary would end at the semicolon, before the pass is drawn.
    const FullScreenStage stage(render, *frame.target);
    const Vector2 size = frame.target->GetSize();
    shader->SetUniformFloat2("high_res_size", size.x, size.y);
    DrawPass(*frame.target, *shader, {GetColorTarget()}, Blending::On);
    KeepSceneDepth(*frame.target);
}

// Scene normals

bool PostProcessingEffectSceneNormals::LoadShaders() {
    if (!LoadNormalsShader() || !LoadShader("RenderScreenSizedTexture.sh", shader))
        return false;
    shader->SetUniformInt1("TexMap", 0);
    return true;
}

bool PostProcessingEffectSceneNormals::Resize(const Vector2& viewSize, const Vector2& targetSize) {
    // The normals get a target only once the base class has its own, and either failure fails the
    // whole call. They count as a picture because this effect shows them directly.
    return PostProcessingEffect::Resize(viewSize, targetSize) && CreateNormalsTarget(targetSize, Contents::Picture);
}

void PostProcessingEffectSceneNormals::Apply(const Frame& frame) {
    DrawNormals(*frame.scene);
    const FullScreenStage stage(render, *frame.target);
    DrawPass(*frame.target, *shader, {GetNormals()}, Blending::On);
    KeepSceneDepth(*frame.target);
}

// Edge detection

bool PostProcessingEffectEdgeDetection::LoadShaders() {
    if (!LoadNormalsShader() || !LoadShader("EdgeDetection.sh", shader))
        return false;
    shader->SetUniformInt1("NormalMap", 0);
    shader->SetUniformInt1("DepthMap", 1);
    return true;
}

bool PostProcessingEffectEdgeDetection::Resize(const Vector2& viewSize, const Vector2& targetSize) {
    return PostProcessingEffect::Resize(viewSize, targetSize) && CreateNormalsTarget(targetSize, Contents::Picture);
}

void PostProcessingEffectEdgeDetection::Apply(const Frame& frame) {
    DrawNormals(*frame.scene);
    const FullScreenStage stage(render, *frame.target);
    const Vector2 size = frame.target->GetSize();
    shader->SetUniformFloat1("pixelSizeX", size.x);
    shader->SetUniformFloat1("pixelSizeY", size.y);
    DrawPass(*frame.target, *shader, {GetNormals(), GetSceneDepth()}, Blending::On);
    KeepSceneDepth(*frame.target);
}

// SSAO

bool PostProcessingEffectSSAO::Initialize() {
    // LoadShaders is virtual, so an SSDO object loads its own shaders here and needs no Initialize
    // of its own.
    if (!PostProcessingEffect::Initialize() || !LoadShaders())
        return false;
    Texture::LoadArgs2D args(Path("SSAOVectorTexture.png", &GetShaderFolder()));
    randomVectors = render.CreateTexture(args);
    return randomVectors != nullptr;
}

bool PostProcessingEffectSSAO::LoadOcclusionShaders(const char* occlusionFile) {
    if (!LoadShader(occlusionFile, occlusionShader) || !LoadShader("blur.sh", blurShader))
        return false;
    occlusionShader->SetUniformInt1("ScreenMap", 0);
    occlusionShader->SetUniformInt1("RandomMap", 1);
    occlusionShader->SetUniformInt1("DepthMap", 2);
    // Set for plain SSAO too, where unit 3 gets null because no target for normals is made.
    occlusionShader->SetUniformInt1("NormalMap", 3);
    blurShader->SetUniformInt1("ScreenMap", 0);
    blurShader->SetUniformInt1("SsaoMap", 1);
    blurShader->SetUniformInt1("DepthMap", 2);
    return true;
}

bool PostProcessingEffectSSAO::Resize(const Vector2& viewSize, const Vector2& targetSize) {
    if (!PostProcessingEffect::Resize(viewSize, targetSize))
        return false;
    occlusion = CreateTarget(targetSize, PixelFormats::ABGR, Contents::Data);
    return occlusion != nullptr;
}

void PostProcessingEffectSSAO::ReleaseRenderTargets() {
    occlusion = nullptr;
    PostProcessingEffect::ReleaseRenderTargets();
}

void PostProcessingEffectSSAO::Apply(const Frame& frame) {
    // One stage serves both passes: occlusion was made in the targetSize of Resize, which is the
    // size of the view's target.
    const FullScreenStage stage(render, *occlusion);
    const Vector2 size = frame.target->GetSize();
    for (Shader* shader : {occlusionShader.Get(), blurShader.Get()}) {
        shader->SetUniformFloat2("screen_size", size.x, size.y);
        shader->SetUniformFloat1("near", frame.nearPlane);
        shader->SetUniformFloat1("far", frame.farPlane);
    }
    // Only SSDO has normals.
    DrawPass(*occlusion, *occlusionShader, {GetColorTarget(), randomVectors.Get(), GetSceneDepth(), GetNormals()},
             Blending::Off);
    // Reads what the pass above has drawn, so the two can't change places.
    DrawPass(*frame.target, *blurShader, {GetColorTarget(), occlusion.Get(), GetSceneDepth()}, Blending::Off);
    KeepSceneDepth(*frame.target);
}

// SSDO

bool PostProcessingEffectSSDO::LoadShaders() {
    return LoadNormalsShader() && LoadOcclusionShaders("ssdo.sh");
}

bool PostProcessingEffectSSDO::Resize(const Vector2& viewSize, const Vector2& targetSize) {
    return PostProcessingEffectSSAO::Resize(viewSize, targetSize) && CreateNormalsTarget(targetSize, Contents::Data);
}

// The uniforms must be set before the base class runs, because its Apply draws the occlusion pass
// with this same shader. The normals come first since that Apply opens the flat stage.
void PostProcessingEffectSSDO::Apply(const Frame& frame) {
    DrawNormals(*frame.scene);
    Shader& shader = GetOcclusionShader();
    const char* const names[] = {"light_vec0", "light_vec1", "light_vec2"};
    // frame.lights must point to at least three lights.
    for (unsigned i = 0; i < std::size(names); ++i) {
        const Vector3& direction = frame.lights[i].direction;
        shader.SetUniformFloat3(names[i], direction.x, direction.y, direction.z);
    }
    const float scale = Tan(frame.fieldOfView / 2);
    shader.SetUniformFloat2("invFocalLen", scale, scale * frame.viewSize.y / frame.viewSize.x);
    shader.SetUniformMatrix4("proj_matrix", frame.projection.m, false);
    PostProcessingEffectSSAO::Apply(frame);
}
}
