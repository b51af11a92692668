#pragma once
#include "Render/PostProcessingEffect.h"

// The effects that PostProcessor offers. What they look like is the business of their shaders.
namespace PLOQ {
// The scene as it is.
class PostProcessingEffectNone : public PostProcessingEffect {
public:
    using PostProcessingEffect::PostProcessingEffect;

    bool Initialize() override { return true; }
    bool Resize(const Vector2&, const Vector2&) override { return true; }
    // The scene goes straight into the view's own target.
    void BeginScene(const Color& clearColor) override { Clear(clearColor); }
    void Apply(const Frame&) override {}
    bool LoadShaders() override { return true; }
    String GetName() const override { return "None"; }
};

class PostProcessingEffectBlur : public PostProcessingEffect {
public:
    using PostProcessingEffect::PostProcessingEffect;

    bool Initialize() override { return PostProcessingEffect::Initialize() && LoadShaders(); }
    void Apply(const Frame& frame) override;
    bool LoadShaders() override;
    String GetName() const override { return "Blur"; }

private:
    RefPointer<Shader> shader;
};

// Which way surfaces look, as colours.
class PostProcessingEffectSceneNormals : public PostProcessingEffect {
public:
    using PostProcessingEffect::PostProcessingEffect;

    bool Initialize() override { return PostProcessingEffect::Initialize() && LoadShaders(); }
    bool Resize(const Vector2& viewSize, const Vector2& targetSize) override;
    void Apply(const Frame& frame) override;
    bool LoadShaders() override;
    String GetName() const override { return "Scene normals"; }

private:
    RefPointer<Shader> shader;
};

// A line drawing.
class PostProcessingEffectEdgeDetection : public PostProcessingEffect {
public:
    using PostProcessingEffect::PostProcessingEffect;

    bool Initialize() override { return PostProcessingEffect::Initialize() && LoadShaders(); }
    bool Resize(const Vector2& viewSize, const Vector2& targetSize) override;
    void Apply(const Frame& frame) override;
    bool LoadShaders() override;
    String GetName() const override { return "Edge detection"; }

private:
    RefPointer<Shader> shader;
};

// Darkens corners, where little light gets in.
class PostProcessingEffectSSAO : public PostProcessingEffect {
public:
    using PostProcessingEffect::PostProcessingEffect;

    bool Initialize() override;
    bool Resize(const Vector2& viewSize, const Vector2& targetSize) override;
    void ReleaseRenderTargets() override;
    void Apply(const Frame& frame) override;
    bool LoadShaders() override { return LoadOcclusionShaders("ssao.sh"); }
    String GetName() const override { return "SSAO"; }

protected:
    bool LoadOcclusionShaders(const char* occlusionFile);
    Shader& GetOcclusionShader() const { return *occlusionShader; }

private:
    RefPointer<Shader> occlusionShader, blurShader;
    RefPointer<Texture> randomVectors;
    // How much light gets through: what the first pass draws and the second one smooths.
    RefPointer<Texture> occlusion;
};

// Also knows from which of the lights a corner is hidden.
class PostProcessingEffectSSDO : public PostProcessingEffectSSAO {
public:
    using PostProcessingEffectSSAO::PostProcessingEffectSSAO;

    bool Resize(const Vector2& viewSize, const Vector2& targetSize) override;
    void Apply(const Frame& frame) override;
    bool LoadShaders() override;
    String GetName() const override { return "SSDO"; }
};
}
