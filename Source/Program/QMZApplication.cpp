/*
 * Keeps the state that the whole program shares: brand and palette, fonts, effects, click sound,
 * tooltips and recent models. The constructor reads brand and tooltips from the preferences.
 * BeginDrawing then settles with the renderer which shaders can be used and makes fonts and
 * effects, and EndDrawing drops these again. Setters store a change in the preferences before they
 * notify observers.
 */
#include "Program/QMZApplication.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/BrickPalette.h"
#include "Foundation/TraceHook.h"
#include "Platform/SimpleSound.h"
#include "Program/RecentModelList.h"
#include "Render/BrickMaterials.h"
#include "Render/Font.h"
#include "Render/PostProcessor.h"
#include "Render/Render.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
// The cast is to a reference, so an Application of another class throws std::bad_cast instead of
// giving null.
QMZApplication& QMZApplication::Get() {
    return dynamic_cast<QMZApplication&>(*Application::Get());
}

// Static, because the constructor passes the table to its base class before this object's own part
// exists. The table is made at the first call and stays.
const Application::PreferenceDefaults& QMZApplication::GetPreferenceDefaults() {
    static const PreferenceDefaults defaults = {
        {"language", "en"},
        {"Brand", "Crafton"},
        {"userBrickDBDirName", "db"},
        {"LoadAssemblies", "yes"},
        {"SORTBYIDONLY", "no"},
        {"userPalettesDirName", "Palettes"},
        {"LDrawMapFile", "ldraw.xml"},
        {"RecentModels", "none"},
        {"UseRoundEdges", "yes"},
        {"UseShadersInScene", "yes"},
        {"UseShadersInPalette", "yes"},
        {"SelectedPostProcessingEffect", "0"},
        {"CompatibilityModeLevel", "0"},
        {"PlaySound", "yes"},
        {"SHOWTOOLTIPS", "yes"},
        {"ShowLongTips", "yes"},
        {"SHOWINFOFIELD", "yes"},
        {"SHOWBRICKREORIENTATION", "yes"},
        {"SHOWBRICKCOUNTS", "no"},
        {"ShowHideSlideDuration", "500"},
        {"REPEATPASTE", "no"},
        {"NOTIFYABOUTBUYABILITY", "no"},
        {"SubstitutionTransparency", "0.5"},
        {"INVERTEDCAMERAX", "no"},
        {"INVERTEDCAMERAY", "no"},
        {"ZOOMTOSELECTION", "no"},
        {"BRICKTOOLTIP", "no"},
        {"ShowExtendedBrickToolTip", "no"},
        {"DeveloperMode", "no"},
        {"qaMode", "no"},
        {"DoStartupChecks", "no"},
        {"verbose", "no"},
    };
    return defaults;
}

QMZApplication::QMZApplication(const String& name, BasicArray<String>& arguments)
    : Application(name, arguments, GetPreferenceDefaults()) {
    // Without a stored brand the member keeps its initial Crafton. The palette is made from the
    // result, so this comes first.
    if (String text; Preferences::Instance()->GetString("Brand", text))
        BrandFromName(brand, text);
    palette = new BrickPalette(brand);
    areTooltipsExtended = Preferences::Instance()->GetBoolOr("ShowLongTips", true);
}

// Defined here because the header only declares the classes that the members point to.
QMZApplication::~QMZApplication() = default;

// A trial: makes the brick materials for one setting, asks whether their shaders work, and throws
// them away. The round edge setting of BrickGeometry stays changed afterwards.
static bool CanDrawBricks(Render& render, bool withRoundEdges) {
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    BrickGeometry::SetLoadRoundEdgeData(withRoundEdges);
    return BrickMaterials(render, assets ? assets->OpenDirectory("Shaders") : nullptr).AreShadersUsable();
}

// Goes from the best way of drawing down to the plainest: round edges, then shaders without them,
// then no shaders. Each step is tried on the real driver before it is relied on.
void QMZApplication::BeginDrawing(Render& render) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    const bool hasShaders = render.AreShadersAvailable();
    useShadersInScene = hasShaders && preferences->GetBoolOr("UseShadersInScene", true);
    useShadersInPalette = hasShaders && preferences->GetBoolOr("UseShadersInPalette", true);
    // Round edges need textures in the vertex shader. A card with shaders but 0 such units draws
    // bricks with plain edges.
    isRoundEdgeSupported = hasShaders && render.GetMaxVertexTextureUnits() > 0;
    useRoundEdges = isRoundEdgeSupported && useShadersInScene && useShadersInPalette &&
                    preferences->GetBoolOr("UseRoundEdges", true);
    // Some drivers promise more than they can do.
    if (useRoundEdges && !CanDrawBricks(render, useRoundEdges)) {
        TraceLine("The graphics driver can't run the shaders for round edges. Bricks are drawn without them.");
        useRoundEdges = isRoundEdgeSupported = false;
    }
    // Reached when round edges were not wanted, not supported or have just failed. After a failure
    // above, this is the second trial, now without them.
    if (!useRoundEdges && (useShadersInScene || useShadersInPalette) && !CanDrawBricks(render, useRoundEdges)) {
        TraceLine("The graphics driver can't run the shaders for bricks. They are drawn without any.");
        useShadersInScene = useShadersInPalette = isRoundEdgeSupported = false;
    }
    // The trials have changed this setting, so the final decision is set once more before meshes
    // are read.
    BrickGeometry::SetLoadRoundEdgeData(useRoundEdges);

    MakeFonts(render);
    postProcessor = useShadersInScene ? new PostProcessor(render) : nullptr;
    // Effects that can't start are no reason to stop: without a post processor the list of effects
    // is empty.
    if (postProcessor && !postProcessor->Initialize(useRoundEdges))
        postProcessor = nullptr;
}

