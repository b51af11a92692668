/*
 * Counts with an OpenGL query around the work, which needs a current context and must not begin
 * such a query itself; reading the result waits for the graphics card.
 */
#include "Support/View/DrawnTriangles.h"
#include <QOpenGLContext>
#include <QOpenGLExtraFunctions>

namespace PLOQ {
unsigned CountDrawnTriangles(const std::function<void()>& work) {
    QOpenGLExtraFunctions& gl = *QOpenGLContext::currentContext()->extraFunctions();
    GLuint query = 0, count = 0;
    gl.glGenQueries(1, &query);
    gl.glBeginQuery(GL_PRIMITIVES_GENERATED, query);
    work();
    gl.glEndQuery(GL_PRIMITIVES_GENERATED);
    gl.glGetQueryObjectuiv(query, GL_QUERY_RESULT, &count);
    gl.glDeleteQueries(1, &query);
    return count;
}
}
