/*
 * Lets the engine's producer suggest substeps and checks which ones come out and which analyzer
 * each is credited to. The substeps end up in the engine's repository, from which the second test
 * collects them again and filters out what would cut through a figure.
 */
#include "Instructions/BISubstepFilter.h"
#include "Model/BrickGroup.h"
#include "Support/Model/GeneratedModels.h"
#include "TestGuide.h"

namespace PLOQ {
using Found = std::map<std::string, std::string>; // the analyzer of each substep

static Found Produce(TestGuide& test) {
    BIEngine& engine = test.GetEngine();
    Found found;
    // Keyed by their text, the substeps can be compared without regard to the order in which they
    // are found.
    for (const BIBrick* substep :
         engine.producer.Produce(engine.repository.GetPrimitives(), engine.repository, engine.progress))
        found[Text(substep)] = substep->GetAnalyzer()->GetName();
    return found;
}

TEST(BIProducer, FindsGroupsSidesAndPieces) {
    TestGuide test(8);
    test.AddBrick({2, 2}, {5, 0, 0});
    test.AddBrick({2, 2}, {5, 1, 0});
    const auto group = [&](BrickGroup* parent, std::string_view names) {
        BasicArray<RefPointer<Part>> parts;
        // A name maps to a brick by its distance from 'a', so names have to follow the order of
        // the bricks in the scene.
        for (const char name : names)
            parts.PushBack(test.scene->GetBricks()[name - 'a']->GetParts().Front());
        return test.scene->CreateBrickGroup(parent, parts);
    };
    // The group of "cd" lies inside that of "ab", so the substep of the outer one takes in all
    // four.
    group(group(nullptr, "ab").Get(), "cd");
    group(nullptr, "eg"); // doesn't hang together
    group(nullptr, "hi"); // reaches into the other piece
    // The lower half of the tower is a side too, but the group has it first.
    EXPECT_EQ(Produce(test), (Found{{"(abcd)", "Groups"},
                                    {"(cd)", "Groups"},
                                    {"(efgh)", "Articulation"},
                                    {"(abcdefgh)", "Separation"},
                                    {"(ij)", "Separation"}}));
}

TEST(BIProducer, FindsWholeFiguresAndKeepsOtherSubstepsOutOfThem) {
    for (const unsigned design : {9031, 9032, 9033}) {
        // Standing on a ground plate.
        const RefPointer<Scene> scene = MakeScene(*MakeOnGround(design), *MakeBrickConnect());
        ASSERT_EQ(scene->GetHingedElements().Size(), 1u);
        BIProgress progress;
        BIEngine engine(*scene, progress);
        const BIPrimitiveSet& all = engine.repository.GetPrimitives();
        // The result can be dropped, because the substeps stay available in the repository.
        engine.producer.Produce(all, engine.repository, progress);
        // This pairs the ground plate with the last part of the figure. Such a substep reaches
        // into the figure without holding it whole, so the filter has to drop it.
        engine.repository.GetSubstep({*all.begin(), *all.rbegin()});
        BIBrickSet units = engine.repository.CollectAvailableWithin(all);
        FilterSubsteps(engine.repository, units);

        // One unit for each primitive and a single substep, the figure, which sorts behind them
        // and leaves out the plate.
        ASSERT_EQ(units.Size(), all.Size() + 1) << design;
        EXPECT_EQ((*units.rbegin())->GetPrimitives(), Without(all, {*all.begin()})) << design;
    }
}
}
