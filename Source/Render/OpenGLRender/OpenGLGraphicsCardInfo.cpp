/*
 * Gathers the names and versions of the driver once, at construction, and adds the versions to the
 * report of the base class.
 */
#include "Render/OpenGLRender/OpenGLGraphicsCardInfo.h"

namespace PLOQ {
static String GetText(GLenum name) {
    return reinterpret_cast<const char*>(glGetString(name));
}

OpenGLGraphicsCardInfo::OpenGLGraphicsCardInfo(OpenGLRender& render)
    : openGLVersion(render.GetExtensions().openGLVersion), glslVersion(render.GetExtensions().glslVersion) {
    // The versions come from the renderer, so they are set even without a context; vendor and
    // productName then stay untouched.
    if (!render.MakeCurrent())
        return;
    vendor = GetText(GL_VENDOR);
    productName = GetText(GL_RENDERER);
}

String OpenGLGraphicsCardInfo::GetReport() const {
    String report = GraphicsCardInfo::GetReport();
    report.AppendAscii("OpenGL version: ");
    openGLVersion.ToString(report);
    report.AppendAscii("\nGLSL version: ");
    glslVersion.ToString(report);
    report.AppendAscii("\n");
    return report;
}
}
