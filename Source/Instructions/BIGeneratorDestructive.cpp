/*
 * Takes bricks away one by one and turns the order around to get the order of building. TakeApart
 * fills the scene and the sets of candidates, then repeats: ChooseUnit picks a unit, UpdateUnits
 * takes its primitives out of the sets, and Remove records it and clears its place in the scene.
 * CompleteFromApplied and CanRemoveInOrder use CanRemove and Remove on given bricks instead. All
 * of them add to the scene and to `removed` without emptying them first, so one object serves one
 * run.
 */
#include "Instructions/BIGeneratorDestructive.h"
#include "Foundation/TraceHook.h"
#include "Instructions/BIEngine.h"
#include "Instructions/GuideDesigns.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
BIGeneratorDestructive::BIGeneratorDestructive(BIEngine& newEngine, const BIProgram& newProgram)
    : engine(newEngine), program(newProgram), scene(*engine.scene, engine.repository) {}

BIGeneratorDestructive::~BIGeneratorDestructive() {
    for (const BIBrickSubstep* substep : reducedSubsteps)
        engine.repository.SetAside(*substep);
}

// More than ten knobs in two directions, as a ground plate is.
static bool IsLargeBrick(const BIBrick& brick) {
    if (brick.GetElements().Size() != 1)
        return false;
    const Vector3 size = brick.GetElements().Front()->GetBone().bounds.Size();
    const auto isLong = [](float length) { return IsGreaterBy(length, 8, Epsilon); };
    // Two long sides are needed: 12.8 by 0.4 by 12.8 is large, 12.8 by 1 by 1.6 is not.
    return isLong(size.x) + isLong(size.y) + isLong(size.z) >= 2;
}

// Substeps and large bricks get steps of their own.
static BIEventList InsertSteps(BIEventSpan events) {
    const auto standsAlone = [](const BIEvent& event) {
        return event.GetBrick() && (event.GetSubstep() || IsLargeBrick(*event.GetBrick()));
    };
    BIEventList completed;
    for (const BIEvent& event : events) {
        // Both neighbours are tested, so that p, a substep, q gets a step before and after the
        // substep. Where a step already lies between, none is added.
        if (!completed.IsEmpty() && completed.Back().GetBrick() && event.GetBrick() &&
            (standsAlone(completed.Back()) || standsAlone(event)))
            completed.PushBack(BIEvent::Step());
        completed.PushBack(event);
    }
    return completed;
}

bool BIGeneratorDestructive::TakeApart(BIBrickSet newUnits, const BIPrimitiveSet& built, Substeps substeps) {
    units = std::move(newUnits);
    remaining = CollectBrickSetPrimitives(units);
    scene.AddBricks(remaining);
    // What is built supports and blocks the rest, but it is not in `remaining`, so the loop can
    // end while it still stands.
    scene.AddBricks(built);
    if (engine.isOnGround)
        scene.PutOnGround();
    HoldBackFigureParts();
    HoldBackFooting();
    while (!remaining.IsEmpty()) {
        BIBrick* unit = ChooseUnit(substeps);
        if (!unit || engine.progress.IsCancelled())
            return false;
        // There would be nothing to add it to.
        if (IsWholeRest(*unit)) {
            units.erase(unit);
            continue;
        }
        UpdateUnits(*unit);
        Remove(*unit);
        if (!unit->IsSubstep())
            engine.progress.StepProgress();
    }
    result = InsertSteps(
        BICameraChangeFinder::FindEvents(CollectEventBricks(removed), engine.cameraSettings, engine.progress));
    return !result.IsEmpty();
}

bool BIGeneratorDestructive::Load(const BIBrick& part) {
    return TakeApart(engine.repository.CollectAvailableWithin(part.GetPrimitives()), {}, Substeps::Yes);
}

bool BIGeneratorDestructive::Generate(const BIBrick& part) {
    const BIPrimitiveSet& primitives = part.GetPrimitives();
    engine.producer.Produce(primitives, engine.repository, engine.progress);
    return TakeApart({primitives.begin(), primitives.end()}, {}, Substeps::Yes);
}

