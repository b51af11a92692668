/*
 * Plays a building guide forwards and backwards, by bricks or by steps. levels is a stack of
 * generators: the first builds the whole model, each further one a substep that the level before
 * it is about to add, and moves work on the last. Peek(0) is the event applied last there, Peek(1)
 * the next. Going forward, a substep is entered before it is applied, and leaving it adds it as
 * one brick; going back undoes this. guide holds the event lists, also of parts that aren't open,
 * so that steps and cameras can be found there.
 */
#include "Instructions/BGPlayback.h"
#include "Instructions/BIEngine.h"
#include "Model/Scene.h"

namespace PLOQ {
static BIBrickSubstep* GetSubstep(const BIEvent* event) {
    return event ? event->GetSubstep() : nullptr;
}

static bool IsPrimitive(const BIEvent* event) {
    return event && event->GetPrimitive();
}

// Passing such an event is no move of its own.
static bool IsPassed(const BIEvent* event) {
    return event && (event->IsStep() || event->GetType() == BIEvent::Type::Jumper);
}

static bool HasBrick(BIEventSpan events) {
    return std::ranges::any_of(events, &BIEvent::GetBrick);
}

static BIBrickSubstep* FindLonePart(BIEventSpan events) {
    const auto first = std::ranges::find_if(events, &BIEvent::GetBrick);
    return first != events.end() && !HasBrick({first + 1, events.end()}) ? first->GetSubstep() : nullptr;
}

static StorageScene2::Camera* FindLastCamera(BIEventSpan events) {
    const auto step = std::find_if(events.rbegin(), events.rend(), std::mem_fn(&BIEvent::GetCamera));
    return step != events.rend() ? step->GetCamera() : nullptr;
}

BGPlayback::BGPlayback(BIEngine& newEngine, BIBrick& model, BIEventMap newGuide)
    : engine(newEngine), guide(std::move(newGuide)) {
    levels.PushBack(std::make_unique<BIGeneratorConstructive>(engine, model));
    levels.Back()->SetEvents(guide.root);
}

BGPlayback::Move BGPlayback::NextStep() {
    Move move;
    for (PassStepsForward(move); GetSubstep(Peek(1)); PassStepsForward(move))
        if (!EnterPart())
            return move;
    // At the end of a part the move is to add it to the level around it. At the end of the model
    // bricks stays empty, which SeekToStep takes as a sign to stop.
    if (!Peek(1))
        LeaveInto(move);
    else
        while (IsPrimitive(Peek(1)))
            move.bricks.PushBack(GetCurrentGenerator().StepForward()->GetBrick());
    LeaveFirstParts();
    return move;
}

BGPlayback::Move BGPlayback::NextBrick(CrossParts cross) {
    Move move;
    // While the flag is set, the call just clears it and answers an empty move; only the next call
    // moves.
    if (std::exchange(hasSceneMoved, false))
        return move;
    for (PassStepsForward(move); cross == CrossParts::Yes && GetSubstep(Peek(1)); PassStepsForward(move))
        if (!EnterPart())
            return move;
    const BIEvent* event = GetCurrentGenerator().StepForward();
    if (event && event->GetBrick())
        move.bricks.PushBack(event->GetBrick());
    if (cross == CrossParts::Yes) {
        if (!event)
            LeaveInto(move);
        LeaveFirstParts();
    }
    return move;
}

BGPlayback::Move BGPlayback::PreviousStep() {
    Move move;
    PassStepsBack();
    // A substep that was added to other bricks is opened, not taken apart: the move has no bricks
    // and shows the finished part.
    if (!ReenterPart())
        while (IsPrimitive(Peek(0)))
            move.bricks.PushBack(GetCurrentGenerator().StepBack()->GetBrick());
    Settle(CrossParts::Yes, move);
    return move;
}

BGPlayback::Move BGPlayback::PreviousBrick(CrossParts cross) {
    Move move;
    if (std::exchange(hasSceneMoved, false))
        return move;
    PassStepsBack();
    if (cross == CrossParts::No || !ReenterPart())
        if (const BIEvent* event = GetCurrentGenerator().StepBack(); event && event->GetBrick())
            move.bricks.PushBack(event->GetBrick());
    Settle(cross, move);
    return move;
}

BGPlayback::Move BGPlayback::SeekTo(int index) {
    BIGenerator& generator = GetCurrentGenerator();
    // index is the event to be applied last. With 5 events, -1 gives cursor 0, 2 gives 3, and 9 is
    // held at 5.
    const auto cursor = static_cast<unsigned>(std::clamp<int>(index + 1, 0, generator.GetEvents().Size()));
    Move move;
    while (generator.GetCursor() != cursor) {
        const BIEvent* event = generator.GetCursor() < cursor ? generator.StepForward() : generator.StepBack();
        if (event->GetBrick())
            move.bricks.PushBack(event->GetBrick());
    }
    move.camera = GetLastCamera();
    return move;
}

BGPlayback::Move BGPlayback::SeekToStep(unsigned step) {
    for (unsigned current = GetCurrentStep(); current > step; --current)
        PreviousStep();
    // A step that is begun is finished first.
    if (CountMissingInStep() != 0)
        NextStep();
    // GetCurrentStep counts a begun step as a whole one, so finishing it above doesn't raise the
    // number. A move without bricks means that nothing is left to play, or that a part can't be
    // opened.
    for (unsigned current = GetCurrentStep(); current < step && !NextStep().bricks.IsEmpty();)
        ++current;
    return {{}, GetLastCamera()};
}

// A guide from a file may well ask for the impossible. The user must see all the same which brick is the new one.
static void FindDirection(const BGScene& scene, BIBrick& brick) {
    if (scene.GetDirection(brick, BGScene::Sweep::Yes).IsNearZero() &&
        scene.GetDirection(brick, BGScene::Sweep::No).IsNearZero())
        brick.SetDirection({0, 1, 0});
}

void BGPlayback::FindDirections(const BasicArray<BIBrick*>& added) {
    // Those that come later must not be in the way of the earlier ones.
    BGScene& scene = GetCurrentGenerator().GetScene();
    // Of three bricks, the third is looked at with the first two in the scene and then removed,
    // then the second with the first. All must be in the scene before, and are again afterwards.
    for (unsigned i = added.Size(); i-- > 0;) {
        FindDirection(scene, *added[i]);
        scene.RemoveBricks(added[i]->GetPrimitives());
    }
    for (const BIBrick* brick : added)
        scene.AddBricks(brick->GetPrimitives());
}

void BGPlayback::PassStepsForward(Move& move) {
    // What joins a part that was alone is seen through the camera of this level.
    if (FindLonePart(GetCurrentGenerator().GetAppliedEvents()))
        move.camera = FindLastCamera(GetCurrentGenerator().GetAppliedEvents());
    while (IsPassed(Peek(1)))
        if (StorageScene2::Camera* camera = GetCurrentGenerator().StepForward()->GetCamera())
            move.camera = camera;
}

void BGPlayback::PassStepsBack() {
    while (Peek(0) && !Peek(0)->GetBrick())
        GetCurrentGenerator().StepBack();
}

void BGPlayback::Settle(CrossParts cross, Move& move) {
    PassStepsBack();
    // The level around has stood right before the part since EnterPart, so closing it without
    // StepForward leaves it unbuilt. Thus no part stays open with nothing in it when parts are
    // crossed.
    while (cross == CrossParts::Yes && IsInsidePart() && GetCurrentGenerator().IsAtStart()) {
        ClosePart();
        PassStepsBack();
    }
    move.camera = GetLastCamera();
}

// Takes back a substep that has just been added, and shows it finished on its own level. Where it stood alone that
// changes nothing: the answer is false, and what is to be taken back is its last brick.
bool BGPlayback::ReenterPart() {
    while (GetSubstep(Peek(0))) {
        GetCurrentGenerator().StepBack();
        const bool stoodAlone = !HasBrick(GetCurrentGenerator().GetAppliedEvents());
        // The substep is taken back already; if it can't be opened, that was the whole move.
        if (!EnterPart())
            return true;
        GetCurrentGenerator().FastForward();
        if (!stoodAlone)
            return true;
        PassStepsBack();
    }
    return false;
}

bool BGPlayback::EnterPart() {
    if (Peek(1) && Peek(1)->IsStep() && GetSubstep(Peek(2)))
        GetCurrentGenerator().StepForward();
    BIBrickSubstep* part = GetSubstep(Peek(1));
    if (!part)
        return false;
    auto level = std::make_unique<BIGeneratorConstructive>(engine, *part);
    // A part that guide doesn't know is generated now. On failure no level is pushed, and the
    // substep is still the next event.
    if (const BIEventList* events = guide.Find(*part))
        level->SetEvents(*events);
    else if (level->Generate(Substeps::Yes) == BIGeneratorConstructive::Failed)
        return false;
    KeepEvents(*level);
    levels.PushBack(std::move(level));
    return true;
}

BIBrick* BGPlayback::LeavePart() {
    if (!IsInsidePart())
        return nullptr;
    ClosePart();
    const BIEvent* event = GetCurrentGenerator().StepForward();
    return event ? event->GetBrick() : nullptr;
}

void BGPlayback::LeaveInto(Move& move) {
    if (BIBrick* part = LeavePart()) {
        move.bricks.PushBack(part);
        move.camera = GetLastCamera();
    }
}

// With a part that is finished and alone, the level around it looks just as its own.
void BGPlayback::LeaveFirstParts() {
    // Without this, adding such a part would take a move of its own, which CountSteps doesn't
    // count. Leaving can complete the next part around, hence the loop.
    while (IsInsidePart() && !Peek(1) && !HasBrick(levels[levels.Size() - 2]->GetAppliedEvents()))
        LeavePart();
}

void BGPlayback::ClosePart() {
    // The marker must be gone before the events are kept, and they must be kept before PopBack
    // destroys the level. Callers make sure that it isn't the first.
    GetCurrentGenerator().RemoveMarker();
    KeepEvents(GetCurrentGenerator());
    levels.PopBack();
}

// A list that has lost bricks doesn't build its part any more: the one from before stays.
void BGPlayback::KeepEvents(const BIGenerator& level) {
    if (level.IsComplete())
        (&level == levels.Front().get() ? guide.root : guide.substeps[level.GetPart().AsSubstep()]) = level.GetEvents();
}

const BIEventMap& BGPlayback::GetGuide() {
    for (const std::unique_ptr<BIGeneratorConstructive>& level : levels)
        KeepEvents(*level);
    return guide;
}

// Each run of primitives is a step, and so is adding a substep, after all its own, to what is there before.
unsigned BGPlayback::CountSteps(BIEventSpan events) const {
    // Two primitives, a substep with 2 steps and one more primitive make 1 + (2 + 1) + 1 = 5. With
    // the substep first and one primitive after it, it is 2 + 0 + 1 = 3. A substep that guide
    // doesn't know counts as 1 until EnterPart has generated it.
    unsigned count = 0;
    const BIEvent* previous = nullptr;
    for (const BIEvent& event : events) {
        if (BIBrickSubstep* substep = event.GetSubstep()) {
            const BIEventList* content = guide.Find(*substep);
            count += content ? CountSteps(*content) + (count != 0) : 1;
        } else if (IsPrimitive(&event) && !IsPrimitive(previous)) {
            ++count;
        }
        previous = &event;
    }
    return count;
}

unsigned BGPlayback::GetCurrentStep() const {
    unsigned count = 0;
    // A substep that is open isn't applied in the level around it, so its steps aren't counted
    // twice.
    for (const std::unique_ptr<BIGeneratorConstructive>& level : levels)
        count += CountSteps(level->GetAppliedEvents());
    return count;
}

unsigned BGPlayback::GetTotalSteps() const {
    return CountSteps(levels.Front()->GetEvents());
}

unsigned BGPlayback::CountMissingInStep() const {
    int count = 0;
    // With 2 of 4 primitives placed, Peek(0) to Peek(2) are primitives and Peek(3) isn't: 2 are
    // missing. Before the first of a run the answer is 0.
    while (IsPrimitive(Peek(count)) && IsPrimitive(Peek(count + 1)))
        ++count;
    return count;
}

StorageScene2::Camera* BGPlayback::GetLastCamera() const {
    BIEventSpan applied = GetCurrentGenerator().GetAppliedEvents();
    StorageScene2::Camera* camera = FindLastCamera(applied);
    // A part that is alone is seen as its last brick was when it came.
    while (BIBrickSubstep* part = FindLonePart(applied)) {
        const BIEventList* content = guide.Find(*part);
        if (!content)
            break;
        // An applied substep is finished, so its whole list counts, and its camera goes before
        // that of the level around.
        applied = *content;
        if (StorageScene2::Camera* own = FindLastCamera(applied))
            camera = own;
    }
    return camera;
}

void BGPlayback::ShowPlayedBricks() {
    BIPrimitiveSet played;
    for (const std::unique_ptr<BIGeneratorConstructive>& level : levels) {
        // played grows from the outside inwards: the scene of a part also holds what the levels
        // around it have placed.
        played.merge(CollectEventPrimitives(level->GetAppliedEvents()));
        level->GetScene().Clear();
        level->GetScene().AddBricks(played);
    }
}

BIPrimitiveSet BGPlayback::CollectPlacedPrimitives(Extent extent) const {
    const BIGenerator& current = GetCurrentGenerator();
    BIPrimitiveSet placed = CollectEventPrimitives(current.GetEvents(extent));
    // Inside a part, everything that the guide puts elsewhere counts as placed, even what comes
    // later.
    if (IsInsidePart())
        placed.merge(Without(CollectEventPrimitives(levels.Front()->GetEvents()), current.GetPart().GetPrimitives()));
    return placed;
}

BIPrimitiveSet BGPlayback::CollectRemainingPrimitives(Extent extent, BIEventSpan further) const {
    BIPrimitiveSet covered = CollectPlacedPrimitives(extent);
    covered.merge(CollectEventPrimitives(further));
    return Without(engine.repository.GetPrimitives(), covered);
}

BIBrickSet BGPlayback::CollectRemainingUnits(Extent extent, BIEventSpan further) const {
    BIPrimitiveSet covered = CollectPlacedPrimitives(extent);
    covered.merge(CollectEventPrimitives({GetCurrentGenerator().GetEventsFromMarker(), further}));
    return WithoutOverlapping(engine.repository.CollectAvailable(), covered);
}

bool BGPlayback::HasPieces() const {
    return engine.scene->GetHingedElements().Size() > 1;
}

std::optional<BIEvent> BGPlayback::TakeEvent(Take take, MarkUsed markUsed) {
    BIGenerator& generator = GetCurrentGenerator();
    // Stepping back makes the last brick the next event, which TakeNextEvent then takes out. If
    // the last event has no brick, nothing changes.
    if (take == Take::LastBrick && !(Peek(0) && Peek(0)->GetBrick() && generator.StepBack()))
        return std::nullopt;
    const std::optional<BIEvent> event = generator.TakeNextEvent();
    if (!event)
        return std::nullopt;
    generator.AppendMarker();
    if (markUsed == MarkUsed::Yes && event->GetSubstep())
        engine.repository.MarkUsed(*event->GetSubstep());
    return event;
}
}
