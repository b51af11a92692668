/*
 * Lists the functions of OpenGL in macros, grouped by feature, each of which applies a given macro
 * X to every row of pointer type and name. Here the rows become extern declarations;
 * GLExtensions.cpp runs through the same lists to define the pointers and to load them, so a
 * function is added to a feature in one place. A list is loaded as a whole, and a single function
 * that is missing switches its feature off. After that the pointers are called like ordinary
 * functions.
 */
#pragma once
#include <GL/gl.h>
#include <GL/glext.h>

// The functions beyond OpenGL 1.1, which the driver hands out by name. They stand here as pointers under their own
// names and are null until GLExtensions has found their feature, so ask its flags before a call.

#define MULTITEXTURE_FUNCTIONS(X)                                                                                      \
    X(PFNGLACTIVETEXTUREARBPROC, glActiveTextureARB)                                                                   \
    X(PFNGLCLIENTACTIVETEXTUREARBPROC, glClientActiveTextureARB)

// The feature is recognised by GL_EXT_texture3D, but the function is asked for by its core name,
// without EXT. If the driver hands out nothing under that name, texture3D goes off again.
#define TEXTURE_3D_FUNCTIONS(X) X(PFNGLTEXIMAGE3DPROC, glTexImage3D)

// Looked for from OpenGL 1.4 on, without an extension's name. GLState::ApplyBlendFunc calls it for
// ordinary see-through blending alone; all other pairs of factors, and drivers without it, go
// through glBlendFunc, which treats alpha like the colours.
#define SEPARATE_BLENDING_FUNCTIONS(X) X(PFNGLBLENDFUNCSEPARATEPROC, glBlendFuncSeparate)

// GLState::ApplyArrays binds through the first of these, and only with vertexBufferObjects on.
// GLState::DeleteBuffers calls the second without asking the flag, so it may be called only where
// the feature is there. Buffers have to be deleted through GLState, because it remembers which one
// its pointers were set for.
#define VERTEX_BUFFER_FUNCTIONS(X)                                                                                     \
    X(PFNGLBINDBUFFERARBPROC, glBindBufferARB)                                                                         \
    X(PFNGLDELETEBUFFERSARBPROC, glDeleteBuffersARB)                                                                   \
    X(PFNGLGENBUFFERSARBPROC, glGenBuffersARB)                                                                         \
    X(PFNGLBUFFERDATAARBPROC, glBufferDataARB)                                                                         \
    X(PFNGLBUFFERSUBDATAARBPROC, glBufferSubDataARB)

// The last row serves drawing to several targets at once. It has no list of its own, so
// GLExtensions takes drawBuffers back when this list fails. The flag must still be asked before
// glDrawBuffers is called: finding the function doesn't mean that the driver names the extension.
#define FRAME_BUFFER_FUNCTIONS(X)                                                                                      \
    X(PFNGLBINDFRAMEBUFFEREXTPROC, glBindFramebufferEXT)                                                               \
    X(PFNGLDELETEFRAMEBUFFERSEXTPROC, glDeleteFramebuffersEXT)                                                         \
    X(PFNGLGENFRAMEBUFFERSEXTPROC, glGenFramebuffersEXT)                                                               \
    X(PFNGLCHECKFRAMEBUFFERSTATUSEXTPROC, glCheckFramebufferStatusEXT)                                                 \
    X(PFNGLFRAMEBUFFERTEXTURE2DEXTPROC, glFramebufferTexture2DEXT)                                                     \
    X(PFNGLDRAWBUFFERSPROC, glDrawBuffers)

// For render targets with several samples. These lie in renderbuffers, which a texture unit can't
// read, so the blit has to bring the picture into an ordinary frame buffer before it can serve as
// a texture. The list is loaded after the frame buffers, and only if those are on, because a
// renderbuffer is of no use without a frame buffer to attach it to.
#define MULTISAMPLE_FUNCTIONS(X)                                                                                       \
    X(PFNGLGENRENDERBUFFERSEXTPROC, glGenRenderbuffersEXT)                                                             \
    X(PFNGLDELETERENDERBUFFERSEXTPROC, glDeleteRenderbuffersEXT)                                                       \
    X(PFNGLBINDRENDERBUFFEREXTPROC, glBindRenderbufferEXT)                                                             \
    X(PFNGLFRAMEBUFFERRENDERBUFFEREXTPROC, glFramebufferRenderbufferEXT)                                               \
    X(PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC, glRenderbufferStorageMultisampleEXT)                                 \
    X(PFNGLBLITFRAMEBUFFEREXTPROC, glBlitFramebufferEXT)

// A query counts the samples that pass the depth test between begin and end. glGetQueryivARB asks
// about the counter in general, glGetQueryObjectuivARB about a single query. Asking the latter for
// the result waits until the card has drawn so far, unless it was first asked whether the result
// is there.
#define OCCLUSION_QUERY_FUNCTIONS(X)                                                                                   \
    X(PFNGLGENQUERIESARBPROC, glGenQueriesARB)                                                                         \
    X(PFNGLDELETEQUERIESARBPROC, glDeleteQueriesARB)                                                                   \
    X(PFNGLBEGINQUERYARBPROC, glBeginQueryARB)                                                                         \
    X(PFNGLENDQUERYARBPROC, glEndQueryARB)                                                                             \
    X(PFNGLGETQUERYIVARBPROC, glGetQueryivARB)                                                                         \
    X(PFNGLGETQUERYOBJECTUIVARBPROC, glGetQueryObjectuivARB)