// A loose piece goes first if the program allows it, else what the program selects. If that is
// loose, a higher unit around it is preferred. With no selection the piece goes even against the
// program, and after that the held parts get their turn. Null means stuck, and TakeApart gives up.
BIBrick* BIGeneratorDestructive::ChooseUnit(Substeps substeps) {
    BIBrick* piece = substeps == Substeps::Yes ? FindLoosePiece() : nullptr;
    if (piece && IsWholeRest(*piece))
        piece = nullptr;
    const BISituation situation{BISituation::Removing, removed, scene};
    BIBrick* unit = piece && CanRemove(*piece) ? piece : program.Select(situation, units, engine.progress);
    if (unit && IsLoose(*unit))
        if (BIBrick* higher = program.Select(situation, CollectHigherAround(*unit), engine.progress))
            return higher;
    if (unit)
        return unit;
    // Nothing uncovers it, as on the sill of a frame. That is no reason to give up a veto for all the rest.
    if (piece && !engine.progress.IsCancelled()) {
        TraceLine("Building Guide: A loose piece has no way in from above");
        return piece;
    }
    // Figure parts are released first, the footing only if they don't help. Once merged, they
    // remain candidates until they are taken.
    for (BIBrickSet* held : {&figureParts, &footing}) {
        if (held->IsEmpty())
            continue;
        units.merge(*held);
        if (BIBrick* last = program.Select(situation, units, engine.progress))
            return last;
    }
    return nullptr;
}

static void Move(const BIBrickSet& bricks, BIBrickSet& from, BIBrickSet& to) {
    for (BIBrick* brick : bricks)
        if (from.erase(brick) != 0)
            to.insert(brick);
}

// A figure below a roof waits for the roof to go, and doesn't lose its hands meanwhile.
void BIGeneratorDestructive::HoldBackFigureParts() {
    // The figure itself stays in `units` and can go as a whole; its single parts can't. They are
    // collected first because Move erases from `units`, which must not happen while the loop runs
    // through it.
    BIBrickSet parts;
    for (BIBrick* unit : units)
        if (unit->IsSubstep() && unit->AsSubstep()->IsFigure())
            parts.insert(unit->GetPrimitives().begin(), unit->GetPrimitives().end());
    Move(parts, units, figureParts);
}

// All else stands on it: the ground plates, or the legs of a figure, however low what it holds hangs down.
void BIGeneratorDestructive::HoldBackFooting() {
    // Needs `remaining` to be filled: it tells whether the whole that is taken apart is itself a
    // figure. Only primitives are held back, so a substep that contains one of them can still be
    // chosen.
    const BIBrickSubstep* whole = engine.repository.FindSubstep(remaining);
    const unsigned group = whole && whole->IsFigure() ? GuideDesigns::HipsAndLegs : GuideDesigns::GroundPlates;
    BIBrickSet parts;
    for (BIBrick* unit : units)
        if (!unit->IsSubstep() && unit->HasMainGroup(group))
            parts.insert(unit);
    Move(parts, units, footing);
}

BIBrick* BIGeneratorDestructive::FindLoosePiece() const {
    const BIGraphList::Graphs& pieces = scene.GetGroups().GetGraphs();
    if (pieces.Size() < 2)
        return nullptr;
    // Of pieces with 40, 3 and 3 nodes the first one with 3 is taken. A piece with a brick that is
    // not in `remaining`, such as one already built, is passed over.
    const BIGraph* smallest = nullptr;
    for (const std::unique_ptr<BIGraph>& piece : pieces)
        if ((!smallest || piece->GetNodeCount() < smallest->GetNodeCount()) &&
            std::ranges::all_of(piece->GetNodes(), [&](BIBrickPrimitive* node) { return remaining.Contains(node); }))
            smallest = piece.get();
    constexpr float weight = 2;
    return smallest ? engine.repository.GetBrick(smallest->GetNodes(), weight) : nullptr;
}

