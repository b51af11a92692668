/*
 * Keeps two copies of OpenGL's state, the wanted and the applied one, and sends only the
 * differences. Setters change the wanted side, and Apply brings OpenGL up to it: first the
 * settings, then the texture units marked in changedUnits, then the vertex arrays. UseProgram,
 * binding for a change and deleting act at once and correct the applied side themselves. All of it
 * holds only as long as the applied side is true, so a call to OpenGL that changes this state
 * elsewhere would make later differences go unnoticed.
 */
#include "Render/OpenGLRender/GLState.h"
#include <algorithm>
#include <bit>

namespace PLOQ {
static GLint ReadLimit(GLenum name) {
    // An unknown name leaves the 0 standing, which the callers raise with max.
    GLint limit = 0;
    glGetIntegerv(name, &limit);
    return limit;
}

GLState::GLState(const GLExtensions& glExtensions) : extensions(glExtensions) {
    if (extensions.multitexture) {
        fixedUnitCount = static_cast<unsigned>(std::max(ReadLimit(GL_MAX_TEXTURE_UNITS), 1));
        unitCount = fixedUnitCount;
        if (extensions.HasShaders())
            unitCount = std::max(unitCount, static_cast<unsigned>(ReadLimit(GL_MAX_COMBINED_TEXTURE_IMAGE_UNITS)));
        // The array of units has no more room. With 4 fixed units, 32 for shaders and room for 16,
        // unitCount becomes 16 and fixedUnitCount stays 4.
        unitCount = std::min(unitCount, Render::TextureUnitCount);
        fixedUnitCount = std::min(fixedUnitCount, unitCount);
        glActiveTextureARB(GL_TEXTURE0_ARB);
    }
    // Rows of images lie without gaps, also those of an odd number of bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // While GL_COLOR_MATERIAL is on, vertex colours replace these two parts of the material.
    // ApplyArrays switches it together with the colour array.
    glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
    glMatrixMode(GL_MODELVIEW);
    // Somebody else may have drawn in this context.
    ApplySettings(true);
}

static void Switch(GLenum feature, bool on) {
    if (on)
        glEnable(feature);
    else
        glDisable(feature);
}

static GLenum ToGL(CompareFunc function) {
    // CompareFunc must keep OpenGL's order: GL_NEVER + 1 is GL_LESS, so Less has to be 1.
    return GL_NEVER + static_cast<GLenum>(function);
}

static GLenum ToGL(BlendFactor factor) {
    // Indexed by the value of BlendFactor, so the order must match, and a new factor needs its
    // entry here.
    static constexpr GLenum factors[] = {GL_ZERO,           GL_ONE,
                                         GL_SRC_ALPHA,      GL_ONE_MINUS_SRC_ALPHA,
                                         GL_DST_ALPHA,      GL_ONE_MINUS_DST_ALPHA,
                                         GL_DST_COLOR,      GL_ONE_MINUS_DST_COLOR,
                                         GL_SRC_COLOR,      GL_ONE_MINUS_SRC_COLOR,
                                         GL_CONSTANT_COLOR, GL_ONE_MINUS_CONSTANT_COLOR,
                                         GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA};
    return factors[static_cast<int>(factor)];
}

// Drawing alpha 0.5 onto an empty target with glBlendFunc leaves 0.5 * 0.5 = 0.25; with the factor
// GL_ONE for alpha it leaves 0.5.
void GLState::ApplyBlendFunc() {
    const GLenum source = ToGL(settings.blendSource), destination = ToGL(settings.blendDestination);
    // Alpha tells how much is covered, and must not be multiplied with itself.
    if (extensions.separateBlending && source == GL_SRC_ALPHA && destination == GL_ONE_MINUS_SRC_ALPHA)
        glBlendFuncSeparate(source, destination, GL_ONE, destination);
    else
        glBlendFunc(source, destination);
}

void GLState::ApplySettings(bool all) {
    // Takes several members where one OpenGL call sets them together, so that a change of either
    // sends both.
    const auto differs = [&](auto... members) { return all || ((settings.*members != applied.*members) || ...); };
    const auto apply = [&](GLenum feature, bool DrawSettings::* member) {
        if (differs(member))
            Switch(feature, settings.*member);
    };
    using S = DrawSettings;

    if (differs(&S::cullMode)) {
        Switch(GL_CULL_FACE, settings.cullMode != CullMode::None);
        glCullFace(settings.cullMode == CullMode::Front ? GL_FRONT : GL_BACK);
    }
    // PolygonMode must count point, line, fill from 0, as OpenGL's constants do.
    if (differs(&S::polygonMode))
        glPolygonMode(GL_FRONT_AND_BACK, GL_POINT + static_cast<GLenum>(settings.polygonMode));
    if (differs(&S::frontFace))
        glFrontFace(settings.frontFace == FrontFace::Clockwise ? GL_CW : GL_CCW);
    if (differs(&S::lineWidth))
        glLineWidth(static_cast<GLfloat>(settings.lineWidth));
    if (differs(&S::depthFunc))
        glDepthFunc(ToGL(settings.depthFunc));
    if (differs(&S::offsetFactor, &S::offsetUnits))
        glPolygonOffset(settings.offsetFactor, settings.offsetUnits);
    if (differs(&S::alphaFunc, &S::alphaReference))
        glAlphaFunc(ToGL(settings.alphaFunc), settings.alphaReference);
    if (differs(&S::blendSource, &S::blendDestination))
        ApplyBlendFunc();
    if (differs(&S::colorWrite, &S::alphaWrite))
        glColorMask(settings.colorWrite, settings.colorWrite, settings.colorWrite, settings.alphaWrite);
    if (differs(&S::depthWrite))
        glDepthMask(settings.depthWrite);
    if (differs(&S::localViewer))
        glLightModeli(GL_LIGHT_MODEL_LOCAL_VIEWER, settings.localViewer);
    apply(GL_BLEND, &S::blending);
    apply(GL_LIGHTING, &S::lighting);
    apply(GL_ALPHA_TEST, &S::alphaTest);
    apply(GL_DEPTH_TEST, &S::depthTest);
    apply(GL_POLYGON_OFFSET_FILL, &S::polygonOffset);
    apply(GL_FOG, &S::fog);
    // Not forced by `all`, because glUseProgram is null without shaders; the program must then
    // stay 0.
    if (settings.program != applied.program)
        glUseProgram(settings.program);
    applied = settings;
}

void GLState::UseProgram(GLuint program) {
    // Stands before the return, because another program may be noted but not yet applied: with 3
    // applied and 5 noted, asking for 3 must drop the 5.
    settings.program = program;
    if (program == applied.program)
        return;
    glUseProgram(program);
    applied.program = program;
}

void GLState::NoteChange(unsigned unit) {
    const unsigned bit = 1u << unit;
    // The bit also goes away again: a unit changed from A to B and back to A before a draw costs
    // no call.
    changedUnits = units[unit].IsApplied() ? changedUnits & ~bit : changedUnits | bit;
}

void GLState::SetTexture(unsigned unit, GLenum target, GLuint name) {
    if (unit >= unitCount)
        return;
    units[unit].wanted = {target, name};
    NoteChange(unit);
}

// Without multitexture there is only unit 0, selected from the start, so the null pointer below is
// never called.
void GLState::SelectUnit(unsigned unit) {
    if (unit == selectedUnit)
        return;
    selectedUnit = unit;
    glActiveTextureARB(GL_TEXTURE0_ARB + unit);
}

static void SwitchTarget(GLenum target, bool on) {
    Switch(target, on);
    if (target != GL_TEXTURE_CUBE_MAP)
        return;
    // A cube map mirrors the surroundings: its coordinates follow from the eye and the normal.
    for (GLenum i = 0; i < 3; ++i) {
        // Goes to the selected unit, so SelectUnit must come before.
        glTexGeni(GL_S + i, GL_TEXTURE_GEN_MODE, GL_REFLECTION_MAP);
        Switch(GL_TEXTURE_GEN_S + i, on);
    }
}

void GLState::EnableTarget(TextureUnit& unit, GLenum target) {
    if (target == unit.enabledTarget)
        return;
    // The old target goes off first, because a cube map left on would win over a 2D texture in the
    // same unit.
    if (unit.enabledTarget)
        SwitchTarget(unit.enabledTarget, false);
    if (target)
        SwitchTarget(target, true);
    unit.enabledTarget = target;
}

void GLState::ApplyTexture(unsigned number) {
    TextureUnit& unit = units[number];
    SelectUnit(number);
    const GLenum target = unit.wanted.name ? unit.wanted.target : 0;
    if (number < fixedUnitCount)
        EnableTarget(unit, target);
    else
        unit.enabledTarget = target; // shaders alone reach this unit, and it has no switches
    // An emptied unit keeps its old target, so that the name 0 is bound where the texture was.
    if (target)
        unit.bound.target = target;
    unit.bound.name = unit.wanted.name;
    glBindTexture(unit.bound.target, unit.bound.name);
}

void GLState::BindTextureForChange(GLenum target, GLuint name) {
    SelectUnit(0);
    glBindTexture(target, name);
    // If unit 0 wants texture 5 and 9 is bound here, its bit is set and the next Apply binds 5
    // again.
    units[0].bound = {target, name};
    NoteChange(0);
}

void GLState::DeleteTextures(unsigned count, const GLuint* names) {
    glDeleteTextures(static_cast<GLsizei>(count), names);
    // OpenGL has taken them off their units.
    for (unsigned unit = 0; unit < unitCount; ++unit)
        if (std::find(names, names + count, units[unit].bound.name) != names + count) {
            // Otherwise a new texture that gets the same name would pass for bound already.
            units[unit].bound.name = 0;
            NoteChange(unit);
        }
}

void GLState::DeleteBuffers(unsigned count, const GLuint* names) {
    glDeleteBuffersARB(static_cast<GLsizei>(count), names);
    // A new buffer may get the same name and would compare equal, though the pointers were set for
    // the deleted one.
    areArraysValid = false;
}

void GLState::ApplyArrays() {
    if (areArraysValid && arrays == appliedArrays)
        return;
    if (extensions.vertexBufferObjects) {
        glBindBufferARB(GL_ARRAY_BUFFER_ARB, arrays.buffer);
        glBindBufferARB(GL_ELEMENT_ARRAY_BUFFER_ARB, arrays.indexBuffer);
    }
    // Addresses count from the buffer that is bound while they are set.
    const bool hasMoved = !areArraysValid || arrays.buffer != appliedArrays.buffer;
    const auto apply = [&](GLenum array, const VertexStream& wanted, const VertexStream& present, auto setPointer) {
        const bool isOn = wanted.components != 0;
        if (!areArraysValid || isOn != (present.components != 0)) {
            if (isOn)
                glEnableClientState(array);
            else
                glDisableClientState(array);
        }
        // A stream that was off differs in its components, so it gets its pointer as soon as it
        // comes back.
        if (isOn && (hasMoved || wanted != present))
            setPointer(wanted);
    };
    apply(GL_VERTEX_ARRAY, arrays.positions, appliedArrays.positions,
          [](const VertexStream& s) { glVertexPointer(s.components, s.type, 0, s.data); });
    apply(GL_NORMAL_ARRAY, arrays.normals, appliedArrays.normals,
          [](const VertexStream& s) { glNormalPointer(s.type, 0, s.data); });
    apply(GL_COLOR_ARRAY, arrays.colors, appliedArrays.colors,
          [](const VertexStream& s) { glColorPointer(s.components, s.type, 0, s.data); });
    if (!areArraysValid || (arrays.colors.components != 0) != (appliedArrays.colors.components != 0))
        Switch(GL_COLOR_MATERIAL, arrays.colors.components != 0);
    for (unsigned set = 0; set < std::min(fixedUnitCount, VertexArrays::TexCoordSetCount); ++set) {
        const VertexStream &wanted = arrays.texCoords[set], &present = appliedArrays.texCoords[set];
        // After a change of buffer a set in use needs its pointer again even if its fields are
        // equal; an unused one doesn't.
        if (areArraysValid && wanted == present && (!hasMoved || wanted.components == 0))
            continue;
        // Arrays have a selected unit of their own, apart from that of SelectUnit.
        if (fixedUnitCount > 1)
            glClientActiveTextureARB(GL_TEXTURE0_ARB + set);
        apply(GL_TEXTURE_COORD_ARRAY, wanted, present,
              [](const VertexStream& s) { glTexCoordPointer(s.components, s.type, 0, s.data); });
    }
    appliedArrays = arrays;
    areArraysValid = true;
}

void GLState::Apply() {
    if (settings != applied)
        ApplySettings(false);
    // Takes the lowest bit each time: of 1010 in binary, unit 1 and then 3. ApplyTexture leaves
    // the unit as wanted, so NoteChange clears its bit and the loop ends.
    while (changedUnits) {
        const unsigned unit = static_cast<unsigned>(std::countr_zero(changedUnits));
        ApplyTexture(unit);
        NoteChange(unit);
    }
    ApplyArrays();
}
}
