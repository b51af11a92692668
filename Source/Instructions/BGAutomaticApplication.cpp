/*
 * Holds the engine and the playback of one scene at a time and leads them from a stored or new
 * guide to its playing and storing. Initialize reads the stored events into guide, and Generate
 * fills guide by recursion when that gave nothing. The guide then moves into a BGPlayback, from
 * which CreateStorage takes it. The playback works on bricks of the engine, so Reset ends both
 * together.
 */
#include "Instructions/BGAutomaticApplication.h"
#include "Foundation/TraceHook.h"
#include "Instructions/BIEngine.h"
#include "Model/Scene.h"
#include "Physics/BrickPhysics.h"
#include <cassert>

namespace PLOQ {
static constexpr int Failed = BIGeneratorConstructive::Failed;

BGAutomaticApplication::BGAutomaticApplication()
    : progress([this](float fraction) { Notify(&BGAutomaticApplicationObserver::OnProgress, fraction); }) {}

BGAutomaticApplication::~BGAutomaticApplication() = default;

void BGAutomaticApplication::OnFinalRelease() {
    Reset();
    Notifier::OnFinalRelease();
}

void BGAutomaticApplication::Initialize(Scene& scene, const BIStorage& stored) {
    Reset();
    progress.Reset();
    engine = std::make_unique<BIEngine>(scene, progress);
    SetSubject(&scene);
    // A file would give it this name, and its steps other names the next time that it is saved.
    name = stored.GetName().IsEmpty() ? String("BuildingGuide1") : stored.GetName();
    if (!stored.ToEventMap(engine->repository, guide))
        TraceLine("Building Guide: The guide doesn't fit the model any more");
}

void BGAutomaticApplication::SetProgram(const BIProgram& program) {
    assert(engine);
    engine->program = program;
}

int BGAutomaticApplication::Generate() {
    assert(engine && !playback);
    // The shape of the view is passed on just here; a later SetViewSize has no effect on this
    // engine.
    engine->cameraSettings.viewSize = viewSize;
    BIBrick* model = engine->repository.GetBrick(engine->repository.GetPrimitives());
    // Nothing to build counts as success, but leaves no playback.
    if (!model)
        return 0;

    int result = 0;
    if (guide.root.IsEmpty()) {
        result = GenerateGuide(*model);
    } else {
        progress.Report(0.33f);
        progress.Report(0.66f);
    }
    // The second test is needed: when the last substep is cancelled, GeneratePart still returns
    // the result of its own level.
    if (result == Failed || progress.IsCancelled())
        return Failed;
    playback = std::make_unique<BGPlayback>(*engine, *model, std::exchange(guide, {}));
    progress.Report(1);
    return result;
}

int BGAutomaticApplication::GenerateGuide(BIBrick& model) {
    const Scene& scene = *engine->scene;
    progress.Begin(model.GetPrimitiveCount(), engine->producer.GetAnalyzerCount() * scene.GetHingedElements().Size());
    scene.GetPhysics().BeginHook();
    const int result = GeneratePart(model, 0, guide.root);
    scene.GetPhysics().EndHook();
    return result;
}

int BGAutomaticApplication::GeneratePart(BIBrick& part, unsigned depth, BIEventList& events) {
    // Substeps have none of their own, but for the pieces of a model that doesn't hang together, and for what hangs.
    const unsigned depthLimit = engine->scene->GetHingedElements().Size() == 1 ? 1 : 2;
    BIGeneratorConstructive generator(*engine, part);
    // With one hinged element only depth 0 gets substeps; with more, depths 0 and 1 do.
    const int result = generator.Generate(depth < depthLimit ? Substeps::Yes : Substeps::No);
    events = generator.GetEvents();
    for (const BIEvent& event : events) {
        if (progress.IsCancelled())
            return Failed;
        BIEventList content;
        // A substep without an order gets no entry and doesn't spoil the whole:
        // BGPlayback::EnterPart tries again to generate it.
        if (event.GetSubstep() && GeneratePart(*event.GetSubstep(), depth + 1, content) != Failed)
            guide.substeps[event.GetSubstep()] = std::move(content);
    }
    return result;
}

void BGAutomaticApplication::Refresh(Moved moved) {
    if (!playback)
        return;
    const auto isStep = [](const BIEvent* event) { return event && event->IsStep(); };
    const bool isAtBoundary = moved == Moved::ByStep || isStep(playback->Peek(0)) || isStep(playback->Peek(1));
    // An observer may let go of the last reference; this one keeps the object until both calls are
    // done.
    const RefPointer<BGAutomaticApplication> self(this);
    Notify(&BGAutomaticApplicationObserver::OnPositionChanged);
    Notify(&BGAutomaticApplicationObserver::OnStepBoundary, isAtBoundary);
}

RefPointer<BIStorage> BGAutomaticApplication::CreateStorage() {
    const RefPointer<BIStorage> storage(new BIStorage);
    if (!playback || !storage->SetFromEvents(playback->GetGuide()))
        return nullptr;
    storage->SetName(name);
    return storage;
}

RefPointer<BIStorage> BGAutomaticApplication::StoreResult() {
    const RefPointer<BIStorage> storage = CreateStorage();
    Reset();
    return storage;
}

void BGAutomaticApplication::Reset() {
    // Detach comes first, so that the scene calls no more. The playback refers to the engine and
    // must go before it.
    Detach();
    playback.reset();
    guide = {};
    engine.reset();
}

void BGAutomaticApplication::OnTransformsChanged() {
    if (playback)
        playback->OnSceneMoved();
}
}
