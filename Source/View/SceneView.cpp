/*
 * Collects what has changed in a scene as a backlog of parts and flags, and works it off in
 * Update. The observer calls and the setters mostly just note what is to be renewed, so many edits
 * between two frames cost one pass; detaching is the exception and updates at once. Update turns
 * the flags into parts, hands each part to the batches or, if it is flexible, to the flexible
 * parts, and then builds the batches. PartAppearances is shared by all these helpers and holds
 * what is shown, highlighted, faded, isolated and previewed, so it has to be changed before the
 * parts are renewed.
 */
#include "View/SceneView.h"
#include "Foundation/Clock.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Render/Camera.h"
#include "View/BodyOverlays.h"
#include "View/BrickBatches.h"
#include "View/FlexibleParts.h"
#include "View/SceneResources.h"
#include "View/WireMarkers.h"
#include <unordered_set>

namespace PLOQ {
// What has happened since the last Update.
class SceneView::Backlog {
public:
    // A part that waits already is not queued again: three edits to it before an Update make one
    // renewal.
    void Add(Part& part) {
        if (waiting.insert(&part).second)
            parts.push_back(&part);
    }
    void Add(const Parts& list) {
        for (const RefPointer<Part>& part : list)
            Add(*part);
    }
    void AddWithThoseBeneath(Part& part) {
        Add(part);
        ForEachPartBeneath(part, [this](Part& beneath) { Add(beneath); });
    }
    bool HasParts() const { return !parts.IsEmpty(); }
    // Call it only when HasParts. The part leaves the set as well, so that a later change can
    // queue it again, and the pointer returned keeps it alive while it is renewed.
    RefPointer<Part> TakePart() {
        const RefPointer<Part> part = std::move(parts.front());
        parts.pop_front();
        waiting.erase(part.Get());
        return part;
    }

