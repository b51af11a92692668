#pragma once
#include "Foundation/ObjectFactory.h"

namespace PLOQ {
class OpenGLRender;

// The base of the factories for what lives on the graphics card. They work only while there is OpenGL, and whatever
// goes wrong inside them means no more than that there is no new object.
class OpenGLFactory : public SpecificObjectFactory {
public:
    // The renderer keeps its factories, and not the other way round.
    explicit OpenGLFactory(OpenGLRender& renderer) : render(renderer) {}
    Object* Create(ObjectFactoryArgs& args) final;

protected:
    // Null when the arguments are not for this factory, or when the card refuses.
    virtual Object* Make(ObjectFactoryArgs& args) = 0;

    OpenGLRender& render;
};
}
