/*
 * Gathers the numbers that bricks need, and holds requests back until an update has time for them.
 * Request answers at once what is already loaded and queues the rest; Update works through the
 * queue with Serve, which takes a request out and fires its callback. Request attaches the loader
 * to MainUpdater, and Cancel detaches it once the list is empty. Callbacks may change the list, so
 * no pointer into it may be used after one has run.
 */
#include "View/LazyLoader.h"
#include "Foundation/Clock.h"
#include "Model/Brick.h"
#include "Model/Scene.h"
#include "View/SceneResources.h"

namespace PLOQ {
static void AddOnce(BasicArray<unsigned>& list, unsigned number) {
    if (!list.Contains(number))
        list.PushBack(number);
}

static void AddAllButZero(BasicArray<unsigned>& list, const BasicArray<unsigned>& numbers) {
    for (const unsigned number : numbers)
        if (number != 0)
            AddOnce(list, number);
}

void LazyLoadData::AddDesign(unsigned design) {
    AddOnce(designs, design);
}

void LazyLoadData::AddMaterials(const BasicArray<unsigned>& list) {
    AddAllButZero(materials, list);
}

void LazyLoadData::AddDecorations(const BasicArray<unsigned>& list) {
    AddAllButZero(decorations, list);
}

void LazyLoadData::AddPart(unsigned design, const BasicArray<unsigned>& partMaterials,
                           const BasicArray<unsigned>& partDecorations) {
    AddDesign(design);
    AddMaterials(partMaterials);
    AddDecorations(partDecorations);
}

void CollectBrickUsage(const Scene& scene, LazyLoadData& usage) {
    for (const RefPointer<Brick>& brick : scene.GetBricks()) {
        usage.AddDesign(brick->GetDesignID());
        for (const RefPointer<Part>& part : brick->GetParts()) {
            usage.AddMaterials(part->GetMaterials());
            usage.AddDecorations(part->GetDecorations());
        }
    }
}

bool LazyLoader::FireCallback(const LazyLoadData& request) {
    if (!request.callback)
        return false;
    if (request.callback->OnLazyLoadComplete(request))
        return true;
    request.callback->OnLazyLoadFailed(request);
    return false;
}

// Answers 0 when the matter is settled within this call, callback included, or else the id for
// Cancel. Ids count up from 1, which leaves 0 free to mean that nothing waits.
unsigned LazyLoader::Request(const LazyLoadData& request) {
    if (resources.IsLazyLoadComplete(request)) {
        FireCallback(request);
        return 0;
    }
    SetSubject(MainUpdater::Instance().Get());
    waiting.PushBack(request);
    return waiting.Back().id = ++lastId;
}

LazyLoadData* LazyLoader::Find(unsigned id) {
    LazyLoadData* found = std::find_if(waiting.begin(), waiting.end(), [id](const auto& one) { return one.id == id; });
    return found == waiting.end() ? nullptr : found;
}

// An id that is not in the list erases nothing, so a request may be cancelled again after it has
// been served.
void LazyLoader::Cancel(unsigned id) {
    if (LazyLoadData* request = Find(id))
        waiting.Erase(request);
    if (waiting.IsEmpty())
        Detach();
}

// Out of the list first: the callback may cancel and request whatever it likes.
void LazyLoader::Serve(LazyLoadData request) {
    Cancel(request.id);
    FireCallback(request);
}

void LazyLoader::Update() {
    constexpr unsigned budgetMs = 3;
    const std::uint64_t deadline = GetMilliseconds() + budgetMs;
    while (!waiting.IsEmpty()) {
        // The newest request goes first. The clock is read after each one, so an update serves at
        // least one, however long that takes.
        Serve(waiting.Back());
        if (GetMilliseconds() >= deadline)
            break;
    }
    // What those have loaded may be all that others wait for.
    BasicArray<unsigned> ids;
    // Only the ids are noted, and each is looked up again, because a callback may have removed its
    // request in the meantime. This pass has no deadline.
    for (const LazyLoadData& request : waiting)
        ids.PushBack(request.id);
    for (const unsigned id : ids)
        if (const LazyLoadData* request = Find(id); request && resources.IsLazyLoadComplete(*request))
            Serve(*request);
}
}