// From here until the next BeginDrawing, GetFont answers null and there are no effects.
void QMZApplication::EndDrawing() {
    postProcessor = nullptr;
    fonts.Clear();
}

void QMZApplication::MakeFonts(Render& render) {
    // Colour parts go from 0 to 1: 0x22 is 34, and 34 / 255 is about 0.13.
    const Color ink(0x22 / 255.0f, 0x30 / 255.0f, 0x3c / 255.0f, 1),
        red(0xb3 / 255.0f, 0x26 / 255.0f, 0x1e / 255.0f, 1);
    fonts.Clear();
    // Goes through all numbers from 0 to 15, also those without a name such as 2, so that a font's
    // place in the list equals its FontUse.
    for (unsigned index = 0; index <= static_cast<unsigned>(FontUse::NegativeCount); ++index) {
        const FontUse use{index};
        Font::SystemFontArgs font;
        font.face = "DejaVu Sans";
        font.bold = use == FontUse::DialogTitle;
        // Both kinds of count get 11, the bold title 14 and the rest 13. The size depends on
        // `bold`, which must be set before.
        font.size = use == FontUse::Count || use == FontUse::NegativeCount ? 11 : font.bold ? 14 : 13;
        font.color = use == FontUse::NegativeCount ? red : ink;
        fonts.PushBack(render.CreateObject<Font>(font));
    }
}

// Null for a number above 15, and for every number while the list is empty.
Font* QMZApplication::GetFont(FontUse use) const {
    const auto index = static_cast<unsigned>(use);
    return index < fonts.Size() ? fonts[index].Get() : nullptr;
}

SimpleSound* QMZApplication::GetClickSound() {
    // The exchange gives the old value, so loading is tried once, at the first request. A failure
    // is remembered too: later calls answer null without touching the file again.
    if (!std::exchange(hasTriedClickSound, true)) {
        clickSound = new SimpleSound;
        if (!clickSound->Load(Path("Sound/Click.mp3", GetStandardDirectory(StandardDirectoryKind::Resource))))
            clickSound = nullptr;
    }
    return clickSound.Get();
}

void QMZApplication::SetBrand(QMZBrands newBrand) {
    // The member has its new value already; only the rest is skipped when nothing changed.
    if (std::exchange(brand, newBrand) == newBrand)
        return;
    if (String name; BrandToName(brand, name))
        Preferences::Instance()->SetString("Brand", name);
    // Before the notification, so that observers find the palette of the new brand.
    palette->OnBrandChanged(brand);
    Notify(&QMZApplicationObserver::OnBrandChanged, newBrand);
}

const BasicArray<RefPointer<PostProcessingEffect>>& QMZApplication::GetPostProcessingEffects() const {
    // A reference is returned, so the empty list has to outlive the call.
    static const PostProcessor::Effects none;
    return postProcessor ? postProcessor->GetEffects() : none;
}

void QMZApplication::SetTooltipsExtended(bool areExtended) {
    // Setting the same value again neither writes the preference nor notifies anybody.
    if (std::exchange(areTooltipsExtended, areExtended) == areExtended)
        return;
    Preferences::Instance()->SetBool("ShowLongTips", areExtended);
    Notify(&QMZApplicationObserver::OnExtendedTooltipChanged, areExtended);
}

BasicArray<String> QMZApplication::GetRecentModels() const {
    String text;
    Preferences::Instance()->GetString("RecentModels", text);
    return RecentModelsFromText(text);
}

// Puts the model first and the older ones behind it, at most 10 together. With 10 stored, a new
// one pushes out the last; one that is in the list already just moves to the front.
void QMZApplication::AddRecentModel(const Path& path) {
    constexpr unsigned most = 10;
    BasicArray<String> paths = {path.GetFullPath()};
    // Where the older ones really are isn't asked: they may lie on a share that is out of reach.
    const String place = GetRealPath(path.GetFullPath());
    // An older entry goes when it equals the new path or the place where that really leads, so a
    // file opened through a link doesn't stand there twice.
    for (const String& older : GetRecentModels())
        if (paths.Size() < most && older != path.GetFullPath() && older != place)
            paths.PushBack(older);
    // Stored before the notification, so observers that call GetRecentModels get the new list.
    StoreRecentModels(paths);
    Notify(&QMZApplicationObserver::OnRecentModelsChanged, path);
}

// Paths are compared as they are stored, without following links. Observers are not notified.
void QMZApplication::RemoveRecentModels(const BasicArray<String>& paths) {
    BasicArray<String> kept;
    for (const String& path : GetRecentModels())
        if (!paths.Contains(path))
            kept.PushBack(path);
    StoreRecentModels(kept);
}

void QMZApplication::StoreRecentModels(const BasicArray<String>& paths) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    preferences->SetString("RecentModels", RecentModelsToText(paths));
    // Saved at once, so the list doesn't depend on how the program ends.
    preferences->Save();
}
}
