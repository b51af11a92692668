/*
 * Works out from the connections of a scene what its groups, bodies and assemblies should be, and
 * compares that with what the scene says. The constructor does all the work: CheckLists runs first
 * and fills `elements`, whose order gives each element its number, and the later checks run if it
 * found nothing wrong. CheckGroupings turns each connection into a Freedom, merges the numbers in
 * a Pieces object stage by stage, and compares after each stage. Broken rules are gathered as text
 * instead of stopping the check, and IsSound hands that text to GoogleTest.
 */
#pragma once
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidConnection.h"
#include "Model/ScenePickers.h"
#include "Physics/BaseBrickPhysicsPrimitiveElement.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsScene.h"
#include "Support/IsNear.h"
#include <map>
#include <numeric>
#include <set>
#include <sstream>
#include <vector>

// Verifies a whole scene from scratch: nothing is listed twice or forgotten, connections are mutual and join fields
// that meet, everybody agrees on where things are, and the groupings are what the connections make of them.
//
//     EXPECT_TRUE(IsSound(*scene));
namespace PLOQ {
class SceneCheck {
public:
    explicit SceneCheck(const Scene& checkedScene) : scene(checkedScene) {
        CheckLists();
        if (!faults.str().empty())
            return; // the rest relies on them
        CheckGroups();
        CheckPlaces();
        CheckConnections();
        CheckGroupings();
        CheckPicking();
    }
    std::string GetFaults() const { return faults.str(); }

private:
    static constexpr float Tolerance = 0.002f;

    void Expect(bool holds, const char* rule) {
        if (!holds)
            faults << "  not so: " << rule << '\n';
    }

    // Goes through the scene in three ways and makes them agree: down from the assemblies, along
    // the flat list of elements, and down from the bricks. The steps down also check the pointers
    // back up, so that later checks can follow them in either direction.
    void CheckLists() {
        std::vector<const PrimitiveElement*> walked;
        std::set<const HingedElement*> assemblies;
        for (const RefPointer<HingedElement>& assembly : scene.GetHingedElements()) {
            Expect(assemblies.insert(assembly.Get()).second, "an assembly is listed once");
            Expect(assembly->GetScene() == &scene, "an assembly knows its scene");
            Expect(!assembly->GetRigidElements().IsEmpty(), "an assembly has bodies");
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
                Expect(body->GetHingedElement() == assembly, "a body knows its assembly");
                Expect(!body->GetPrimitiveRigidElements().IsEmpty(), "a body has groups");
                Expect(body->GetPhysicsElement().GetUserValue() == body.Get(), "the physics knows the body");
                for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements()) {
                    Expect(group->GetRigidElement() == body, "a group knows its body");
                    Expect(!group->GetElements().IsEmpty(), "a group has elements");
                    for (const RefPointer<PrimitiveElement>& element : group->GetElements()) {
                        Expect(element->GetPrimitiveRigidElement() == group, "an element knows its group");
                        walked.push_back(element.Get());
                    }
                }
            }
        }
        for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
            elements.push_back(element.Get());
        std::sort(walked.begin(), walked.end());
        // Sorted copies are compared, as the two orders may differ; `elements` itself keeps the
        // scene's order, because its positions serve as numbers later.
        std::vector<const PrimitiveElement*> listed(elements.begin(), elements.end());
        std::sort(listed.begin(), listed.end());
        Expect(std::adjacent_find(walked.begin(), walked.end()) == walked.end(), "an element is in one group");
        Expect(walked == listed, "the scene lists the elements that its groups have");

