/*
 * Takes a scene down as plain values and compares two such records, whatever the order of their
 * bricks. The constructor numbers parts and bones and notes groups and connections by these
 * numbers. PairParts then finds for each part its equal in the other record, and Matches
 * translates through these pairs before it compares bricks and connections. CanBeUndone records
 * the scene before and after an edit and holds it to these records through undo and redo.
 */
#include "Support/Editing/SceneState.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/UndoManager.h"
#include "Model/PrimitiveConnection.h"
#include "Support/SceneCheck.h"

namespace PLOQ {
// A part 1009 in a brick 1009, with the single material 21 and decoration 0, gives "brick 1009
// part 1009 21/0".
static std::string DescribeLook(const Part& part) {
    std::string look =
        "brick " + std::to_string(part.GetBrick()->GetDesignID()) + " part " + std::to_string(part.GetDesignID());
    for (unsigned face = 0; face < part.GetMaterialCount(); ++face)
        look += " " + std::to_string(part.GetMaterial(face)) + "/" + std::to_string(part.GetDecoration(face));
    return look;
}

// The path is made of indices: "0.2" is the third child of the first group at the top. So a
// changed order of groups shows as a difference.
void SceneState::AddGroup(const BrickGroup& group, const std::string& path, std::map<const Part*, std::string>& paths) {
    groups += path + " '" + std::string(group.GetName().begin(), group.GetName().end()) + "' of " +
              std::to_string(group.GetParts().Size()) + "; ";
    for (const RefPointer<Part>& part : group.GetParts())
        paths[part.Get()] = " in group " + path;
    // Children come after the group's own parts: a part that both list keeps the deeper path.
    for (unsigned i = 0; i < group.GetChildren().Size(); ++i)
        AddGroup(*group.GetChildren()[i], path + "." + std::to_string(i), paths);
}

SceneState::SceneState(const Scene& scene) {
    std::map<const Part*, std::string> paths;
    for (unsigned i = 0; i < scene.GetGroups().Size(); ++i)
        AddGroup(*scene.GetGroups()[i], std::to_string(i), paths);

    std::map<const PrimitiveElement*, Bone> bones;
    for (const RefPointer<Brick>& brick : scene.GetBricks()) {
        // Shared by all parts of the brick, as its mark: three parts that follow five others all
        // get 5.
        const unsigned first = parts.size();
        for (const RefPointer<Part>& part : brick->GetParts()) {
            PartState state{DescribeLook(*part) + paths[part.Get()], {}, first};
            for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
                // parts.size() is the index this part will have, so it must be pushed only after
                // its elements are numbered.
                bones[element.Get()] = {parts.size(), state.bones.size()};
                state.bones.push_back(element->GetWorldTransform());
            }
            parts.push_back(std::move(state));
        }
    }
    // Only now, when all bricks are numbered, since a neighbour may belong to a later one. A
    // connection without indices counts as one: fields with 0 and 4 indices make 5.
    for (const auto& [element, bone] : bones)
        for (const auto& [neighbour, connection] : element->GetConnections())
            for (const PrimitiveConnection::Connection& fields : connection->GetConnections())
                connections[{bone, bones[neighbour]}] += std::max(fields.indices.Size(), 1u);
}

// Stops at the first part without a partner, so the size of the result is the index of that part.
// Matches names it by this.
std::vector<unsigned> SceneState::PairParts(const SceneState& other) const {
    constexpr float tolerance = 0.002f;
    // Along a slant that hardly two bricks are level on.
    const auto getKey = [](const PartState& part) {
        return Vector3::Dot(part.bones.front().GetPosition(), {0.53f, 0.61f, 0.59f});
    };
    std::multimap<float, unsigned> free;
    for (unsigned i = 0; i < other.parts.size(); ++i)
        free.emplace(getKey(other.parts[i]), i);

    std::vector<unsigned> partners;
    for (const PartState& part : parts) {
        const auto isSame = [&](const auto& entry) {
            const PartState& candidate = other.parts[entry.second];
            // The look goes first, as it holds the design: std::equal reads as many bones from the
            // candidate as `part` has.
            return candidate.look == part.look &&
                   std::equal(part.bones.begin(), part.bones.end(), candidate.bones.begin(),
                              [](const Matrix3D& a, const Matrix3D& b) { return a.AlmostEqual(b, tolerance); });
        };
        // Coordinates that are each off by 0.002 move the key by at most 0.002 * (0.53 + 0.61 +
        // 0.59) = 0.00346, which lies within the 0.004 searched on either side.
        const auto end = free.upper_bound(getKey(part) + 2 * tolerance);
        const auto found = std::find_if(free.lower_bound(getKey(part) - 2 * tolerance), end, isSame);
        if (found == end)
            break;
        partners.push_back(found->second);
        // Each partner is used once, so two equal parts in one place need two over there.
        free.erase(found);
    }
    return partners;
}

testing::AssertionResult SceneState::Matches(const Scene& scene) const {
    const SceneState now(scene);
    const auto describe = [&](unsigned part) {
        const Vector3 place = parts[part].bones.front().GetPosition();
        return testing::Message() << parts[part].look << " at " << place.x << ", " << place.y << ", " << place.z;
    };
    if (now.parts.size() != parts.size())
        return testing::AssertionFailure() << now.parts.size() << " parts in place of " << parts.size();
    if (now.groups != groups)
        return testing::AssertionFailure() << "the groups are " << now.groups << "in place of " << groups;
    const std::vector<unsigned> partners = PairParts(now);
    if (partners.size() < parts.size())
        return testing::AssertionFailure() << "there is no " << describe(partners.size());
    // Numbers differ between the records, so the partner of a part is held against the partner of
    // its brick's first part.
    for (unsigned i = 0; i < parts.size(); ++i)
        if (now.parts[partners[i]].firstOfBrick != now.parts[partners[parts[i].firstOfBrick]].firstOfBrick)
            return testing::AssertionFailure() << describe(i) << " belongs to another brick";

    for (const auto& [ends, count] : connections) {
        const auto& [a, b] = ends;
        const auto found = now.connections.find({{partners[a.first], a.second}, {partners[b.first], b.second}});
        const unsigned countNow = found == now.connections.end() ? 0 : found->second;
        if (countNow != count)
            return testing::AssertionFailure() << describe(a.first) << " and " << describe(b.first) << " meet "
                                               << countNow << " times in place of " << count;
    }
    // All of ours have been found by now, so a different size means that the scene has additional
    // ones. Halved, as each is stored both ways round.
    if (now.connections.size() != connections.size())
        return testing::AssertionFailure()
               << now.connections.size() / 2 << " connections in place of " << connections.size() / 2;
    return testing::AssertionSuccess();
}

testing::AssertionResult CanBeUndone(BrickConnectSceneControl& control, const std::function<void()>& edit) {
    const Scene& scene = control.GetScene();
    const SceneState before(scene);
    edit();
    // Without a change both records would be alike, and the comparisons below would prove nothing.
    if (before.Matches(scene))
        return testing::AssertionFailure() << "the edit has changed nothing";
    const SceneState after(scene);
    // Undo, redo, undo, redo: the second round shows that a redone edit can be taken back as well.
    for (int step = 0; step < 4; ++step) {
        const bool undoes = step % 2 == 0;
        undoes ? control.GetUndoManager().Undo() : control.GetUndoManager().Redo();
        testing::AssertionResult result = (undoes ? before : after).Matches(scene);
        if (result)
            result = IsSound(scene);
        if (!result)
            return result << (undoes ? ", after undo " : ", after redo ") << step / 2 + 1;
    }
    return testing::AssertionSuccess();
}
}