// A loose piece in a room would be let down a shaft, and nobody would see it. So what stands around it comes down to
// its height first.
BIBrickSet BIGeneratorDestructive::CollectHigherAround(const BIBrick& piece) const {
    BIBrickSet higher;
    const BoundingBox& inside = piece.GetBoundingBox();
    for (const std::unique_ptr<BIGraph>& other : scene.GetGroups().GetGraphs()) {
        BoundingBox around = BoundingBox::Empty();
        for (const BIBrickPrimitive* node : other->GetNodes())
            around.Expand(node->GetBoundingBox());
        // The comparison is strict on all four sides, so the piece's own graph never counts as
        // around it. A piece from 2 to 4 lies inside a graph from 0 to 10, but not inside one from
        // 2 to 10.
        if (!(around.minimum.x < inside.minimum.x && around.maximum.x > inside.maximum.x &&
              around.minimum.z < inside.minimum.z && around.maximum.z > inside.maximum.z))
            continue;
        for (BIBrick* unit : units)
            if (unit->GetBoundingBox().maximum.y > inside.maximum.y && other->Contains(**unit->GetPrimitives().begin()))
                higher.insert(higher.end(), unit);
    }
    return higher;
}

void BIGeneratorDestructive::UpdateUnits(BIBrick& taken) {
    // Substeps stand behind all primitives.
    BasicArray<BIBrickSubstep*> broken;
    for (auto unit = units.rbegin(); unit != units.rend() && (*unit)->IsSubstep(); ++unit)
        if ((*unit)->Overlaps(taken))
            broken.PushBack((*unit)->AsSubstep());
    std::ranges::reverse(broken);

    // A primitive may be held back and still go as part of a substep, so it is erased from each
    // set, whichever has it.
    for (BIBrickPrimitive* primitive : taken.GetPrimitives()) {
        units.erase(primitive);
        figureParts.erase(primitive);
        footing.erase(primitive);
        remaining.erase(primitive);
    }
    for (BIBrickSubstep* substep : broken) {
        units.erase(substep);
        if (!substep->GetAnalyzer() || !substep->GetAnalyzer()->AreSubstepsReducible())
            continue;
        BIBrickSubstep* rest = substep->CreateReduced(taken.GetPrimitives(), engine.repository);
        // A rest that `units` has already is not listed, so the destructor doesn't set it aside on
        // account of this run.
        if (rest && units.insert(rest).second)
            reducedSubsteps.PushBack(rest);
    }
}

bool BIGeneratorDestructive::CanRemove(BIBrick& brick) const {
    return program.TestCandidate({BISituation::Removing, removed, scene}, brick);
}

void BIGeneratorDestructive::Remove(BIBrick& brick) {
    removed.PushBack(BIEvent::Brick(brick));
    scene.RemoveBricks(brick.GetPrimitives());
}

// The applied bricks stand in the scene but are never taken. Each search starts again at the last
// pending brick, so the old order is kept where it can be. For a, b, c with c blocked by b, the
// bricks go as b, c, a, and the answer is the applied events, then a, c, b. Pending steps are
// dropped.
std::optional<BIEventList> BIGeneratorDestructive::CompleteFromApplied(BIEventSpan pending, BIEventSpan applied) {
    scene.AddBricks(CollectEventPrimitives(pending));
    scene.AddBricks(CollectEventPrimitives(applied));
    BasicArray<BIBrick*> lastFirst = CollectEventBricks(pending);
    std::ranges::reverse(lastFirst);
    while (!lastFirst.IsEmpty()) {
        BIBrick** next = std::ranges::find_if(lastFirst, [&](BIBrick* brick) { return CanRemove(*brick); });
        if (next == lastFirst.end() || engine.progress.IsCancelled())
            return std::nullopt;
        Remove(**next);
        lastFirst.Erase(next);
    }
    BIEventList events;
    events.Append(applied.begin(), applied.end());
    events.Append(std::reverse_iterator(removed.end()), std::reverse_iterator(removed.begin()));
    return events;
}

// Here the order is fixed: the last brick must go first, and one that can't ends the test. The
// `further` primitives stand in the way throughout.
bool BIGeneratorDestructive::CanRemoveInOrder(BIEventSpan events, const BIPrimitiveSet& further) {
    scene.AddBricks(CollectEventPrimitives(events));
    scene.AddBricks(further);
    for (BasicArray<BIBrick*> bricks = CollectEventBricks(events); !bricks.IsEmpty(); bricks.PopBack()) {
        if (!CanRemove(*bricks.Back()))
            return false;
        Remove(*bricks.Back());
    }
    return true;
}
}
