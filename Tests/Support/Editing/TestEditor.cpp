/*
 * Puts together a working scene editor for tests. The scene manager is made once and serves the
 * whole program, while each TestEditor has its own control and history. Place and PlaceRow fill
 * the scene by connecting and inserting bricks; Load, Open and OpenSample go through the loading
 * of the document, and Save writes the scene to a model.
 */
#include "Support/Editing/TestEditor.h"
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "View/SceneView.h"
#include <QImage>
#include <stdexcept>

namespace PLOQ {
static void FillPalette(TestProgram& program) {
    const RefPointer<Directory> bags = OpenNativeDirectory(GetBuildFolder() + "/Palettes");
    BasicSet<Descriptor> entries;
    bags->Find("*", entries);
    BasicSet<CollectionEntry> names;
    for (const Descriptor& entry : entries) {
        BrickPalette::Bag bag;
        const RefPointer<Directory> folder = bags->OpenDirectory(entry.name);
        // What can't be opened as a folder or loaded as a bag is left out without a word.
        if (folder && BrickPaletteBagLoaderPAXML::Load(*folder, bag, program.GetDatabase(), names))
            program.GetBrickPalette().AddBag(bag);
    }
}

// Made at the first call and never released, thanks to the additional reference; later calls
// ignore `program`.
static BrickConnectSceneManager& GetSceneManager(TestProgram& program) {
    static BrickConnectSceneManager* manager = nullptr;
    if (!manager) {
        TimeSampler::SamplingEnabled = false;
        manager = new BrickConnectSceneManager;
        manager->AddRef();
        InitialiseForTest(*manager);
        if (program.GetBrickPalette().GetCurrentBags().IsEmpty())
            FillPalette(program);
    }
    return *manager;
}

// Called while the constructor still initialises members, so it may use only those of `editor`
// that are declared before `control`.
static RefPointer<BrickConnectSceneControl> MakeControl(TestEditor& editor) {
    const RefPointer<BrickConnectSceneControl> control(new BrickConnectSceneControl(
        editor.manager, editor.sceneManager, *editor.history, editor.program.GetBrickPalette()));
    if (!control->Create())
        throw std::runtime_error("There is no scene control");
    control->SetParent(&editor.root);
    control->SetFillAnchors();
    control->SetKeyboardFocus(true);
    editor.sceneManager.SetSceneControl(control.Get());
    return control;
}

TestEditor::TestEditor()
    : sceneManager(GetSceneManager(program)), history(new UndoManager), control(MakeControl(*this)),
      scene(control->GetScene()), edits(control->GetEdits()), groups(control->GetGroupEdits()),
      selection(control->GetSelection()), camera(control->GetCamera()), renderer(control->GetRenderer()) {}

// The manager outlives this editor and must not keep its tools.
TestEditor::~TestEditor() {
    sceneManager.SetDefaultTool(nullptr);
    sceneManager.SetCurrentTool(nullptr);
}

RefPointer<Scene> TestEditor::NewScene() const {
    return sceneManager.GetBrickConnect().NewScene();
}

// Null when the brick can't connect at that place. The result points to the brick made in
// `carried`, so it counts on InsertScene taking over that very object.
Brick* TestEditor::Place(unsigned design, KnobPlace place, unsigned material) {
    const RefPointer<Scene> carried = NewScene();
    Brick& brick = AddBrick(*carried, {design, material}, sceneManager);
    Placement placement;
    if (!scene.CanConnectScene(*carried, place.GetTransform(), placement))
        return nullptr;
    edits.InsertScene(*carried, placement);
    return &brick;
}

SceneEdits::Bricks TestEditor::PlaceRow(int count) {
    SceneEdits::Bricks row;
    // Steps of three knobs, at 0, 3, 6 and so on, leave a gap of one between bricks two knobs
    // wide. A brick that finds no place leaves a null in the row.
    for (int i = 0; i < count; ++i)
        row.PushBack(Place(Brick2x2, {3 * i, 0, 0}));
    camera.FitCameraToScene();
    camera.ZoomCamera(-10);
    return row;
}

bool TestEditor::Load(StorageScene2& model) {
    SceneDocument& document = control->GetDocument();
    document.StartLoad(model);
    // Called directly, with no wait for an event, and before the thread is asked for its result.
    document.LoadFinished();
    return document.GetLoaderThread()->HasSucceeded();
}

bool TestEditor::Open(const Path& file) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    ModelLoaderAbstract loader(&sceneManager.GetDatabase());
    return OpenModelFile(file, loader, *model, 0) && Load(*model);
}

void TestEditor::OpenSample(const String& name) {
    if (!Load(*LoadSampleModel(name)))
        throw std::runtime_error("The sample can't be loaded");
}

RefPointer<StorageScene2> TestEditor::Save() {
    const RefPointer<StorageScene2> model(new StorageScene2);
    return control->GetDocument().SaveToStorageScene(*model) ? model : nullptr;
}

// Another brick may lie in front of this point.
Vector2 TestEditor::ToScreen(const Brick& brick) const {
    return ToScreen(brick.GetBoundingBox(Element::Bounds::Exact).Center());
}

QImage TestEditor::ReadFinishedPicture() {
    renderer.GetView().Update();
    control->RequestRedraw();
    return ReadPicture();
}
}