    // All that is shown, or is to be. Update lists those parts: a model that was just loaded says so several times.
    bool hasAll = false;
    // Apart from hasChanges, because a mere move needs no new overlays or debug materials.
    bool hasMoves = false;
    // Anything that developers may want to see.
    bool hasChanges = false;

private:
    BasicDeque<RefPointer<Part>> parts;
    // Holds the same parts as the queue. The plain pointers stay valid because the queue owns each
    // part for as long as it is in here.
    std::unordered_set<const Part*> waiting;
};

static UniqueList<Part> MakeUnique(const SceneView::Parts& parts) {
    UniqueList<Part> list;
    for (const RefPointer<Part>& part : parts)
        list.Add(part.Get());
    return list;
}

// The helpers are given a reference to the appearances, which must therefore be declared before
// them in the class.
SceneView::SceneView(SceneResources& caches)
    : resources(caches), appearances(std::make_unique<PartAppearances>(resources)),
      batches(std::make_unique<BrickBatches>(resources)),
      flexibleParts(std::make_unique<FlexibleParts>(resources, *appearances)),
      overlays(std::make_unique<BodyOverlays>(resources, *appearances)),
      wireMarkers(std::make_unique<WireMarkers>(resources.GetRender(), *appearances)),
      backlog(std::make_unique<Backlog>()) {}
SceneView::~SceneView() = default;

void SceneView::SetScene(Scene* scene) {
    SetSubject(scene);
}

void SceneView::OnAttached(Scene* scene) {
    scene->reportElementChanges = true;
    appearances->scene = scene;
    RebuildRenderRecords();
}

// With the scene gone from the appearances and the chosen parts reset, nothing is wanted any more.
// The parts still drawn are queued by Update, which has no budget here and so finishes.
void SceneView::OnDetached(Scene*) {
    appearances->scene = nullptr;
    wireMarkers->Clear();
    // At once: nothing of a scene is kept longer than the scene itself.
    RebuildRenderRecords();
    Update();
}

void SceneView::OnTransformsChanged() {
    backlog->hasMoves = true;
}

void SceneView::OnContentChanged() {
    batches->ForgetBodies();
    backlog->hasChanges = true;
}

void SceneView::OnElementsChanged(const BasicArray<RefPointer<PrimitiveElement>>& elements) {
    backlog->hasChanges = true;
    // Update is going to list the whole scene anyway. With chosen parts its list may lack these,
    // so then they are queued one by one.
    if (backlog->hasAll && !appearances->shown)
        return;
    for (const RefPointer<PrimitiveElement>& element : elements)
        if (Part* part = element->GetPart())
            backlog->AddWithThoseBeneath(*part);
}

void SceneView::RenewAll() {
    backlog->hasAll = backlog->hasChanges = true;
}

// Chosen parts come before the scene, even when the choice is empty: that is how
// ClearRenderRecords shows nothing, while no choice at all means the whole scene.
static SceneView::Parts ListWantedParts(PartAppearances& appearances) {
    SceneView::Parts parts;
    if (appearances.shown)
        parts = appearances.shown->GetItems();
    else if (appearances.scene)
        appearances.scene->GetParts(parts);
    return parts;
}

void SceneView::Renew(Part& part) {
    if (part.IsFlexible())
        flexibleParts->Renew(part);
    else
        batches->Place(part, FindVisibleSlices(part, *appearances, resources));
    // Parts can be shown from another scene, or without a brick; these get no markers.
    if (part.GetBrick() && appearances->scene && part.GetScene() == appearances->scene)
        wireMarkers->Add(*part.GetBrick());
}

bool SceneView::Update(std::optional<unsigned> budgetMs) {
    const std::uint64_t start = GetMicroseconds();
    if (backlog->hasChanges) {
        // One connection may change the colours of all groupings.
        if (std::exchange(backlog->hasAll, false) ||
            appearances->options.debugMode != SceneViewOptions::DebugMode::None) {
            backlog->Add(ListWantedParts(*appearances));
            // What is drawn now is queued beside what is wanted, or parts that are no longer
            // wanted would never be renewed and would stay in the picture. Parts in both lists are
            // queued once.
            backlog->Add(batches->GetParts());
            backlog->Add(flexibleParts->GetParts());
        }
        backlog->hasChanges = false;
        appearances->ChooseDebugMaterials();
        overlays->Rebuild();
        wireMarkers->DropRemoved();
    }
    if (std::exchange(backlog->hasMoves, false)) {
        // The batches answer with parts that have to be placed again, so this comes before the
        // loop that renews them.
        backlog->Add(batches->FollowMoves());
        flexibleParts->FollowMoves();
    }
    const auto isDone = [&] { return !backlog->HasParts() && batches->IsBuilt(); };
    while (!isDone()) {
        // All parts first, or a batch would be built again for each of them.
        if (backlog->HasParts())
            Renew(*backlog->TakePart());
        else
            batches->BuildNext();
        // Asked after each step, so even a budget of 0 makes some progress, and a long step can
        // overrun it. A budget of 30 ends the loop at 30000 microseconds or later.
        if (budgetMs && GetMicroseconds() - start >= *budgetMs * 1000ull)
            break;
    }
    // These two run on each call, also when the budget has ended the loop early.
    batches->BuildRefused();
    flexibleParts->RenewRefused();
    return isDone();
}

void SceneView::QueueSurfaces(RenderQueue& queue, const Camera& camera) const {
    // The opacity is handed over with each picture, so changing it needs no renewal.
    batches->Queue(queue, camera, secondListOpacity);
    flexibleParts->Queue(queue, camera.GetPosition(), secondListOpacity);
}

void SceneView::QueueOverlays(RenderQueue& queue) const {
    overlays->Queue(queue);
    wireMarkers->Queue(queue);
}

unsigned SceneView::CountTriangles() const {
    return batches->CountTriangles() + flexibleParts->CountTriangles() + overlays->CountTriangles();
}

std::optional<Color> SceneView::GetWireColor(const Brick& brick) const {
    return wireMarkers->GetColor(brick);
}

void SceneView::ShowParts(const Parts& parts, const Parts& highlighted) {
    appearances->shown = MakeUnique(parts);
    appearances->highlighted = MakeUnique(highlighted);
    RenewAll();
}

void SceneView::ClearRenderRecords() {
    ShowParts({}, {});
}

// The rebuild comes first because it empties the faded list. It merely sets flags, so the list
// filled below is in place when the next Update reads it. In a scene of 10 parts, one given brick
// of 2 parts leaves 8 faded.
void SceneView::RebuildRecordsExcept(const BasicArray<RefPointer<Brick>>& bricks) {
    RebuildRenderRecords();
    Parts parts;
    if (appearances->scene)
        appearances->scene->GetParts(parts);
    appearances->faded = MakeUnique(parts);
    for (const RefPointer<Brick>& brick : bricks)
        for (const RefPointer<Part>& part : brick->GetParts())
            appearances->faded.Remove(part.Get());
}

void SceneView::RebuildBrickRecord(const Brick& brick, List list) {
    for (const RefPointer<Part>& part : brick.GetParts()) {
        if (list == List::Second)
            appearances->faded.Add(part.Get());
        else
            appearances->faded.Remove(part.Get());
        RenewWithNeighbours(*part);
    }
}

// Goes one connection far, not to the neighbours of neighbours. It sets no flag, so by itself it
// makes Update renew these parts without rebuilding the overlays.
void SceneView::RenewWithNeighbours(Part& part) {
    backlog->Add(part);
    for (const RefPointer<PrimitiveElement>& element : part.GetElements())
        for (const auto& [neighbour, connection] : element->GetConnections())
            if (neighbour->GetPart())
                backlog->AddWithThoseBeneath(*neighbour->GetPart());
}

void SceneView::RebuildRenderRecords() {
    appearances->shown.reset();
    appearances->highlighted.Clear();
    appearances->faded.Clear();
    RenewAll();
}

void SceneView::SetPaintPreview(const PaintPreview& preview) {
    // A see-through preview affects the connected parts too; any other concerns just its own part,
    // if it has one.
    const auto renewPreviewed = [this] {
        if (appearances->IsPreviewSeeThrough())
            RenewWithNeighbours(*appearances->preview.part);
        else if (appearances->preview.part)
            backlog->Add(*appearances->preview.part);
    };
    // Once for the old preview, so that its part gets its own look back, and once more for the new
    // one after the assignment.
    renewPreviewed();
    appearances->preview = preview;
    renewPreviewed();
}

const SceneViewOptions& SceneView::GetOptions() const {
    return appearances->options;
}

void SceneView::SetOptions(const SceneViewOptions& options) {
    // The exchange gives back the old options, so setting equal ones renews nothing.
    if (std::exchange(appearances->options, options) != options)
        RenewAll();
}

void SceneView::SetIsolation(const Parts* parts) {
    // An empty list is still an isolation, unlike null.
    appearances->isolated = parts ? std::optional(MakeUnique(*parts)) : std::nullopt;
    RenewAll();
}
}
