#pragma once
#include "Foundation/Color.h"
#include "Foundation/ObjectFactory.h"

namespace PLOQ {
// A typeface of one size and colour for TextLayout, made by the renderer's object factory:
//
//     Font::SystemTypeFontArgs arguments(Font::SystemType::TitleBar);
//     RefPointer<Font> font = render.CreateObject<Font>(arguments);
class Font : public virtual Object {
public:
    // The fonts of the user interface, by their use.
    enum class SystemType {
        BoldSystem,
        ControlContent,
        Label,
        Menu,
        MenuBar,
        Message,
        Palette,
        System,
        TitleBar,
        ToolTips
    };
    struct SystemFontArgs;
    struct SystemTypeFontArgs;

    virtual const Color& GetColor() const = 0;
};

struct Font::SystemFontArgs : ObjectFactoryArgs {
    // Faces that are not installed are replaced by one like them; so is an empty name.
    String face;
    // Height of the letters' square in pixels; 0 leaves it to the system.
    int size = 0;
    Color color;
    bool bold = false, italic = false;
};

struct Font::SystemTypeFontArgs : ObjectFactoryArgs {
    SystemTypeFontArgs() = default;
    explicit SystemTypeFontArgs(SystemType use) : type(use) {}

    SystemType type = SystemType::System;
    // 0 is the usual size of the type.
    int size = 0;
    Color color;
};
}
