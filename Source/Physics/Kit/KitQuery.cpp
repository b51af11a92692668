/*
 * Finds the shapes of two bodies that overlap, or would on a straight way, by narrowing down:
 * bodies by their bounds, composites through the bodies' trees, shapes by their bounds, and last
 * the parts of their outlines. Visitors answer true to go on and false to stop, and this is passed
 * up from level to level, so that a judge can end a whole query. AnyPart works the other way round
 * and stops at true. Contacts and touches share ForEachNearPair; impacts go through MeetsAny.
 */
#include "Physics/Kit/KitQuery.h"
#include "Physics/Kit/KitOverlap.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>
#include <limits>

namespace PLOQ {
using Placement = KitBody::Placement;

// Calls visit(shape of a, shape of b) for the shapes of two composites whose bounds touch, until it answers false.
// `toA` leads from b's frame to a's; a moves by `motion`, in its own frame.
template <class Visit>
static bool ForEachShapePair(const KitComposite& a, const KitComposite& b, const btTransform& toA,
                             const btVector3& motion, Visit&& visit) {
    // The swept bounds of a are brought into b's frame once, so that shapes of b out of reach cost
    // neither a transform nor the inner loop.
    KitBounds wholeA = a.GetBounds();
    wholeA.Sweep(motion);
    const KitBounds wholeAInB = wholeA.In(toA.inverse());
    for (unsigned j = 0; j < b.GetShapes().Size(); ++j) {
        const KitShape& shapeB = b.GetShapes()[j];
        if (!b.GetShapeBounds()[j].Touches(wholeAInB) || !shapeB.enabled)
            continue;
        // Instead of sweeping each shape of a forwards, the one of b is swept backwards once. With
        // a at 0 to 1 moving by 5 and b at 4 to 5, b's bounds reach from -1 to 5 and touch a.
        KitBounds reachOfB = b.GetShapeBounds()[j].In(toA);
        reachOfB.Sweep(-motion);
        for (unsigned i = 0; i < a.GetShapes().Size(); ++i)
            if (a.GetShapeBounds()[i].Touches(reachOfB) && a.GetShapes()[i].enabled && !visit(a.GetShapes()[i], shapeB))
                return false;
    }
    return true;
}

// Calls test(form of a, place, form of b, place) for all parts of two shapes, in a's frame, until it answers true.
template <class Test>
static bool AnyPart(const KitShape& a, const KitShape& b, const btTransform& toA, Test&& test,
                    KitQuery::Covered covered = KitQuery::Covered::IsGone) {
    const auto getOutline = [&](const KitShape& shape, const KitShape& other) -> const KitOutline& {
        // A switched-off shape takes part with its former outline, but not against the element
        // named as its cover. Otherwise the present outline is used; if that has no parts, nothing
        // is tested.
        const bool counts =
            covered == KitQuery::Covered::Counts && shape.covered && shape.cover != other.identity.element;
        return counts ? *shape.covered : *shape.outline;
    };
    const btTransform placeOfB = toA * b.transform;
    for (const KitOutlinePart& partA : getOutline(a, b))
        for (const KitOutlinePart& partB : getOutline(b, a))
            if (test(*partA.form, a.transform * partA.transform, *partB.form, placeOfB * partB.transform))
                return true;
    return false;
}

// By how much two places can be wrong because they were told in single precision.
static btScalar GetRoughness(const btVector3& a, const btVector3& b) {
    const auto reach = [](const btVector3& place) {
        const btVector3 size = place.absolute();
        return std::max({size.x(), size.y(), size.z()});
    };
    // With both places 1000 from the origin along an axis, this is 2000 times about 1.2e-7, or
    // 0.00024.
    return (reach(a) + reach(b)) * std::numeric_limits<float>::epsilon();
}

// Calls visit(shape of the body, other shape, btTransform to the body's composite from the other one, its frame, limit)
// for all that may touch, until it answers false.
template <class Visit>
static bool ForEachNearPair(const KitBody& body, const KitBody& other, btScalar limit, Visit&& visit) {
    const btTransform toBody = body.GetTransform().inverse() * other.GetTransform();
    return body.GetTree().ForEachPair(other.GetTree(), toBody, [&](void* ownData, void* otherData) {
        const auto &own = *static_cast<const Placement*>(ownData), &foreign = *static_cast<const Placement*>(otherData);
        if (own.composite->IsPartnerOf(*foreign.composite))
            return true;
        const btTransform frame = body.GetTransform() * own.transform;
        // Measured in world space: the relative places used below no longer show how far from the
        // origin the bodies are.
        const btScalar allowed =
            limit + GetRoughness(frame.getOrigin(), other.GetTransform()(foreign.transform.getOrigin()));
        // Read from the right: from the foreign composite to its body, on to this body, and back
        // into the own composite.
        const btTransform toOwn = own.transform.inverse() * toBody * foreign.transform;
        return ForEachShapePair(
            *own.composite, *foreign.composite, toOwn, {0, 0, 0},
            [&](const KitShape& a, const KitShape& b) { return visit(a, b, toOwn, frame, allowed); });
    });
}

bool KitQuery::ForEachContact(const KitBody& body, const KitBody& other, btScalar limit, const Judge& judge,
                              Covered covered) {
    return ForEachNearPair(
        body, other, limit,
        [&](const KitShape& a, const KitShape& b, const btTransform& toOwn, const btTransform&, btScalar allowed) {
            const auto overlaps = [&](const KitForm& formA, const btTransform& placeA, const KitForm& formB,
                                      const btTransform& placeB) {
                KitOverlap overlap;
                return FindOverlap(formA, placeA, formB, placeB, allowed, overlap);
            };
            // The judge is asked once for a pair of shapes, however many of their parts overlap,
            // because AnyPart stops at the first.
            return !AnyPart(a, b, toOwn, overlaps, covered) || judge(a, b);
        });
}

void KitQuery::ForEachTouch(const KitBody& body, const KitBody& other, btScalar limit, const TouchVisitor& visit) {
    ForEachNearPair(
        body, other, limit,
        [&](const KitShape& a, const KitShape& b, const btTransform& toOwn, const btTransform& frame,
            btScalar allowed) {
            AnyPart(
                a, b, toOwn,
                [&](const KitForm& formA, const btTransform& placeA, const KitForm& formB, const btTransform& placeB) {
                    const btTransform worldA = frame * placeA, worldB = frame * placeB;
                    KitOverlap overlap;
                    if (FindOverlap(formA, worldA, formB, worldB, allowed, overlap))
                        FindTouchPoints(formA, worldA, formB, worldB, overlap, visit);
                    // Never true, so that AnyPart runs through all parts and each overlap gives
                    // its points.
                    return false;
                },
                Covered::Counts);
            return true;
        });
}

bool KitQuery::ForEachContact(const KitBody& body, const KitWorld& world, btScalar limit, const Judge& judge,
                              Covered covered) {
    // An empty body ends the query with true before its bounds are asked for. The body itself is
    // passed over if it is in the world.
    return body.IsEmpty() || world.ForEachBody(body.GetBounds(), [&](const KitBody& other) {
        return &other == &body || ForEachContact(body, other, limit, judge, covered);
    });
}

static bool MeetsAny(const Placement& own, const KitBody& body, const btVector3& motion, const KitBody& other,
                     btScalar limit, const KitQuery::ImpactJudge& judge) {
    const btTransform frame = body.GetTransform() * own.transform;
    const btTransform toOwn = frame.inverse() * other.GetTransform();
    const btVector3 ownMotion = motion * frame.getBasis(); // turned back into the composite's frame
    KitBounds way = own.composite->GetBounds();
    way.Sweep(ownMotion);
    // The tree's answer is turned round: true from here means that the judge has ended the query.
    return !other.GetTree().ForEach(way.In(toOwn.inverse()), [&](void* otherData) {
        const auto& foreign = *static_cast<const Placement*>(otherData);
        // A test body may hold the very composite that also lies in the world, and that must not
        // block itself.
        if (own.composite == foreign.composite || own.composite->IsPartnerOf(*foreign.composite))
            return true;
        const btTransform toOwnComposite = toOwn * foreign.transform;
        return ForEachShapePair(*own.composite, *foreign.composite, toOwnComposite, ownMotion,
                                [&](const KitShape& a, const KitShape& b) {
                                    // 2 lies beyond the way, whose times end at 1, and stands for
                                    // no impact. With parts that meet at 0.6 and 0.3 the judge
                                    // gets 0.3; if none meet, 2 remains and he isn't asked.
                                    btScalar earliest = 2;
                                    AnyPart(a, b, toOwnComposite,
                                            [&](const KitForm& formA, const btTransform& placeA, const KitForm& formB,
                                                const btTransform& placeB) {
                                                btScalar time;
                                                if (FindImpact(formA, placeA, ownMotion, formB, placeB, limit, time))
                                                    earliest = std::min(earliest, time);
                                                return false;
                                            });
                                    return earliest > 1 || judge(a, b, earliest);
                                });
    });
}

bool KitQuery::ForEachImpact(const KitBody& body, const btVector3& motion, const KitBody& other, btScalar limit,
                             const ImpactJudge& judge) {
    return std::none_of(
        body.GetPlacements().begin(), body.GetPlacements().end(),
        [&](const std::unique_ptr<Placement>& own) { return MeetsAny(*own, body, motion, other, limit, judge); });
}

bool KitQuery::ForEachImpact(const KitBody& body, const btVector3& motion, const KitWorld& world, btScalar limit,
                             const ImpactJudge& judge) {
    if (body.IsEmpty())
        return true;
    // The bounds at the start alone would miss bodies that are met only further on.
    KitBounds way = body.GetBounds();
    way.Sweep(motion);
    return world.ForEachBody(
        way, [&](const KitBody& other) { return &other == &body || ForEachImpact(body, motion, other, limit, judge); });
}
}
