#pragma once
#include "Render/GraphicsCardInfo.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
// What the driver says of itself and of its card.
class OpenGLGraphicsCardInfo : public GraphicsCardInfo {
public:
    explicit OpenGLGraphicsCardInfo(OpenGLRender& render);

    String GetReport() const override;

private:
    const Version openGLVersion, glslVersion;
};
}
