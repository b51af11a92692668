/*
 * Answers whether bricks have room at a place and how far they can move before they meet
 * something, and steps the world they are in. A test for room fills a body outside the world,
 * moves it to the place and asks KitQuery for contacts; the insert and hit tests come together in
 * HasRoom, and UntilCollision turns the caller's judge into the visitor that goes on or stops.
 * BeginHitTest keeps such a body, which HitTest and TerrainCastScene then only move. New solvers
 * for moving together and for anchors first end the one that is running.
 */
#include "Physics/Kit/KitPhysicsScene.h"
#include "Foundation/TimeSampler.h"
#include "Physics/Kit/KitAnchorSolver.h"
#include "Physics/Kit/KitAssembly.h"
#include "Physics/Kit/KitBrickPhysicsSimulationHingeSolver.h"
#include "Physics/Kit/KitDebugLines.h"
#include "Physics/Kit/KitMoveTogetherSolver.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsSnapshot.h"
#include "Physics/Kit/KitTransform.h"
#include <LinearMath/btTransformUtil.h>
#include <unordered_set>

namespace PLOQ {
// Without a world from the caller the scene makes a plain one, so world is set from here on.
KitPhysicsScene::KitPhysicsScene(KitGeometryList* newGeometries, std::unique_ptr<KitWorld> newWorld)
    : geometries(newGeometries), world(newWorld ? std::move(newWorld) : std::make_unique<KitWorld>()) {}

KitPhysicsScene::~KitPhysicsScene() = default;

// Everything that was put in from outside is let go while the scene is still whole, since removing
// scenery still tells the solver and the elements. The loop comes to an end because the last
// element is always found in the list and taken out.
void KitPhysicsScene::OnFinalRelease() {
    while (!scenery.IsEmpty())
        RemoveSceneryElement(scenery.Back());
    SetToolAssembly(nullptr);
    SetTargetAssembly(nullptr);
    BaseBrickPhysicsScene::OnFinalRelease();
}

void KitPhysicsScene::AddSceneryElement(PhysicsSceneryElement* newElement, const Matrix3D& transform, unsigned flags) {
    auto* element = static_cast<KitPhysicsSceneryElement*>(newElement);
    // An element belongs to one scene at a time. This also holds when it is added again to the
    // same scene, where it would otherwise stand in the list twice.
    if (element->GetScene())
        element->GetScene()->RemoveSceneryElement(element);
    scenery.PushBack(element);
    element->JoinScene(this, transform, flags);
    TellSolver(&BaseBrickPhysicsSimulationSolver::OnSceneryElementAdded, element, transform, flags);
}

void KitPhysicsScene::RemoveSceneryElement(PhysicsSceneryElement* oldElement) {
    auto* element = static_cast<KitPhysicsSceneryElement*>(oldElement);
    // The place found here is used again at the end, so neither the solver nor the element may
    // change the list in between. An element that isn't in this scene is passed over without a
    // word to the solver.
    KitPhysicsSceneryElement** place = scenery.Find(element);
    if (place == scenery.end())
        return;
    // The solver hears of it while the element still belongs to the scene; on adding, it hears of
    // it after the element has joined.
    TellSolver(&BaseBrickPhysicsSimulationSolver::OnSceneryElementRemoved, element);
    element->JoinScene(nullptr, Matrix3D::Identity(), 0);
    scenery.RemoveUnordered(place);
}

// One common bit is enough: flags of 6 count for a mask of 2. An element whose flags are 0 is
// never counted.
int KitPhysicsScene::CountSceneryElements(unsigned mask) const {
    int count = 0;
    for (const KitPhysicsSceneryElement* element : scenery)
        count += (element->GetFlags() & mask) != 0;
    return count;
}

PhysicsSceneryElement* KitPhysicsScene::FindSceneryElement(int index, unsigned mask) const {
    // The index counts only the elements that match, because it goes down only after the mask has
    // been tested. With index 1 and matches at places 0 and 2, the first match takes it to 0 and
    // the second is returned. An index that is negative or too high gives null, and a removal can
    // change which element an index means.
    for (KitPhysicsSceneryElement* element : scenery)
        if ((element->GetFlags() & mask) != 0 && index-- == 0)
            return element;
    return nullptr;
}

// Serves both the tool and the target; place is the member that remembers the assembly. The scene
// keeps a bare pointer and goes through the old assembly's bodies when it is replaced, so an
// assembly must live until another one or null has been set.
void KitPhysicsScene::SetAssembly(KitAssembly*& place, KitAssembly* assembly, unsigned flags) {
    // Setting the same one again must not add its bodies to the world a second time.
    if (assembly == place)
        return;
    if (place)
        for (KitBody* body : place->bodies)
            world->Remove(*body);
    place = assembly;
    if (!assembly)
        return;
    // The flags are set before the bodies enter the world. UntilCollision reads them from the
    // shapes, and where they aren't 0 a contact counts without the judge being asked.
    for (KitComposite* composite : assembly->composites)
        composite->SetSceneryFlags(flags);
    for (KitBody* body : assembly->bodies)
        world->Add(*body);
}

// Goes on as long as contacts don't count. Only bricks can be connected, so only between them is there anything to ask.
static auto UntilCollision(PhysicsCollisionCallback* callback) {
    // True means go on to the next contact, false ends the query, which then answers false itself.
    // Without a callback the first contact ends it.
    return [callback](const KitShape& tested, const KitShape& other) {
        return callback && tested.sceneryFlags == 0 && other.sceneryFlags == 0 &&
               callback->TestContact(tested.identity, other.identity) != PhysicsCollisionCallback::Collision;
    };
}

// There is no room at a place that is none.
static bool IsSomewhere(const KitBody& body) {
    // An empty body has no bounds to look at and passes. Anything else must have finite ones,
    // which a transform with a NaN in it wouldn't give.
    return body.IsEmpty() || body.GetBounds().AreFinite();
}

static btScalar GetAllowedDepth(const PhysicsCollisionCallback* callback) {
    // A contact has to be deeper than this to be reported. A judge can widen the limit by its
    // leeway; without one it is the world's own.
    return KitWorld::TouchingDepth + (callback ? callback->GetLeeway() : 0);
}

bool KitPhysicsScene::HasRoom(const KitBody& probe, PhysicsCollisionCallback* callback) const {
    // A covered knob comes back when its cover is taken off. Whether its place is free is for a judge to say.
    return IsSomewhere(probe) &&
           KitQuery::ForEachContact(probe, *world, GetAllowedDepth(callback), UntilCollision(callback),
                                    callback ? KitQuery::Covered::Counts : KitQuery::Covered::IsGone);
}

bool KitPhysicsScene::TestInsertPrimitiveElements(unsigned count, PhysicsPrimitiveElement* const* elements,
                                                  const Matrix3D* const* transforms, PhysicsCollisionCallback* callback,
                                                  PhysicsProgressCallback* progress) {
    const OneThreadInside::Visit visit(inside);
    if (count == 0)
        return true;
    // The running solver is ended before the world is asked. An empty request has already been
    // answered with true and leaves the solver running.
    EndSolver(false);
    static TimeSampler sampler(u"KitPhysicsScene::TestInsertPrimitiveElements");
    sampler.Restart();
    const bool fits = InsertOneByOne(count, elements, transforms, callback, progress);
    sampler.AddSample();
    return fits;
}

// Tests each element against the world and against those accepted before it, which are gathered in
// a body of their own because the world must stay as it is. The first that doesn't fit ends the
// test with false.
bool KitPhysicsScene::InsertOneByOne(unsigned count, PhysicsPrimitiveElement* const* elements,
                                     const Matrix3D* const* transforms, PhysicsCollisionCallback* callback,
                                     PhysicsProgressCallback* progress) const {
    KitBody probe, inserted;
    inserted.Reserve(count);
    for (unsigned i = 0; i < count; ++i) {
        const KitComposite& composite = static_cast<KitPhysicsPrimitiveElement*>(elements[i])->GetComposite();
        const btTransform place = ToKitTransform(*transforms[i]);
        probe.Clear();
        probe.Add(composite, btTransform::getIdentity());
        probe.SetTransform(place);
        // Asked anew each time, not once in advance, since the judge may make up its mind only
        // while it is shown the contacts.
        const auto isOutOfTheWay = [&] { return callback && callback->IsOutOfTheWay(*elements[i]); };
        // What else it would touch is of no interest once it stays out.
        const auto goesOn = [&](const KitShape& tested, const KitShape& other) {
            return UntilCollision(callback)(tested, other) && !isOutOfTheWay();
        };
        // Staying out of the way excuses an element only from those inserted with it, not from
        // what is in the world. The second query stops either at a collision or because the
        // element stays out, so the judge is asked once more to tell the two apart.
        if (!HasRoom(probe, callback) ||
            (!KitQuery::ForEachContact(probe, inserted, GetAllowedDepth(callback), goesOn) && !isOutOfTheWay()))
            return false;
        // When the caller breaks off, the answer is true, but it speaks only for the elements up
        // to this one.
        if (progress && !progress->Report(i, count))
            return true;
        // Later elements aren't tested against one that stays out. If 1 overlaps 0 and gives way,
        // 2 is tested against 0 alone.
        if (!isOutOfTheWay())
            inserted.Add(composite, place);
    }
    return true;
}

// The other scene's own coordinates become those of the body, so that moving the body moves the
// whole scene. An element at x = 1 in a rigid element at x = 3 gets to 4, and to 14 once the body
// is set to x = 10. The places are worked out here once. The other scene must be one of the kit's,
// as the casts take that for granted.
std::unique_ptr<KitPhysicsScene::Probe> KitPhysicsScene::MakeProbe(const PhysicsScene& other) {
    auto probe = std::make_unique<Probe>();
    for (const BaseBrickPhysicsRigidElement* rigid :
         static_cast<const BaseBrickPhysicsScene&>(other).GetRigidElements()) {
        const btTransform place = ToKitTransform(rigid->GetTransform());
        for (BaseBrickPhysicsPrimitiveElement* element : rigid->GetPrimitiveElements()) {
            probe->elements.PushBack(element);
            probe->body.Add(static_cast<KitPhysicsPrimitiveElement*>(element)->GetComposite(),
                            place * ToKitTransform(element->GetLocalTransform()));
        }
    }
    return probe;
}

bool KitPhysicsScene::TestInsertScene(PhysicsScene* other, const Matrix3D& transform,
                                      PhysicsCollisionCallback* callback) {
    const OneThreadInside::Visit visit(inside);
    EndSolver(false);
    const std::unique_ptr<Probe> probe = MakeProbe(*other);
    probe->body.SetTransform(ToKitTransform(transform));
    // A scene without any shapes is refused, whereas TestInsertPrimitiveElements accepts an empty
    // request.
    return !probe->body.IsEmpty() && HasRoom(probe->body, callback);
}

bool KitPhysicsScene::TouchesSomething(BaseBrickPhysicsRigidElement* element, PhysicsCollisionCallback* callback,
                                       double limit) const {
    const OneThreadInside::Visit visit(inside);
    const KitBody& body = GetBody(element);
    // The limit is taken as it is, without the judge's leeway. A body that is nowhere counts as
    // touching, and covered knobs count with or without a judge.
    return !IsSomewhere(body) ||
           !KitQuery::ForEachContact(body, *world, limit, UntilCollision(callback), KitQuery::Covered::Counts);
}

// True means that something collides. Each group is tested as a whole against all bodies outside
// it, other groups included, and no judge is asked.
bool KitPhysicsScene::CheckCollision(const BasicArray<ActiveRigidElement>& groups) {
    const OneThreadInside::Visit visit(inside);
    for (const ActiveRigidElement& group : groups) {
        // They have moved as one, and stand to each other as they were put, which may be flush.
        std::unordered_set<const KitBody*> together{&GetBody(group.element)};
        for (const TransformedElement& attached : group.attached)
            together.insert(&GetBody(attached.element));
        const auto hasRoom = [&](const KitBody* body) {
            const auto isClear = [&](const KitBody& other) {
                // The set holds the tested body too, so this also keeps it from being tested
                // against itself.
                return together.contains(&other) ||
                       KitQuery::ForEachContact(*body, other, SolvedTouchingDepth, UntilCollision(nullptr),
                                                KitQuery::Covered::Counts);
            };
            // The bounds pick the bodies that are worth a closer look. An empty body has none to
            // pick by and always has room.
            return IsSomewhere(*body) && (body->IsEmpty() || world->ForEachBody(body->GetBounds(), isClear));
        };
        if (!std::all_of(together.begin(), together.end(), hasRoom))
            return true;
    }
    return false;
}

bool KitPhysicsScene::BeginHitTest(PhysicsScene* other) {
    const OneThreadInside::Visit visit(inside);
    EndSolver(false);
    // Building the body is the costly part, so it is done once here and HitTest only moves it. A
    // hit test that is still open is replaced.
    hitTest = MakeProbe(*other);
    return !hitTest->body.IsEmpty();
}

bool KitPhysicsScene::HitTest(const Matrix3D& transform, PhysicsCollisionCallback* callback) {
    const OneThreadInside::Visit visit(inside);
    // Without a BeginHitTest there is nothing that could collide.
    if (!hitTest)
        return true;
    static TimeSampler sampler(u"KitPhysicsScene::HitTest");
    sampler.Restart();
    hitTest->body.SetTransform(ToKitTransform(transform));
    const bool fits = HasRoom(hitTest->body, callback);
    sampler.AddSample();
    return fits;
}

bool KitPhysicsScene::EndHitTest() {
    // Lets go of the other scene's elements too, which the probe has kept alive. It does no harm
    // when no hit test is open.
    hitTest.reset();
    return true;
}

btScalar KitPhysicsScene::FindTerrain(const KitBody& probe, const btVector3& way) const {
    // Parts of the way run from 0 to 1, so 2 stands for no terrain at all.
    btScalar nearest = 2;
    const auto look = [&](const KitBody& terrain) {
        KitQuery::ForEachImpact(probe, way, terrain, 0, [&](const KitShape&, const KitShape&, btScalar time) {
            nearest = btMin(nearest, time);
            // Goes on after every impact and keeps the smallest time, so the order in which they
            // are reported doesn't matter.
            return true;
        });
    };
    for (const KitPhysicsSceneryElement* element : scenery)
        if ((element->GetFlags() & (Target | Terrain)) != 0)
            look(element->GetBody());
    // The target assembly isn't in the scenery list and has to be looked at separately. The tool
    // is left out.
    if (target)
        for (const KitBody* body : target->bodies)
            look(*body);
    return nearest;
}

// Makes a body of one tiny round form and sends it along the way. Each local points to the one
// before it, from the form through the outline and the composite to the body, so all of them must
// last until the query is done.
btScalar KitPhysicsScene::FindTerrain(const btVector3& from, const btVector3& way) const {
    KitForm point;
    point.kind = KitForm::Kind::Round;
    point.radius = 0.0002; // a point without any size has nothing to get into the ground with
    KitOutline outline;
    outline.PushBack({&point, btTransform::getIdentity()});
    KitComposite composite(nullptr);
    composite.Add({&outline, btTransform::getIdentity(), {}}, point.GetBounds());
    KitBody probe;
    probe.Add(composite, btTransform(btMatrix3x3::getIdentity(), from));
    return FindTerrain(probe, way);
}

bool KitPhysicsScene::TerrainCastScene(const Matrix3D& transform, const Vector3& goal, float& distance, Cast cast) {
    const OneThreadInside::Visit visit(inside);
    const btVector3 from = ToKitVector(transform.GetPosition()), way = ToKitVector(goal) - from;
    // Stays at 2, which is no hit, when a cast other than a ray comes without an open hit test.
    btScalar part = 2;
    if (cast == Cast::Ray) {
        part = FindTerrain(from, way);
    } else if (hitTest) {
        // The body keeps the rotation of the transform and moves in a straight line; the goal is
        // where its origin would end up.
        hitTest->body.SetTransform(ToKitTransform(transform));
        part = FindTerrain(hitTest->body, way);
    }
    const bool hits = part <= 1;
    // A ray that hits nothing leaves the distance alone, while a hit test always sets it, to the
    // whole way if nothing is there. With a way of 10, a part of 0.25 gives 2.5 and a part of 2
    // gives 10.
    if (hits || cast == Cast::HitTest)
        distance = static_cast<float>(way.length() * btMin(part, 1.0));
    return hits;
}

bool KitPhysicsScene::TestCastPrimitiveElement(PhysicsPrimitiveElement* castElement, const Vector3& goal,
                                               PhysicsCollisionCallback* callback) {
    const OneThreadInside::Visit visit(inside);
    EndSolver(false);
    const auto* element = static_cast<const KitPhysicsPrimitiveElement*>(castElement);
    const BaseBrickPhysicsRigidElement* rigid = element->GetRigidElement();
    const btTransform local = ToKitTransform(element->GetLocalTransform());
    KitBody probe;
    // Added without an offset, so that the body's origin is that of the element and the way to the
    // goal can be measured from it. An element without a rigid element has its local transform
    // taken as its place in the scene.
    probe.Add(element->GetComposite(), btTransform::getIdentity());
    probe.SetTransform(rigid ? ToKitTransform(rigid->GetTransform()) * local : local);
    return KitQuery::ForEachImpact(probe, ToKitVector(goal) - probe.GetTransform().getOrigin(), *world,
                                   KitWorld::TouchingDepth,
                                   [goOn = UntilCollision(callback)](const KitShape& tested, const KitShape& other,
                                                                     btScalar) { return goOn(tested, other); });
}

void KitPhysicsScene::SetElementTolerance(bool shrunk) {
    // This reaches every geometry in the list, not just those in this scene. Inflate starts from
    // the present size: a sphere of radius 0.4 goes to 0.393, and to 0.386 if it is shrunk again,
    // while one of 0.005 stays as it is because nothing would be left. ResetInflation goes
    // straight back to the created size.
    if (shrunk)
        geometries->Inflate(-0.007f);
    else
        geometries->ResetInflation();
}

RefPointer<PhysicsSnapshot> KitPhysicsScene::CreateSnapshot(PhysicsRigidElement* const* elements, unsigned count) {
    return new KitPhysicsSnapshot(*this, elements, count);
}

void KitPhysicsScene::ApplySnapshot(PhysicsSnapshot* snapshot) {
    // The snapshot must be one that CreateSnapshot has made, as the cast doesn't check.
    static_cast<KitPhysicsSnapshot*>(snapshot)->Restore();
}

void KitPhysicsScene::SetGravity(const Vector3& gravity) {
    // A value that isn't finite would spread to the speed and place of whatever falls, so the old
    // gravity stays.
    if (std::isfinite(gravity.Length()))
        world->SetGravity(ToKitVector(gravity));
}

void KitPhysicsScene::StepPhysics(float seconds) {
    const OneThreadInside::Visit visit(inside);
    // Written this way round so that NaN is turned away as well.
    if (!(seconds > 0))
        return;
    // In long steps what falls would sink in. Bricks don't make up for the time in which the program stood still.
    constexpr float usual = 1 / 60.0f, longest = 0.1f;
    const float whole = Min(seconds, longest);
    // The 0.01 keeps rounding from adding a step when the time is just a multiple of the usual
    // one. 1/60 s gives one step, 0.02 s gives two of 0.01 s, and 0.5 s is cut to 0.1 s and gives
    // six. Below about 0.00017 s the count is 0 and nothing moves.
    const int count = static_cast<int>(std::ceil(whole / usual - 0.01f));
    for (int i = 0; i < count; ++i)
        world->Step(whole / count, KitWorld::Touching::Pushes);
}

// The whole world takes the step, but only the given elements lose their old speed and get a new
// one from the way they went. The time must be above 0, since the way is divided by it: 2 units in
// 0.5 s make a speed of 4.
void KitPhysicsScene::StepWithoutMomentum(const BasicArray<BaseBrickPhysicsRigidElement*>& elements, btScalar seconds,
                                          KitWorld::Touching touching) {
    const OneThreadInside::Visit visit(inside);
    std::vector<btTransform> before;
    for (BaseBrickPhysicsRigidElement* element : elements) {
        GetBody(element).Stop();
        before.push_back(GetBody(element).GetTransform());
    }
    world->Step(seconds, touching);
    for (unsigned i = 0; i < elements.Size(); ++i) {
        KitBody& body = GetBody(elements[i]);
        btVector3 linear, angular;
        // The places before are in the order of the elements, so both lists go by the same index.
        btTransformUtil::calculateVelocity(before[i], body.GetTransform(), seconds, linear, angular);
        body.SetVelocity(linear, angular);
    }
}

void KitPhysicsScene::ThawElement(BaseBrickPhysicsRigidElement* element) {
    GetBody(element).SetControl(KitBody::Control::Free);
}

void KitPhysicsScene::HoldElement(BaseBrickPhysicsRigidElement* element) {
    GetBody(element).SetControl(KitBody::Control::Held);
}

void KitPhysicsScene::SimulateElement(BaseBrickPhysicsRigidElement* element) {
    // Carried is a control of its own; the one that sets a body free is ThawElement.
    GetBody(element).SetControl(KitBody::Control::Carried);
}

RefPointer<BaseBrickPhysicsBaseHingeSolver>
KitPhysicsScene::CreateHingeManualSolver(BaseBrickPhysicsConnectionHelper* helper, PhysicsSide side,
                                         const BasicArray<ActiveRigidElement>& groups,
                                         const BasicArray<BaseBrickPhysicsConnectionHelper*>& chain) {
    return new KitBrickPhysicsManualHingeSolver(*this, helper, side, groups, chain);
}

RefPointer<BaseBrickPhysicsBaseHingeSolver>
KitPhysicsScene::CreateHingeSimulateSolver(BaseBrickPhysicsConnectionHelper* helper, PhysicsSide side,
                                           const BasicArray<ActiveRigidElement>& groups,
                                           const BasicArray<BaseBrickPhysicsConnectionHelper*>& chain) {
    return new KitBrickPhysicsSimulationHingeSolver(*this, helper, side, groups, chain);
}

// Whether it names an element of the scene with an axis to bring it together by. If so, both directions get in order.
static bool CompleteEnd(const KitPhysicsScene& scene, PhysicsJointEnd& end) {
    const auto* element = static_cast<const BaseBrickPhysicsRigidElement*>(end.element);
    // The lengths are added up so that one test finds a NaN or an infinity in any of the three
    // vectors.
    const float length = end.axis.Length(), reach = end.position.Length() + end.reference.Length();
    if (!element || element->GetScene() != &scene || !(length > Epsilon) || !std::isfinite(length + reach))
        return false;
    end.axis.Normalize();
    // Takes out the part along the axis, which must have length 1 by now. With the axis (0, 1, 0),
    // a reference of (3, 4, 0) becomes (3, 0, 0) and then (1, 0, 0). One that is missing or runs
    // along the axis leaves nothing, and any perpendicular takes its place.
    end.reference -= end.axis * Vector3::Dot(end.axis, end.reference);
    if (end.reference.Length() < Epsilon)
        end.reference = Vector3::AnyPerpendicular(end.axis);
    end.reference.Normalize();
    return true;
}

RefPointer<MoveTogetherPhysicsSolver> KitPhysicsScene::MoveTogether(const PhysicsJointEnd& a, const PhysicsJointEnd& b,
                                                                    PhysicsCollisionCallback* callback,
                                                                    const PhysicsGeometryIdentifier* exempt,
                                                                    int exemptCount,
                                                                    PhysicsSolverCallback* solverCallback) {
    // The old solver is ended before the ends are checked, so it is gone even when the answer is
    // null.
    EndSolver(false);
    PhysicsJointEnd endA = a, endB = b;
    if (!CompleteEnd(*this, endA) || !CompleteEnd(*this, endB) || a.element == b.element)
        return nullptr;
    // Asks the ends as they were given. The copies have a reference in any case by now, as
    // CompleteEnd makes one up where it is missing, and a made-up one must not restrict the turn.
    const bool hasReferences = a.reference.Length() > Epsilon && b.reference.Length() > Epsilon;
    const RefPointer<KitMoveTogetherSolver> made(new KitMoveTogetherSolver(
        *this, endA, endB, hasReferences ? KitMoveTogetherHinge::Turn::Quarter : KitMoveTogetherHinge::Turn::Any,
        callback, exempt, exemptCount, solverCallback));
    SetSolver(made.Get());
    return made;
}

RefPointer<AnchorPhysicsSolver> KitPhysicsScene::CreateAnchorSolver(AnchorPhysicsSolverCallback* callback) {
    EndSolver(false);
    const RefPointer<KitAnchorSolver> made(new KitAnchorSolver(*this, callback));
    SetSolver(made.Get());
    return made;
}

RefPointer<PhysicsSceneDebugInfo> KitPhysicsScene::GetDebugInfo() {
    // Each call gives a new object with lines gathered from the world at that time.
    const RefPointer<SimplePhysicsSceneDebugInfo> info(new SimplePhysicsSceneDebugInfo);
    AddDebugLines(*world, info->lines);
    return info;
}
}
