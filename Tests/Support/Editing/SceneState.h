#pragma once
#include "Foundation/Matrix3D.h"
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <set>
#include <vector>

namespace PLOQ {
class BrickConnectSceneControl;
class BrickGroup;
class Part;
class Scene;

// All that the history promises to bring back, and a file to keep: bricks, looks, places, connections, and the tree of
// groups in its order. Not the order of bricks, and neither selection nor hiding. It refers to no object of the scene.
//
//     const SceneState before(scene);
//     ...
//     EXPECT_TRUE(before.Matches(scene));
class SceneState {
public:
    explicit SceneState(const Scene& scene);
    testing::AssertionResult Matches(const Scene& scene) const;

private:
    struct PartState {
        std::string look; // designs, materials, decorations, and the way to its group
        std::vector<Matrix3D> bones;
        unsigned firstOfBrick;
    };
    using Bone = std::pair<unsigned, unsigned>; // the part, and the bone in it

    void AddGroup(const BrickGroup& group, const std::string& path, std::map<const Part*, std::string>& paths);
    // For each of our parts, the other one's. Shorter when one has none.
    std::vector<unsigned> PairParts(const SceneState& other) const;

    std::vector<PartState> parts;
    std::map<std::pair<Bone, Bone>, unsigned> connections; // how many cells or fields meet; both ways round
    std::string groups;
};

// Makes the edit, which must change the scene as one step of the history; undoes it and redoes it twice, and compares
// the whole scene each time. The edit stands afterwards.
testing::AssertionResult CanBeUndone(BrickConnectSceneControl& control, const std::function<void()>& edit);
}
