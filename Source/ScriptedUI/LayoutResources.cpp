/*
 * Turns the attributes of layout elements into textures, fonts, selection masks and texts. The
 * readers of fonts, masks and images answer with optionals: an empty one means that the attribute
 * is absent and the caller keeps what it has, while a null pointer inside means that the attribute
 * is there but gives no object. Textures and fonts go through a LayoutCache attached to the
 * control manager, so that later requests share the first object; masks do not use it. A name that
 * leads nowhere is reported through the element that carries it, except for an empty name, which
 * is a way to ask for none.
 */
#include "ScriptedUI/LayoutResources.h"
#include "Render/Font.h"
#include "Render/Render.h"
#include "Scripting/LayoutStore.h"
#include "Settings/LocalizedString.h"
#include "Settings/TextLocale.h"
#include "Storage/StandardDirectories.h"
#include "UI/BitmapSelectionMask.h"
#include "UI/ControlManager.h"
#include "UI/ControlManagerAugmentation.h"

namespace PLOQ {
namespace {
// Hangs on the control manager as an augmentation, so its textures and fonts belong to the manager
// whose renderer made them.
struct LayoutCache : ControlManagerAugmentation {
    using ControlManagerAugmentation::ControlManagerAugmentation;

    // Finds the cache by its name, or makes and attaches it at the first request. The cast relies
    // on no other augmentation using the name "layoutResources".
    static RefPointer<LayoutCache> Of(ControlManager& manager) {
        static const String name = "layoutResources";
        RefPointer<LayoutCache> cache = static_cast<LayoutCache*>(manager.GetAugmentation(name));
        if (!cache) {
            cache = new LayoutCache(name);
            cache->Attach(manager);
        }
        return cache;
    }

