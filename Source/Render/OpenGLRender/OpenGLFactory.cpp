/*
 * Guards Make with the check for a current context, and turns whatever is thrown there into a
 * trace line and null.
 */
#include "Render/OpenGLRender/OpenGLFactory.h"
#include "Foundation/TraceHook.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
Object* OpenGLFactory::Create(ObjectFactoryArgs& args) {
    if (!render.MakeCurrent())
        return nullptr;
    try {
        return Make(args);
    } catch (...) {
        TraceLine(String("Could not make an object on the graphics card of ") + typeid(args).name());
        return nullptr;
    }
}
}
