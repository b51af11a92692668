/*
 * Makes a multisampled renderbuffer of a fixed size, with the renderer's target sample count,
 * lends it to whichever frame buffer is bound, and deletes it with the object.
 */
#include "Render/OpenGLRender/SampleBuffer.h"
#include "Render/OpenGLRender/GLErrors.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
SampleBuffer::SampleBuffer(OpenGLRender& renderer, GLenum internalFormat, const Vector2& pixels)
    : render(renderer), size(pixels) {
    glGenRenderbuffersEXT(1, &name);
    glBindRenderbufferEXT(GL_RENDERBUFFER_EXT, name);
    glRenderbufferStorageMultisampleEXT(GL_RENDERBUFFER_EXT, render.GetTargetSampleCount(), internalFormat,
                                        static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    // A full card is no failure here.
    CheckGLErrors("glRenderbufferStorageMultisample");
}

SampleBuffer::~SampleBuffer() {
    // The name belongs to an OpenGL context, so without a current one there is nothing that could
    // delete it.
    if (render.MakeCurrent())
        glDeleteRenderbuffersEXT(1, &name);
}

void SampleBuffer::Attach(GLenum attachment) const {
    glFramebufferRenderbufferEXT(GL_FRAMEBUFFER_EXT, attachment, GL_RENDERBUFFER_EXT, name);
}
}