    BasicMap<String, RefPointer<Texture>> textures; // by language and name
    // The key is the describing element itself, not its name, and the map keeps that element
    // alive.
    BasicMap<RefPointer<LayoutElement>, RefPointer<Font>> fonts;
};
}

// The conditions must stay in this order: Append completes the path that FileExists then tests and
// that is returned. Without an assets directory the answer is empty too.
static std::optional<Path> FindAsset(const String& name) {
    Path path({}, GetStandardDirectory(StandardDirectoryKind::Assets));
    return path.GetDirectory() && path.Append(name) && path.FileExists() ? std::optional(path) : std::nullopt;
}

RefPointer<Texture> LoadLayoutTexture(const String& name, ControlManager& manager) {
    if (name.IsEmpty())
        return nullptr;
    // With the language "de" and the name "a.png" this is "de/a.png". The language is part of the
    // key, so a change of language doesn't bring back a picture made for the former one.
    const String localName = TextLocale::Instance()->GetLanguage() + "/" + name;
    const RefPointer<LayoutCache> cache = LayoutCache::Of(manager);
    // A reference into the map, so the assignment in the loop fills the cache. A failed load
    // leaves a null entry, and the next call looks for the files again.
    RefPointer<Texture>& texture = cache->textures[localName];
    // The copy of the language comes first, then the common file. Once there is a texture, whether
    // from the cache or from the first round, no further file is looked up; if the first file
    // exists but gives no texture, the second still gets its turn.
    for (const String& candidate : {localName, name})
        if (const std::optional<Path> path = texture ? std::nullopt : FindAsset(candidate)) {
            Texture::LoadArgs2D arguments(*path);
            texture = manager.GetRender().CreateTexture(arguments);
        }
    return texture;
}

// One attribute gives two corners, the other a corner and a size.
static std::optional<Rect> ReadArea(const LayoutElement& element, const char* byCorners, const char* bySize) {
    // The corners win when both attributes are there. The pointer chosen here is compared again at
    // the end to tell how the four numbers are meant.
    const char* attribute = element.HasAttribute(byCorners) ? byCorners : bySize;
    std::optional<AttributeReader> reader = element.GetReader(attribute);
    if (!reader)
        return std::nullopt;
    Rect rect;
    // Unreadable numbers lead to a warning, but the caller still gets a rectangle with what has
    // been read up to then.
    if (!reader->ReadEach({&rect.x0, &rect.y0, &rect.x1, &rect.y1}))
        element.WarnOfValue(attribute);
    // For the size form, x1 and y1 hold width and height until here: 10, 20, 30, 40 means a corner
    // at 10, 20 and a size of 30 by 40, where the corner form would end at 30, 40.
    return attribute == byCorners ? rect : Rect(rect.Position(), rect.x1, rect.y1);
}

// A rectangle may come without a texture, which lets a layout move to another part of the present
// image. An empty "image" gives a texture that is set but null, which takes the image away.
LayoutImage ReadImageAttributes(const LayoutElement& element, ControlManager& manager) {
    LayoutImage image{.texture = {}, .rect = ReadArea(element, "subRect", "subPosSize")};
    const std::optional<String> name = element.ReadText("image");
    if (!name)
        return image;
    const RefPointer<Texture> texture = LoadLayoutTexture(*name, manager);
    if (!texture && !name->IsEmpty())
        element.Warn("can't load the image \"" + *name + "\"");
    image.texture = texture;
    // Only fills the gap: a rectangle from "subRect" or "subPosSize" stays as it is.
    if (texture && !image.rect)
        image.rect = Rect(texture->GetSize());
    return image;
}

// "color" holds four numbers that are taken as they are, and wins over "rgb", which holds bytes:
// 255, 51, 0 become 1, 0.2 and 0. Alpha is not read from "rgb" and keeps the value that Color
// starts with.
static Color ReadFontColor(const LayoutElement& description) {
    Color color;
    if (std::optional<AttributeReader> reader = description.GetReader("color"))
        reader->ReadEach({&color.r, &color.g, &color.b, &color.a});
    else if ((reader = description.GetReader("rgb")))
        for (float* channel : {&color.r, &color.g, &color.b}) {
            // Channels missing at the end keep their starting value, unlike unreadable ones, which
            // become 0.
            if (reader->IsAtEnd())
                break;
            const std::optional<int> byte = reader->ReadInteger();
            *channel = static_cast<float>(std::min(static_cast<unsigned>(byte.value_or(0)), 255u)) / 255;
            // Past the one character that is no number, and the separator behind it.
            for (int skipped = 0; !byte && skipped < 2; ++skipped)
                reader->SkipSeparator();
        }
    return color;
}

// A typeface named by "fontName" comes before a system type named by "typeFontName"; bold and
// italic are read for the former only.
static RefPointer<Font> MakeFont(const LayoutElement& description, Render& render) {
    constexpr int usualHeight = 18;
    // An absent or empty height means 18. One that has text but no readable number becomes 0
    // instead.
    const bool hasHeight = !description.ReadText("height").value_or("").IsEmpty();
    const int height = hasHeight ? description.ReadInteger("height").value_or(0) : usualHeight;
    if (const std::optional<String> face = description.ReadText("fontName")) {
        Font::SystemFontArgs arguments;
        arguments.face = *face;
        arguments.size = height;
        arguments.color = ReadFontColor(description);
        arguments.bold = description.ReadBool("bold").value_or(false);
        arguments.italic = description.ReadBool("italic").value_or(false);
        return render.CreateObject<Font>(arguments);
    }
    // In the order of Font::SystemType.
    static constexpr const char* types[] = {"boldSystemFont", "controlContentFont", "labelFont",   "menuFont",
                                            "menuBarFont",    "messageFont",        "paletteFont", "systemFont",
                                            "titleBarFont",   "toolTipsFont"};
    const String typeName = description.ReadText("typeFontName").value_or("");
    const auto type = std::ranges::find_if(types, [&](const char* name) { return typeName == name; });
    if (type == std::end(types)) {
        description.WarnOfValue("typeFontName");
        return nullptr;
    }
    // The position in the table is the enumerator: "labelFont" stands at 2 and gives the
    // SystemType of value 2. Reordering either list without the other would pick wrong fonts
    // silently.
    Font::SystemTypeFontArgs arguments(static_cast<Font::SystemType>(type - types));
    arguments.size = height;
    arguments.color = ReadFontColor(description);
    return render.CreateObject<Font>(arguments);
}

// Three answers: a null font when the store has no such layout or the font can't be made, an empty
// optional when the layout names no typeface, and else the font.
std::optional<RefPointer<Font>> ReadFontDescription(const String& name, const LayoutStore& store,
                                                    ControlManager& manager) {
    const RefPointer<LayoutElement> description = store.Find(name);
    if (!description)
        return RefPointer<Font>();
    if (!description->HasAttribute("fontName") && !description->HasAttribute("typeFontName"))
        return std::nullopt;
    const RefPointer<LayoutCache> cache = LayoutCache::Of(manager);
    // A reference again, so a font made below is stored at once. After a failure the entry stays
    // null, and the next request tries anew and warns again.
    RefPointer<Font>& font = cache->fonts[description];
    if (!font) {
        font = MakeFont(*description, manager.GetRender());
        // Done after MakeFont has read its attributes, and just once for a font, since later
        // requests find it in the cache.
        if (font)
            description->WarnOfUnread();
    }
    return font;
}

std::optional<RefPointer<Font>> ReadFontAttribute(const LayoutElement& element, const LayoutStore& store,
                                                  ControlManager& manager) {
    const std::optional<String> name = element.ReadText("font");
    if (!name)
        return std::nullopt;
    const std::optional<RefPointer<Font>> font = ReadFontDescription(*name, store, manager);
    // An empty optional counts as null here, so a layout without a typeface gets the warning as
    // well, though the caller can still tell the two apart by the answer.
    if (!name->IsEmpty() && !font.value_or(nullptr))
        element.Warn("there is no font \"" + *name + "\"");
    return font;
}

std::optional<RefPointer<SelectionMask>> ReadSelectionMask(const LayoutElement& element) {
    const std::optional<String> name = element.ReadText("selectionMask");
    if (!name)
        return std::nullopt;
    // An empty name skips the search and ends in a null mask without a warning, which lets a
    // layout remove a mask.
    const std::optional<Path> path = name->IsEmpty() ? std::nullopt : FindAsset(*name);
    const RefPointer<BitmapMask> bitmap = path ? BitmapMaskFactory::Instance()->Get(*path) : nullptr;
    if (!bitmap) {
        if (!name->IsEmpty())
            element.Warn("can't load the mask \"" + *name + "\"");
        return RefPointer<SelectionMask>();
    }
    const RefPointer<BitmapSelectionMask> mask(new BitmapSelectionMask);
    // A failure here is reported, yet the mask is still set up further and returned.
    if (!mask->SetMask(*bitmap, ReadArea(element, "maskRect", "maskPosSize")))
        element.Warn("the rectangle reaches outside the mask");

    Vector2 sample;
    bool hitsAlike = true;
    // Two coordinates and an optional flag. The flag is read only after both coordinates were
    // readable; without it, points that equal the sample count as hits.
    if (std::optional<AttributeReader> reader = element.GetReader("maskSample"))
        if (reader->ReadEach({&sample.x, &sample.y}))
            hitsAlike = reader->ReadBool().value_or(true);
    using Hit = BitmapSelectionMask::Hit;
    // Runs without "maskSample" too, and then takes the sample at the default point.
    mask->SetSampleFromPoint(sample, hitsAlike ? Hit::WhereEqual : Hit::WhereDifferent);
    return mask;
}

// "locText" wins whenever it is present: a key that is not found leads to a warning, not back to
// "text".
std::optional<String> ReadShownText(const LayoutElement& element) {
    const std::optional<String> key = element.ReadText("locText");
    if (!key)
        return element.ReadText("text");
    LocalizedString text;
    if (!text.Lookup(*key))
        element.Warn("there is no text \"" + *key + "\"");
    return text;
}
}
