#pragma once
#include "Foundation/Vector2.h"
#include "Render/OpenGLRender/GLFunctions.h"

namespace PLOQ {
class OpenGLRender;

// Colours or depths with as many samples a pixel as the window has. They are drawn into in place of a texture, which
// gets their average afterwards.
class SampleBuffer {
public:
    // Where the card has no room for it, the frame buffer that it is attached to is incomplete.
    SampleBuffer(OpenGLRender& renderer, GLenum internalFormat, const Vector2& pixels);
    SampleBuffer(const SampleBuffer&) = delete;
    SampleBuffer& operator=(const SampleBuffer&) = delete;
    ~SampleBuffer();

    Vector2 GetSize() const { return size; }
    // To the frame buffer that is bound.
    void Attach(GLenum attachment) const;

private:
    OpenGLRender& render;
    const Vector2 size;
    GLuint name = 0;
};
}
