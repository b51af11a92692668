#pragma once
#include "Platform/Desktop.h"
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QWindow>

namespace PLOQ {
// Whether windows can have several samples a pixel. On the virtual screen of Debian 13 they can't, as long as Qt uses
// GLX. Afterwards no context is current.
inline bool CanDisplaySmooth() {
    if (!Desktop::Connect())
        return false;
    QSurfaceFormat wanted;
    wanted.setSamples(4);
    QWindow window;
    window.setSurfaceType(QSurface::OpenGLSurface);
    window.setFormat(wanted);
    window.create();
    QOpenGLContext context;
    context.setFormat(wanted);
    // Qt's format only repeats what was asked for.
    GLint samples = 0;
    if (context.create() && context.makeCurrent(&window))
        context.functions()->glGetIntegerv(GL_SAMPLES, &samples);
    return samples > 1;
}
}
