/*
 * Loads a stored scene into a live one with physics and turns what goes wrong into text.
 * FaultFinder listens during the load, learns which live brick came from which line, and gathers
 * the faults. Bricks that the load hands back are added next, and only a scene without faults so
 * far is searched for loose pieces.
 */
#include "ModelCheck.h"
#include "Foundation/TimeSampler.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Model/SceneLoading.h"
#include "Model/SceneMaps.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include <algorithm>
#include <set>

namespace PLOQ {
namespace {
// LineOf works only for bricks that have passed through AcceptBrick, as that is where a live brick
// is tied to its line.
class FaultFinder : public Scene::LoadCallback, public Scene::CollisionReporter {
public:
    explicit FaultFinder(const BrickLines& newLines) : lines(newLines) {}

    bool AcceptBrick(const StorageScene2::Brick& record, Brick& brick) override {
        // Throws if the stored brick has no entry, so the lines must cover every brick of the
        // model.
        linesOfBricks[&brick] = lines.at(&record);
        return true;
    }
    bool Progress(int) override { return true; }
    void OnCollision(const PhysicsGeometryIdentifier& other, const PhysicsGeometryIdentifier& rejected) override {
        Add(LineOf(rejected) + ": bumps into the brick of " + LineOf(other));
    }
    void OnCollisionOfRejected(const PhysicsGeometryIdentifier&, const PhysicsGeometryIdentifier&) override {}

    // The set drops repeats, such as two bricks that touch with several shapes, while the string
    // keeps the faults in the order they were found.
    void Add(const std::string& fault) {
        if (told.insert(fault).second)
            faults += fault + '\n';
    }
    const std::string& LineOf(const Brick& brick) const { return linesOfBricks.at(&brick); }

    std::string faults;

private:
    const std::string& LineOf(const PhysicsGeometryIdentifier& shape) const {
        return LineOf(*PrimitiveElement::FromPhysics(*shape.element).GetPart()->GetBrick());
    }

    // Only a reference, so the map must outlive the finder.
    const BrickLines& lines;
    std::map<const Brick*, std::string> linesOfBricks;
    std::set<std::string> told;
};
}

std::string FindFaults(const StorageScene2& model, const BrickLines& lines, const BrickDatabase& database) {
    TimeSampler::SamplingEnabled = false;
    const RefPointer<BrickPhysics> physics = CreateKitBrickPhysics();
    const RefPointer<BrickConnect> brickConnect(new BrickConnect(physics.Get()));
    const RefPointer<Scene> scene = brickConnect->NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    FaultFinder finder(lines);
    // The finder is passed twice because it plays both parts, load callback and collision
    // reporter.
    scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, database, &finder, &finder);
    for (const RefPointer<StorageScene2::Brick>& brick : unbuilt)
        finder.Add(lines.at(brick.Get()) + ": the catalogue can't build this brick");
    // Left out once a collision or an unbuildable brick has been told, so this less exact message
    // comes only when there is nothing better to say.
    if (finder.faults.empty())
        for (const RefPointer<StorageScene2::Brick>& brick : unplaced)
            finder.Add(lines.at(brick.Get()) + ": this brick can't be connected there");
    if (!finder.faults.empty())
        return finder.faults; // only what is whole can be asked whether it hangs together
    const auto pieceOf = [](const PrimitiveElement& element) { return element.GetRigidElement()->GetHingedElement(); };
    // Counts the elements of each hinged piece. Elements that share a piece hang together, if only
    // by hinges.
    std::map<const HingedElement*, int> sizes;
    for (const RefPointer<PrimitiveElement>& element : scene->GetPrimitiveElements())
        ++sizes[pieceOf(*element)];
    const auto isSmaller = [](const auto& a, const auto& b) { return a.second < b.second; };
    // In an empty scene this is the end of the map, but then the loop below has no element either
    // and never looks at it.
    const auto largest = std::max_element(sizes.begin(), sizes.end(), isSmaller);
    // The largest piece counts as the model. With pieces of 10 and 2 elements, the bricks of the 2
    // are told, each line once.
    for (const RefPointer<PrimitiveElement>& element : scene->GetPrimitiveElements())
        if (pieceOf(*element) != largest->first)
            finder.Add(finder.LineOf(*element->GetPart()->GetBrick()) + ": nothing joins this brick with the model");
    return finder.faults;
}
}
