#pragma once
#include "Physics/Kit/KitBody.h"
#include "Physics/Kit/KitOverlap.h"
#include <functional>

namespace PLOQ {
class KitWorld;

// Finds out what a body touches, or would touch on a way. The body may be in the world or not; it never touches itself,
// and composites never touch their partners.
//
// What is found is handed to a judge, the shape of the body first. His answer false ends the query; a query answers
// whether it came to its end. Queries keep nothing outside themselves.
namespace KitQuery {
using Judge = std::function<bool(const KitShape& ofTheBody, const KitShape& other)>;
// Whether shapes that are switched off count as what they were, for all but their covers.
enum class Covered { IsGone, Counts };
// Touching bricks lie in each other by their two margins, so only what is deeper than the limit is a contact. Places in
// single precision are rough far from the origin; the limit gives way by as much.
bool ForEachContact(const KitBody& body, const KitWorld& world, btScalar limit, const Judge& judge,
                    Covered covered = Covered::IsGone);
bool ForEachContact(const KitBody& body, const KitBody& other, btScalar limit, const Judge& judge,
                    Covered covered = Covered::IsGone);

// The single points at which two bodies touch, in world space. Covered shapes count.
void ForEachTouch(const KitBody& body, const KitBody& other, btScalar limit, const TouchVisitor& visit);

// What the body gets deeper into than the limit when it moves by `motion` without turning, in no particular order; the
// time runs from 0 to 1. What is deeper from the start counts only if it gets deeper still.
using ImpactJudge = std::function<bool(const KitShape& ofTheBody, const KitShape& other, btScalar time)>;
bool ForEachImpact(const KitBody& body, const btVector3& motion, const KitWorld& world, btScalar limit,
                   const ImpactJudge& judge);
bool ForEachImpact(const KitBody& body, const btVector3& motion, const KitBody& other, btScalar limit,
                   const ImpactJudge& judge);
}
}
