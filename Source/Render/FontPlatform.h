#pragma once
#include "Render/Font.h"

namespace PLOQ {
// A font of this system.
class FontPlatform : public Font {
public:
    // What the rasteriser needs to find the font: an installed family and a height in pixels.
    struct Face {
        String family;
        int size = 0;
        bool bold = false, italic = false;
    };

    FontPlatform(const Face& installedFace, const Color& textColor);

    const Color& GetColor() const override { return color; }
    const Face& GetFace() const { return face; }

private:
    const Face face;
    Color color;
};

class FontPlatformFactory : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs& args) override;
};
}