// Shaders came twice: with OpenGL 2.0 and, on older drivers, by an extension whose functions bear other names but do
// the same. Here they go by the names of 2.0. The third column is the extension's name.
#define SHADER_FUNCTIONS(X)                                                                                            \
    X(PFNGLCREATEPROGRAMPROC, glCreateProgram, "glCreateProgramObjectARB")                                             \
    X(PFNGLDELETEPROGRAMPROC, glDeleteProgram, "glDeleteObjectARB")                                                    \
    X(PFNGLCREATESHADERPROC, glCreateShader, "glCreateShaderObjectARB")                                                \
    X(PFNGLDELETESHADERPROC, glDeleteShader, "glDeleteObjectARB")                                                      \
    X(PFNGLSHADERSOURCEPROC, glShaderSource, "glShaderSourceARB")                                                      \
    X(PFNGLCOMPILESHADERPROC, glCompileShader, "glCompileShaderARB")                                                   \
    X(PFNGLGETSHADERIVPROC, glGetShaderiv, "glGetObjectParameterivARB")                                                \
    X(PFNGLGETSHADERINFOLOGPROC, glGetShaderInfoLog, "glGetInfoLogARB")                                                \
    X(PFNGLATTACHSHADERPROC, glAttachShader, "glAttachObjectARB")                                                      \
    X(PFNGLLINKPROGRAMPROC, glLinkProgram, "glLinkProgramARB")                                                         \
    X(PFNGLGETPROGRAMIVPROC, glGetProgramiv, "glGetObjectParameterivARB")                                              \
    X(PFNGLGETPROGRAMINFOLOGPROC, glGetProgramInfoLog, "glGetInfoLogARB")                                              \
    X(PFNGLUSEPROGRAMPROC, glUseProgram, "glUseProgramObjectARB")                                                      \
    X(PFNGLGETUNIFORMLOCATIONPROC, glGetUniformLocation, "glGetUniformLocationARB")                                    \
    X(PFNGLUNIFORM1FVPROC, glUniform1fv, "glUniform1fvARB")                                                            \
    X(PFNGLUNIFORM2FVPROC, glUniform2fv, "glUniform2fvARB")                                                            \
    X(PFNGLUNIFORM3FVPROC, glUniform3fv, "glUniform3fvARB")                                                            \
    X(PFNGLUNIFORM4FVPROC, glUniform4fv, "glUniform4fvARB")                                                            \
    X(PFNGLUNIFORM1IVPROC, glUniform1iv, "glUniform1ivARB")                                                            \
    X(PFNGLUNIFORM2IVPROC, glUniform2iv, "glUniform2ivARB")                                                            \
    X(PFNGLUNIFORM3IVPROC, glUniform3iv, "glUniform3ivARB")                                                            \
    X(PFNGLUNIFORM4IVPROC, glUniform4iv, "glUniform4ivARB")                                                            \
    X(PFNGLUNIFORMMATRIX4FVPROC, glUniformMatrix4fv, "glUniformMatrix4fvARB")

// Attributes without an array, which only OpenGL 2.0 has under these names.
#define SHADER_ATTRIBUTE_FUNCTIONS(X)                                                                                  \
    X(PFNGLGETATTRIBLOCATIONPROC, glGetAttribLocation)                                                                 \
    X(PFNGLVERTEXATTRIB1FVPROC, glVertexAttrib1fv)                                                                     \
    X(PFNGLVERTEXATTRIB2FVPROC, glVertexAttrib2fv)                                                                     \
    X(PFNGLVERTEXATTRIB3FVPROC, glVertexAttrib3fv)                                                                     \
    X(PFNGLVERTEXATTRIB4FVPROC, glVertexAttrib4fv)

namespace PLOQ {
// They stand in the namespace, so code in PLOQ finds these pointers before a global function of
// the same name that a header may declare.
#define DECLARE_GL_FUNCTION(type, name, ...) extern type name;
// A new list has to be added in three places: here, among the definitions in GLExtensions.cpp and
// among its loads. Without the definition a use doesn't link; without the load the pointer stays
// null.
MULTITEXTURE_FUNCTIONS(DECLARE_GL_FUNCTION)
TEXTURE_3D_FUNCTIONS(DECLARE_GL_FUNCTION)
SEPARATE_BLENDING_FUNCTIONS(DECLARE_GL_FUNCTION)
VERTEX_BUFFER_FUNCTIONS(DECLARE_GL_FUNCTION)
FRAME_BUFFER_FUNCTIONS(DECLARE_GL_FUNCTION)
MULTISAMPLE_FUNCTIONS(DECLARE_GL_FUNCTION)
OCCLUSION_QUERY_FUNCTIONS(DECLARE_GL_FUNCTION)
SHADER_FUNCTIONS(DECLARE_GL_FUNCTION)
SHADER_ATTRIBUTE_FUNCTIONS(DECLARE_GL_FUNCTION)
#undef DECLARE_GL_FUNCTION
}