        std::set<const Brick*> bricks;
        std::size_t elementCount = 0;
        for (const RefPointer<Brick>& brick : scene.GetBricks()) {
            Expect(bricks.insert(brick.Get()).second, "a brick is listed once");
            for (const RefPointer<Part>& part : brick->GetParts()) {
                Expect(part->GetBrick() == brick, "a part knows its brick");
                for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
                    Expect(element && element->GetPart() == part, "an element knows its part");
                    Expect(element && element->GetScene() == &scene, "all elements of a listed brick are in the scene");
                    ++elementCount;
                }
            }
        }
        // Catches an element of the scene whose brick is not listed: with 10 elements in the scene
        // and listed bricks holding 9, this fails.
        Expect(elementCount == elements.size(), "all elements belong to listed bricks");
    }

    void CheckGroups() {
        std::set<const BrickGroup*> seen;
        std::set<const Part*> grouped;
        std::vector<const BrickGroup*> open;
        for (const RefPointer<BrickGroup>& group : scene.GetGroups()) {
            Expect(!group->GetParent(), "a group at the top has no parent");
            open.push_back(group.Get());
        }
        while (!open.empty()) {
            const BrickGroup* group = open.back();
            open.pop_back();
            Expect(seen.insert(group).second, "a brick group is listed once");
            Expect(group->GetScene() == &scene, "a brick group knows its scene");
            for (const RefPointer<Part>& part : group->GetParts()) {
                Expect(part->GetGroup() == group, "a part knows its brick group");
                // It may be in no scene or in another one: parts keep their groups, for the way back.
                grouped.insert(part.Get());
            }
            for (const RefPointer<BrickGroup>& child : group->GetChildren()) {
                Expect(child->GetParent() == group, "a brick group knows its parent");
                open.push_back(child.Get());
            }
        }
        for (const PrimitiveElement* element : elements) {
            const BrickGroup* group = element->GetPart() ? element->GetPart()->GetGroup() : nullptr;
            // Three cases pass: the part has no group, its group is not in this scene, or the walk
            // above met the part in a group. That walk also checked the part's pointer to its
            // group, so the group that lists it is the right one.
            Expect(!group || group->GetScene() != &scene || grouped.contains(element->GetPart()),
                   "a part's brick group lists it");
        }
    }

    static bool Encloses(const BoundingBox& box, const BoundingBox& inner) {
        const Vector3 low = inner.minimum - box.minimum, high = box.maximum - inner.maximum;
        // Takes the smallest of the six margins. An inner box that sticks out by 0.001 on one side
        // gives -0.001 and passes; at 0.003 it fails.
        return std::min({low.x, low.y, low.z, high.x, high.y, high.z}) > -Tolerance;
    }

    void CheckPlaces() {
        for (const RefPointer<HingedElement>& assembly : scene.GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
                const auto& physicsBody = static_cast<const BaseBrickPhysicsRigidElement&>(body->GetPhysicsElement());
                Expect(physicsBody.GetScene() == &scene.GetPhysicsScene(), "the body is in the physics scene");
                Expect(
                    Encloses(body->GetBoundingBox(Element::Bounds::Kept), body->GetBoundingBox(Element::Bounds::Exact)),
                    "the box of a body holds all of it");
                for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements()) {
                    Expect(Encloses(group->GetBoundingBox(Element::Bounds::Kept),
                                    group->GetBoundingBox(Element::Bounds::Exact)),
                           "the box of a group holds all of it");
                    for (const RefPointer<PrimitiveElement>& element : group->GetElements()) {
                        const auto& shapes =
                            static_cast<const BaseBrickPhysicsPrimitiveElement&>(element->GetPhysicsElement());
                        // Where the element is within its body. The shapes are placed relative to
                        // the body, so this is compared with their local transform directly, and
                        // with the body's transform in front for the world.
                        const Matrix3D place = group->GetTransform() * element->GetTransform();
                        Expect(shapes.GetRigidElement() == &physicsBody, "an element's shapes are in its body");
                        Expect(shapes.GetLocalTransform().AlmostEqual(place, Tolerance),
                               "an element's shapes are where it is");
                        Expect(element->GetWorldTransform().AlmostEqual(body->GetTransform() * place, Tolerance),
                               "an element is where its body has it");
                    }
                }
            }
    }

    // --- Connections ---

    static Vector3 GetMeetingPoint(const ConnectionField& field, int cell) {
        // Maps the field's own frame to the world. The cell counts for planar fields alone; the
        // others give their origin whatever the number.
        const Matrix3D world = field.GetContext()->GetWorldTransformation() * field.GetTransformation();
        if (field.GetFieldType() != ConnectionField::Planar)
            return world.GetPosition();
        return world.TransformPoint(static_cast<const ConnectionFieldPlanar&>(field).GetCellPosition(cell));
    }

    void CheckConnections() {
        for (PrimitiveElement* element : elements)
            for (const auto& [neighbour, connection] : element->GetConnections()) {
                Expect(neighbour->GetScene() == &scene, "a connected element is in the scene");
                Expect(neighbour->GetConnections().Contains(element) &&
                           neighbour->GetConnections().at(element) == connection,
                       "a connection is mutual");
                Expect(connection->GetOther(element) == neighbour && connection->GetOther(neighbour) == element,
                       "a connection knows its ends");
                Expect(!connection->GetConnections().IsEmpty(), "a connection has fields");
                for (const PrimitiveConnection::Connection& pair : connection->GetConnections()) {
                    Expect(&PrimitiveElement::FromField(*pair.fieldA) == connection->GetA() &&
                               &PrimitiveElement::FromField(*pair.fieldB) == connection->GetB(),
                           "the fields are those of the elements");
                    const bool isLine = pair.fieldA->GetFieldType() == ConnectionField::Axle ||
                                        pair.fieldA->GetFieldType() == ConnectionField::Rail ||
                                        pair.fieldA->GetFieldType() == ConnectionField::Slider;
                    BasicArray<ConnectionField::ConnectionIndex> cells = pair.indices;
                    // A pair without indices is compared once, with cell 0 on both sides. Axles,
                    // rails and sliders without indices are left out, since their origins may lie
                    // apart along the common line.
                    if (cells.IsEmpty() && !isLine)
                        cells.PushBack({0, 0});
                    constexpr float leeway = 0.12f; // that the fields themselves allow
                    for (const auto& [a, b] : cells)
                        Expect(GetMeetingPoint(*pair.fieldA, a).AlmostEqual(GetMeetingPoint(*pair.fieldB, b), leeway),
                               "connected fields meet");
                }
            }
    }

    // --- Groupings ---

    // How two things can move against each other, by all that joins them, in the world.
    struct Freedom {
        std::vector<std::pair<Vector3, Vector3>> hinges; // axis and point
        std::vector<Vector3> balls, slides;
        bool isRigid = false;

        void Add(const Freedom& other) {
            hinges.insert(hinges.end(), other.hinges.begin(), other.hinges.end());
            balls.insert(balls.end(), other.balls.begin(), other.balls.end());
            slides.insert(slides.end(), other.slides.begin(), other.slides.end());
            isRigid |= other.isRigid;
        }

        // Serves both as a distance and, for unit vectors, as the sine of an angle, where 0.05 is
        // a little under 3 degrees.
        static constexpr float Near = 0.05f;
        static bool IsOnLine(const std::pair<Vector3, Vector3>& line, const Vector3& point) {
            // With a direction of unit length, the length of the cross product is the distance
            // from the line. For the line through the origin along (0, 1, 0), the point (0.03, 7,
            // 0) gives 0.03 and counts as on it.
            return Vector3::Cross(point - line.second, line.first).Length() < Near;
        }
        // The lines that it can turn about: none, one, or (told by `anyThrough`) all through one point.
        struct Axes {
            bool exist = false, anyThrough = false;
            std::pair<Vector3, Vector3> line;
        };
        // Rigid joints have no axis, nor do slides mixed with hinges or balls. Slides alone would
        // come out like a single ball, so callers look at `slides` before they rely on this.
        // Otherwise the first hinge, or two balls that lie apart, give a candidate line, and the
        // rest have to fit it.
        Axes GetAxes() const {
            Axes axes;
            if (isRigid || (!slides.empty() && !(hinges.empty() && balls.empty())))
                return axes;
            axes.exist = true;
            axes.anyThrough = hinges.empty();
            if (!hinges.empty())
                axes.line = hinges.front();
            // The first ball further than 0.05 from balls.front() fixes the line through both.
            // Balls at (0, 0, 0) and (2, 0, 0) give the axis (1, 0, 0); a third at (1, 0, 0) fits
            // it below, while one at (1, 1, 0) leaves no axis.
            for (const Vector3& ball : balls)
                if (axes.anyThrough && (ball - balls.front()).Length() > Near) {
                    Vector3 way = ball - balls.front();
                    way.Normalize();
                    axes.line = {way, balls.front()};
                    axes.anyThrough = false;
                }
            if (axes.anyThrough) {
                axes.line.second = balls.empty() ? Vector3() : balls.front();
                return axes;
            }
            for (const Vector3& ball : balls)
                axes.exist &= IsOnLine(axes.line, ball);
            // The cross product is near zero for opposite directions too, so it doesn't matter
            // which way along its axis a hinge points.
            for (const auto& hinge : hinges)
                axes.exist &=
                    IsOnLine(axes.line, hinge.second) && Vector3::Cross(hinge.first, axes.line.first).Length() < Near;
            return axes;
        }
        // Slides have to be alone and parallel: two along z can move, one along x with one along z
        // can't, and neither can a slide together with a hinge or a ball.
        bool CanMove() const {
            if (slides.empty() || isRigid)
                return GetAxes().exist;
            return hinges.empty() && balls.empty() &&
                   std::all_of(slides.begin(), slides.end(), [&](const Vector3& slide) {
                       return Vector3::Cross(slide, slides.front()).Length() < Near;
                   });
        }
        // Whether two joints have a turning axis in common. Both must have an axis at all, which
        // is not tested here. Two points share the line between them, a point has to lie on the
        // other's line, and two lines have to coincide.
        static bool Agree(const Axes& a, const Axes& b) {
            if (a.anyThrough && b.anyThrough)
                return true;
            if (a.anyThrough || b.anyThrough)
                return IsOnLine(a.anyThrough ? b.line : a.line, (a.anyThrough ? a : b).line.second);
            return IsOnLine(a.line, b.line.second) && Vector3::Cross(a.line.first, b.line.first).Length() < Near;
        }
    };

    static Freedom GetFreedom(const PrimitiveConnection& connection) {
        Freedom freedom;
        freedom.isRigid = connection.IsHeld();
        for (const PrimitiveConnection::Connection& pair : connection.GetConnections()) {
            const Matrix3D world =
                pair.fieldA->GetContext()->GetWorldTransformation() * pair.fieldA->GetTransformation();
            // Half way between the fields, or it would depend on their order where they leave each other some room.
            const auto [cellA, cellB] =
                pair.indices.IsEmpty() ? ConnectionField::ConnectionIndex() : pair.indices.Front();
            const Vector3 point = (GetMeetingPoint(*pair.fieldA, cellA) + GetMeetingPoint(*pair.fieldB, cellB)) * 0.5f;
            switch (pair.fieldA->GetFieldType()) {
            case ConnectionField::Planar:
            case ConnectionField::Axle:
                // Whether such a pair holds fast is for the field to say, from the joined cells;
                // if it doesn't, the pair turns about the Y axis of field A.
                if (pair.fieldA->IsRigidConnection(*pair.fieldB, pair.indices))
                    freedom.isRigid = true;
                else
                    freedom.hinges.push_back({world.GetAxisY(), point});
                break;
            case ConnectionField::Hinge: freedom.hinges.push_back({world.GetAxisY(), point}); break;
            case ConnectionField::Ball: freedom.balls.push_back(point); break;
            case ConnectionField::Rail: freedom.slides.push_back(-world.GetAxisZ()); break;
            // Kinds without a case here, sliders among them, count as fixed.
            default: freedom.isRigid = true;
            }
        }
        // Fields that can each move may lock one another: two parallel hinges at a distance of 1
        // have no common axis, so the connection is rigid.
        freedom.isRigid |= !freedom.CanMove();
        return freedom;
    }

    // Which pieces hang together: everybody points to one of their own, the first to itself.
    class Pieces {
    public:
        explicit Pieces(std::size_t count) : first(count) { std::iota(first.begin(), first.end(), 0); }
        std::size_t Find(std::size_t item) const {
            while (first[item] != item)
                item = first[item];
            return item;
        }
        void Join(std::size_t a, std::size_t b) {
            // The lower root becomes the root of both, so an entry is at most its own index and
            // Find comes to an end. Joining 4 with 2 and then 2 with 0 gives the chain 4, 2, 0,
            // and Find(4) returns 0.
            const std::size_t low = std::min(Find(a), Find(b));
            first[std::max(Find(a), Find(b))] = low;
        }

    private:
        std::vector<std::size_t> first;
    };

    using Pair = std::pair<std::size_t, std::size_t>;
    // Sums up the freedoms of the elements between the pieces as they are now. Connections inside
    // a piece drop out, and several between the same two pieces merge under one key, lower number
    // first. Hinges that can turn singly may lock once merged, which is why this is worked out
    // anew after each join.
    std::map<Pair, Freedom> GetJoints(const Pieces& pieces) const {
        std::map<Pair, Freedom> joints;
        for (const auto& [ends, freedom] : freedoms) {
            const std::size_t a = pieces.Find(ends.first), b = pieces.Find(ends.second);
            if (a != b)
                joints[{std::min(a, b), std::max(a, b)}].Add(freedom);
        }
        return joints;
    }

    // Joins the two pieces of one joint that can't move, by itself or because of the others in a triangle. False when
    // all of them can.
    bool JoinLocked(const std::map<Pair, Freedom>& joints, Pieces& pieces) const {
        // One join per call, as the keys in `joints` are roots and may be out of date after it.
        for (const auto& [ends, freedom] : joints)
            if (!freedom.CanMove()) {
                pieces.Join(ends.first, ends.second);
                return true;
            }
        const auto find = [&](std::size_t a, std::size_t b) { return joints.find({std::min(a, b), std::max(a, b)}); };
        // Looks for a third piece with joints to both ends. No joint has equal ends, so `third`
        // finds nothing when it is one of the two, nor when it is not a root. Triangles with a
        // slide are left alone.
        for (const auto& [ends, freedom] : joints)
            for (std::size_t third = 0; third < elements.size(); ++third) {
                const auto toFirst = find(third, ends.first), toSecond = find(third, ends.second);
                if (toFirst == joints.end() || toSecond == joints.end() || !freedom.slides.empty() ||
                    !toFirst->second.slides.empty() || !toSecond->second.slides.empty())
                    continue;
                // All three axes exist here, because the loop above found every joint movable and
                // slides are ruled out.
                const Freedom::Axes axes = freedom.GetAxes(), first = toFirst->second.GetAxes(),
                                    second = toSecond->second.GetAxes();
                // The joint stays free if its axis agrees with that of either neighbour. Three
                // parallel hinges at the corners of a triangle agree nowhere, so the two pieces
                // become one.
                if ((axes.anyThrough && first.anyThrough && second.anyThrough) || Freedom::Agree(axes, first) ||
                    Freedom::Agree(axes, second))
                    continue;
                pieces.Join(ends.first, ends.second);
                return true;
            }
        return false;
    }

    // Tests for a one-to-one match in both directions, since one map alone would miss some errors.
    // try_emplace keeps the first entry, and later elements are compared with it. Elements 0 and 1
    // in one piece but with owners X and Y fail in `owners`; in two pieces with the same owner X
    // they fail in `owned`.
    template <class GetOwner> void Compare(const Pieces& pieces, GetOwner&& getOwner, const char* rule) {
        std::map<std::size_t, const void*> owners;
        std::map<const void*, std::size_t> owned;
        bool isSame = true;
        for (std::size_t i = 0; i < elements.size(); ++i) {
            const void* owner = getOwner(*elements[i]);
            isSame &= owners.try_emplace(pieces.Find(i), owner).first->second == owner;
            isSame &= owned.try_emplace(owner, pieces.Find(i)).first->second == pieces.Find(i);
        }
        Expect(isSame, rule);
    }

    void CheckGroupings() {
        std::map<const PrimitiveElement*, std::size_t> places;
        for (std::size_t i = 0; i < elements.size(); ++i)
            places[elements[i]] = i;
        // Keeps each connection once, lower number first, the order that the keys have elsewhere.
        // A neighbour that isn't in the list would get number 0 from the map, which no `i` is
        // below.
        for (std::size_t i = 0; i < elements.size(); ++i)
            for (const auto& [neighbour, connection] : elements[i]->GetConnections())
                if (i < places[neighbour])
                    freedoms[{i, places[neighbour]}] = GetFreedom(*connection);

        // One Pieces object goes through all three stages and grows coarser, so their order
        // counts: rigid connections, then locked joints, then everything connected.
        Pieces pieces(elements.size());
        for (const auto& [ends, freedom] : freedoms)
            if (freedom.isRigid)
                pieces.Join(ends.first, ends.second);
        Compare(
            pieces, [](const PrimitiveElement& element) { return element.GetPrimitiveRigidElement(); },
            "groups are what is connected rigidly");
        // Each round that returns true joins two different pieces, so the number of pieces shrinks
        // and the loop ends.
        while (JoinLocked(GetJoints(pieces), pieces)) {
        }
        Compare(
            pieces, [](const PrimitiveElement& element) { return element.GetRigidElement(); },
            "bodies are what can't move against each other");
        CheckJoints();
        for (const auto& [ends, freedom] : freedoms)
            pieces.Join(ends.first, ends.second);
        Compare(
            pieces, [](const PrimitiveElement& element) { return element.GetRigidElement()->GetHingedElement(); },
            "assemblies are what hangs together");
    }

    // The connections between groupings gather exactly those between their elements.
    void CheckJoints() {
        for (PrimitiveElement* element : elements)
            for (const auto& [neighbour, connection] : element->GetConnections()) {
                // Follows one connection upwards, from elements to groups to bodies. Where both
                // ends share the grouping, there must be no owner at that level; where they
                // differ, the owner must have it as a member and be listed at this end. The other
                // end gets its turn when the neighbour is visited.
                PrimitiveRigidElement &a = *element->GetPrimitiveRigidElement(),
                                      &b = *neighbour->GetPrimitiveRigidElement();
                const PrimitiveRigidConnection* between = connection->GetOwner();
                if (&a == &b) {
                    Expect(!between, "a connection inside a group is not gathered");
                    continue;
                }
                Expect(between && between->GetMembers().Contains(connection.Get()) && between->GetOther(&a) == &b &&
                           a.GetConnections().Contains(&b) && a.GetConnections().at(&b) == between,
                       "a connection is gathered by that of its groups");
                if (!between)
                    continue;
                RigidElement &bodyA = *a.GetRigidElement(), &bodyB = *b.GetRigidElement();
                const RigidConnection* joint = between->GetOwner();
                if (&bodyA == &bodyB) {
                    Expect(!joint, "what joins two groups of one body is no joint");
                    continue;
                }
                Expect(joint && joint->GetMembers().Contains(const_cast<PrimitiveRigidConnection*>(between)) &&
                           joint->GetOther(&bodyA) == &bodyB && bodyA.GetConnections().Contains(&bodyB) &&
                           bodyA.GetConnections().at(&bodyB) == joint,
                       "a connection is part of the joint of its bodies");
                const PhysicsConnection* physics = joint ? joint->GetPhysicsConnection() : nullptr;
                Expect(physics && physics->GetType() == joint->GetJoint().kind &&
                           physics->GetRigidElement(PhysicsSide::A) == &joint->GetA()->GetPhysicsElement() &&
                           physics->GetRigidElement(PhysicsSide::B) == &joint->GetB()->GetPhysicsElement(),
                       "the physics has the joint");
            }
        // The loop above starts from the elements and can't see leftovers. This one starts from
        // the groupings, and finds a joint or a connection of groups that has no members left.
        for (const RefPointer<HingedElement>& assembly : scene.GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
                for (const auto& [neighbour, joint] : body->GetConnections())
                    Expect(!joint->GetMembers().IsEmpty() && neighbour->GetScene() == &scene,
                           "a joint holds something");
                for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
                    for (const auto& [neighbour, connection] : group->GetConnections())
                        Expect(!connection->GetMembers().IsEmpty() && neighbour->GetScene() == &scene,
                               "a connection of groups holds something");
            }
    }

    // --- Picking ---

    void CheckPicking() {
        Scene::PrimitiveSpherePicker::Hits hits;
        Scene::PrimitiveSpherePicker picker({{}, 1e9f}, hits); // however far a model reaches
        scene.Pick(picker);
        std::size_t next = 0;
        bool isSame = hits.Size() == elements.size();
        // Compares position by position. CheckLists has shown that this walk has as many elements
        // as the list, so with equal sizes `next` stays in range, and after a mismatch `hits` is
        // not read any more.
        for (const RefPointer<HingedElement>& assembly : scene.GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
                for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
                    for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                        isSame = isSame && hits[next++].first == element;
        Expect(isSame, "picking finds all elements, in the order of their groupings");
        // A tiny sphere at the centre of the element's bounding sphere has to hit that element.
        // Others may be hit there too, so any position among the hits will do.
        for (const PrimitiveElement* element : elements) {
            const Vector3 center = element->GetWorldTransform().TransformPoint(element->GetBoundingSphere().center);
            Scene::PrimitiveSpherePicker::Hits hitsThere;
            Scene::PrimitiveSpherePicker pickerThere({center, 0.001f}, hitsThere);
            scene.Pick(pickerThere);
            Expect(
                std::any_of(hitsThere.begin(), hitsThere.end(), [&](const auto& hit) { return hit.first == element; }),
                "an element is found where it is");
        }
    }

    const Scene& scene;
    // Not owned. The position in here is the number that Pieces and `freedoms` use.
    std::vector<PrimitiveElement*> elements;
    std::map<Pair, Freedom> freedoms; // between elements, by their places in the list
    std::ostringstream faults;
};

inline testing::AssertionResult IsSound(const Scene& scene) {
    const std::string faults = SceneCheck(scene).GetFaults();
    if (faults.empty())
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the scene is not sound:\n" << faults;
}
}
