/*
 * Maps dotted names to a place in an image file, and loads the texture when a name is first asked
 * for. LoadDescriptions fills the map through AddImages, which walks the tree and hands file and
 * rectangle down to the children. LoadTexture can load nothing until SetRender has been given a
 * renderer.
 */
#include "Render/ImageLoader.h"
#include "Foundation/FourCharacterCode.h"
#include "Foundation/ObjectRegistry.h"
#include "Platform/Platform.h"
#include "Render/Render.h"
#include "Settings/XMLDOM.h"

namespace PLOQ {
ImageLoader::ImageLoader() = default;
ImageLoader::~ImageLoader() = default;

RefPointer<ImageLoader> ImageLoader::GetInstance() {
    return GetRegistered<ImageLoader>(FourCharacterCode("IMLO"));
}

void ImageLoader::SetRender(Render* renderer) {
    render = renderer;
}

bool ImageLoader::LoadDescriptions(const Path& path) {
    const RefPointer<XMLDOM> document(new XMLDOM);
    if (!document->Load(path))
        return false;
    AddImages(*document, {}, String());
    return true;
}

static bool ReadNumbers(const XMLDOMNode& element, const char* attribute, Rect& numbers) {
    String text;
    unsigned pos = 0;
    return element.GetAttribute(attribute, text) &&
           text.ParseFloats(pos, {&numbers.x0, &numbers.y0, &numbers.x1, &numbers.y1});
}

static Rect ReadRect(const XMLDOMNode& element, const Rect& around) {
    Rect rect, placed;
    // The last two numbers of subPosSize are a width and a height, so "4,4,16,16" ends at (20,
    // 20).
    if (!ReadNumbers(element, "subRect", rect))
        rect = ReadNumbers(element, "subPosSize", placed) ? Rect(placed.Position(), placed.x1, placed.y1) : Rect();
    rect.MoveTo(rect.Position() + around.Position());
    return rect.HasArea() ? rect : Rect(rect.Position(), around.Size());
}

void ImageLoader::AddImages(const XMLDOMNode& parent, const Image& around, const String& prefix) {
    for (const auto& element : parent.children) {
        Image image;
        if (!element->GetAttribute("file", image.file))
            image.file = around.file;
        image.rect = ReadRect(*element, around.rect);
        const String name = prefix + element->name;
        // An element that gives no usable image still passes its name and file on to its children.
        // A name that comes again replaces the earlier entry, along with its loaded texture.
        if (!image.file.IsEmpty() && image.rect.HasArea())
            images[name] = image;
        AddImages(*element, image, name + ".");
    }
}

RefPointer<Texture> ImageLoader::LoadFile(const String& file) const {
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    if (!assets || !render)
        return nullptr;
    Texture::LoadArgs2D args{Path(*assets)};
    return args.path.Append(file) ? render->CreateTexture(args) : nullptr;
}

RefPointer<Texture> ImageLoader::LoadTexture(const String& name, Rect& rect) {
    const auto found = images.find(name);
    if (found == images.end())
        return nullptr;
    Image& image = found->second;
    rect = image.rect;
    // A failed load leaves this null, so the next request tries the file again.
    if (!image.texture)
        image.texture = LoadFile(image.file);
    return image.texture;
}
}
