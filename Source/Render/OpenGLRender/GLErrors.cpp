#include "Render/OpenGLRender/GLErrors.h"
#include "Foundation/TraceHook.h"
#include <GL/gl.h>

namespace PLOQ {
GLResult CheckGLErrors(const char* where) {
    GLResult result = GLResult::Fine;
    // A driver keeps a few errors at most; without a context some answer errors for ever.
    for (int round = 0; round < 16; ++round) {
        const GLenum error = glGetError();
        if (error == GL_NO_ERROR)
            break;
        if (result != GLResult::OutOfMemory)
            result = error == GL_OUT_OF_MEMORY ? GLResult::OutOfMemory : GLResult::Failed;
        String line("OpenGL error ");
        line.AppendUInt(error);
        line.AppendAscii(" in ");
        line.AppendAscii(where);
        TraceVerbose(line);
    }
    return result;
}
}
