#include "Render/FontPlatform.h"
#include <algorithm>

namespace PLOQ {
// Layouts are measured for faces that this system doesn't have. What takes their place is about as wide, so that texts
// still fit their controls, and comes with a package that the program depends on, so that they measure the same
// everywhere.
static String InstalledFamily(const String& face) {
    static constexpr struct {
        const char *face, *family;
    } substitutes[] = {
        {"", "DejaVu Sans Condensed"}, {"Tahoma", "DejaVu Sans Condensed"}, {"Trebuchet MS", "DejaVu Sans Condensed"},
        {"Verdana", "DejaVu Sans"},    {"Courier New", "DejaVu Sans Mono"},
    };
    for (const auto& substitute : substitutes)
        if (face.EqualsNoCase(substitute.face))
            return substitute.family;
    return face;
}

FontPlatform::FontPlatform(const Face& installedFace, const Color& textColor) : face(installedFace), color(textColor) {
    color.Clamp();
}

static Object* CreateNamed(const Font::SystemFontArgs& args) {
    constexpr int usualSize = 16, largestSize = 1024;
    if (args.size < 0 || args.size > largestSize)
        return nullptr;
    return new FontPlatform({InstalledFamily(args.face), args.size ? args.size : usualSize, args.bold, args.italic},
                            args.color);
}

Object* FontPlatformFactory::Create(ObjectFactoryArgs& args) {
    if (const auto* named = dynamic_cast<Font::SystemFontArgs*>(&args))
        return CreateNamed(*named);
    const auto* typed = dynamic_cast<Font::SystemTypeFontArgs*>(&args);
    if (!typed)
        return nullptr;
    const bool isTitle = typed->type == Font::SystemType::TitleBar;
    Font::SystemFontArgs named;
    named.face = isTitle ? "Trebuchet MS" : "Tahoma";
    named.size = typed->size ? typed->size : isTitle ? 13 : 10;
    named.color = typed->color;
    named.bold = isTitle || typed->type == Font::SystemType::BoldSystem;
    return CreateNamed(named);
}
}
