/*
 * Builds texts about preferences, servers, versions and scene statistics and lays them over the
 * scene control in panels made on demand. For the two text panels the pointer is also the state:
 * null means closed, and Show makes the panel when it is missing. A refresh of the statistics
 * takes two steps: UpdateStatistics signs up with the main updater, and the Update that follows
 * signs off and counts once.
 */
#include "Editing/DeveloperPanels.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/QMZPostProcessor.h"
#include "Editing/SceneRenderer.h"
#include "Editing/Scenery.h"
#include "Foundation/ValueText.h"
#include "Model/Scene.h"
#include "Online/QMZWebCommunicator.h"
#include "Program/QMZApplication.h"
#include "Settings/Preferences.h"
#include "UI/RenderControl.h"

namespace PLOQ {
static String ToText(const Version& version) {
    String text;
    version.ToString(text);
    return text;
}

static String DescribePreferences() {
    String text("\nPreference values:\n");
    Preferences::Instance()->Dump(text);
    return text;
}

static String DumpBrandURLs(const QMZWebCommunicator& web, QMZBrands brand) {
    String name;
    BrandToName(brand, name);
    String text = "   Brand - " + name + ":\n";
    text += "      GetUploadModelURL = " + web.GetUploadModelURL(brand) + "\n";
    text += "      GetBrowserURL = " + web.GetBrowserURL(brand) + "\n";
    text += "      GetCheckPriceURL = " + web.GetCheckPriceURL(brand) + "\n";
    return text;
}

static String DescribeServers(const BrickDatabase& database) {
    const QMZWebCommunicator web = QMZWebCommunicator::Get();
    const Pair<const char*, String> values[] = {
        {"CollectionURL", web.GetCollectionURL()},
        {"Collections", CollectionSetToText(web.GetCollections())},
        {"GetGeometryURL", web.GetGeometryURL()},
        {"GetInstallerURLPC", web.GetInstallerURLPC()},
        {"GetInstallerURLMAC", web.GetInstallerURLMAC()},
        {"GetCountries", CountryListToText(web.GetCountries())},
        {"GetDefaultCountryIndex", ToText(web.GetDefaultCountryIndex())},
        {"GetCheckPriceURL", web.GetCheckPriceURL(QMZApplication::Get().GetBrand())},
        {"GetGenerateBGBeforeUpload", web.GetGenerateBGBeforeUpload() ? "true" : "false"},
    };
    String text("\nQMZCommunicator values:\n");
    for (const auto& [name, value] : values)
        text += String("   ") + name + " = " + value + "\n";
    // Counts through the brands as numbers, with QMZExtended as the last; a brand after it in the
    // enumeration would be left out.
    for (int brand = 0; brand <= static_cast<int>(QMZBrands::QMZExtended); ++brand)
        text += DumpBrandURLs(web, static_cast<QMZBrands>(brand));
    return text + "\n\nVersions:\n   Brick set: " + ToText(database.GetVersion()) +
           "\n   Application: " + ToText(Application::GetProductVersion());
}

static String DescribeScene(const BrickConnectSceneControl& control) {
    const Scene::Statistics counted = control.GetScene().GetStatistics();
    // Puts two counts on one line: 12 and 30 give "12, connections: 30".
    const auto connected = [](unsigned count, unsigned connections) {
        return ToText(count) + ", connections: " + ToText(connections);
    };
    const Pair<const char*, String> lines[] = {
        {"HingedElements", ToText(counted.hingedElements)},
        {"RigidElements", connected(counted.rigidElements, counted.rigidConnections)},
        {"PrimitiveRigidElements", connected(counted.primitiveRigidElements, counted.primitiveRigidConnections)},
        {"PrimitiveElements", connected(counted.primitiveElements, counted.primitiveConnections)},
        {"ConnectionFields", connected(counted.connectionFields, counted.fieldConnections)},
        {"UniqueBricks", ToText(counted.uniqueBricks)},
        {"UniqueParts", ToText(counted.uniqueParts)},
        {"UniqueBones", ToText(counted.uniqueBones)},
        {"UniqueMaterials", ToText(counted.uniqueMaterials)},
        {"UniqueDecorations", ToText(counted.uniqueDecorations)},
        {"InstanceBricks", ToText(counted.instanceBricks)},
        {"InstanceParts", ToText(counted.instanceParts)},
        {"InstanceBones", ToText(counted.instanceBones)},
        {"InstanceMaterials", ToText(counted.instanceMaterials)},
        {"InstanceDecorations", ToText(counted.instanceDecorations)},
        {"Default collision volumes",
         ToText(counted.defaultCollisionVolumes) + ", active: " + ToText(counted.activeCollisionVolumes)},
        {"Brick triangles", ToText(control.GetRenderer().CountBrickTriangles())},
        {"Scenery triangles", ToText(control.GetScenery().CountTriangles())},
    };
    String text;
    for (const auto& [name, value] : lines)
        text += String(name) + ": " + value + "\r\n";
    return text;
}

DeveloperPanels::DeveloperPanels(BrickConnectSceneControl& owner) : control(owner) {}

DeveloperPanels::~DeveloperPanels() = default;

void DeveloperPanels::Show(RefPointer<RenderControl>& panel, const String& text) {
    // The panel comes by reference, so a new one is stored in the caller's member. An open one is
    // kept, and only its text and size change.
    if (!panel) {
        panel = new RenderControl(control.GetManager());
        panel->Create({.parent = &control});
        panel->SetAxisAnchor(Axis::X, AnchorEdge::Start, AnchorEdge::Start, -15);
        panel->SetTransparent(true);
        panel->SetFont(QMZApplication::Get().GetFont(FontUse::DeveloperPanel));
    }
    panel->SetText(text);
    panel->ResizeToFitText();
}

void DeveloperPanels::ToggleInfoPanel() {
    // infoPage names the page that this call will show. From 0 the calls give the preferences, the
    // servers, and then a closed panel, after which 2 + 1 wraps to 0. The servers reuse the panel
    // of the preferences, since Show finds it open.
    if (infoPage == 2)
        infoPanel = nullptr;
    else
        Show(infoPanel,
             infoPage == 0 ? DescribePreferences() : DescribeServers(control.GetSceneManager().GetDatabase()));
    infoPage = (infoPage + 1) % 3;
}

void DeveloperPanels::ToggleStatisticsPanel() {
    if (statisticsPanel)
        statisticsPanel = nullptr;
    else
        Show(statisticsPanel, DescribeScene(control));
}

void DeveloperPanels::ToggleEffectChooser() {
    if (!effectChooser) {
        const RefPointer<QMZPostProcessor> made(new QMZPostProcessor(control));
        // The member is set only after Create has succeeded, so after a failure the next call
        // tries again from the start.
        if (!made->Create())
            return;
        effectChooser = made;
    }
    // Once made, the chooser is kept and only shown or hidden, unlike the text panels, which are
    // dropped when closed.
    effectChooser->SetVisible(!effectChooser->IsVisible());
}

void DeveloperPanels::UpdateStatistics() {
    // A closed panel needs no count. Further calls before the update name the same updater again
    // and so add no further count.
    if (statisticsPanel)
        SetSubject(MainUpdater::Instance().Get());
}

void DeveloperPanels::Update() {
    // Signs off first; otherwise the statistics would be counted again with every update.
    Detach();
    // The panel may have been closed since the request, and Show would then make a new one.
    if (statisticsPanel)
        Show(statisticsPanel, DescribeScene(control));
}
}
