/*
 * Checks what a part stores for each of its faces and how far a selection of parts spreads.
 * Materials and decorations are set on parts of small made-up designs and read back, once also
 * from the knobs, which carry flags for the look of their part. The selection test builds two
 * bricks of two parts each, ties them together by nested groups and expands a single part under
 * different options.
 */
#include "Catalogue/BrickDatabase.h"
#include "Model/BrickGroup.h"
#include "Model/PartSelection.h"
#include "Support/MemoryFolder.h"
#include "Support/TestScene.h"

namespace PLOQ {
constexpr unsigned Red = 21, Black = 26, Clear = 40;

TEST(Part, FacesTakeTheirMaterialsTogether) {
    using List = BasicArray<unsigned>;
    // Each entry names the face that leads the face at that index, so faces 0 and 1 are led by 0,
    // and faces 2 and 3 by 2.
    const List none, pairs{0, 0, 2, 2}; // two faces that follow the body, and two that go together
    const struct {
        const char* name;
        List leaders;
        std::function<void(Part&)> change;
        // What is stored, where 0 means that the face has no material of its own. With `pairs`,
        // setting face 1 to Red changes the body and leaves face 1 at 0, while setting face 3
        // gives Red to both 2 and 3. In the list {Red, 0, Red, Black} the 0 does not clear the
        // body, and Black overrides Red for the last two faces.
        List stored;
    } cases[] = {
        {"each on its own", none, [](Part& part) { part.SetMaterial(2, Red); }, {1, 0, Red, 0}},
        {"follows the body", pairs, [](Part& part) { part.SetMaterial(1, Red); }, {Red, 0, 0, 0}},
        {"the body never loses its own", pairs, [](Part& part) { part.SetMaterial(1, 0); }, {1, 0, 0, 0}},
        {"go together", pairs, [](Part& part) { part.SetMaterial(3, Red); }, {1, 0, Red, Red}},
        {"a list, its last of each kind",
         pairs,
         [](Part& part) { part.SetMaterials({Red, 0, Red, Black}); },
         {Red, 0, Black, Black}},
        {"a short list", none, [](Part& part) { part.SetMaterials({Red}); }, {Red, 0, 0, 0}},
        {"a long list", none, [](Part& part) { part.SetMaterials({Red, 0, 0, 0, Black}); }, {Red, 0, 0, 0}},
    };
    TestScene test;
    for (const auto& c : cases) {
        const RefPointer<Primitive> design = MakeDesign(1, {0, 0, 0, 1, 1, 1}, {});
        design->faceCount = 4;
        design->subMaterialRedirectLookupTable = c.leaders;
        const RefPointer<Part> part = test.brickConnect->CreatePart(design.Get());
        // Every case starts from {1, 0, 0, 0}, which is why 1 remains wherever the body is not
        // touched.
        part->SetMaterials({1});
        c.change(*part);
        EXPECT_EQ(part->GetMaterials(), c.stored) << c.name;
        // Face 1 is stored as 0 in every row, so it must show the material of the body.
        EXPECT_EQ(part->GetMaterial(1), c.stored[0]) << c.name << ": a face without its own has that of the body";
    }
}

TEST(Part, KnobsLookLikeTheirPart) {
    MemoryFolder folder;
    const RefPointer<BrickDatabase> database(new BrickDatabase(folder.Get()));
    const RefPointer<Primitive> design(new Primitive(*GetBrickDesign({2, 2})));
    design->database = database.Get();
    TestScene test;
    const RefPointer<Brick> brick = test.MakeBrick(design.Get());
    const auto getFlags = [&] {
        const ConnectionField& field = *GetElement(*brick).GetFields().Front();
        // The cast is unchecked and relies on the first field of a brick design being a planar
        // one. The mask drops the other flags of the cell, which do not matter here.
        return static_cast<const ConnectionFieldPlanar&>(field).GetCells().Front().flags &
               (ConnectionPoint::IsTransparent | ConnectionPoint::IsHidden);
    };
    const auto expect = [&](const char* name, unsigned flags) { EXPECT_EQ(getFlags(), flags) << name; };
    Part& part = brick->GetPart(0);
    expect("new", 0);
    part.SetMaterial(0, Clear);
    expect("transparent", ConnectionPoint::IsTransparent);
    brick->SetHidden(true);
    expect("hidden as well", ConnectionPoint::IsTransparent | ConnectionPoint::IsHidden);
    // The material changes while the brick is still hidden, so each flag must be cleared by its
    // own cause.
    part.SetMaterial(0, Black);
    brick->SetHidden(false);
    expect("opaque and shown again", 0);
}

TEST(Part, DecorationsGoByFace) {
    TestScene test;
    const RefPointer<Primitive> design = MakeDesign(1, {0, 0, 0, 1, 1, 1}, {});
    design->faceCount = 3;
    const RefPointer<Part> part = test.brickConnect->CreatePart(design.Get());
    // With three faces the fourth entry is dropped. A shorter list fills up with 0, and a face
    // beyond the end reads as 0 too.
    part->SetDecorations({0, 521, 522, 523});
    EXPECT_EQ(part->GetDecorations(), (BasicArray<unsigned>{0, 521, 522}));
    part->SetDecorations({0, 521});
    EXPECT_EQ(part->GetDecorations(), (BasicArray<unsigned>{0, 521, 0}));
    EXPECT_EQ(part->GetDecoration(7), 0u);
}

TEST(PartSelection, ReachesAsFarAsAsked) {
    TestScene test;
    const auto makeBrick = [&](unsigned design, std::vector<unsigned> partDesigns) {
        const RefPointer<Brick> brick = test.brickConnect->CreateBrick(design);
        for (const unsigned partDesign : partDesigns) {
            const RefPointer<Primitive> primitive = MakeDesign(partDesign, {0, 0, 0, 1, 1, 1}, {});
            const RefPointer<Part> part = test.brickConnect->CreatePart(primitive.Get());
            // The part must be in its brick and have an element of its own before the groups are
            // made.
            part->SetBrick(brick.Get());
            test.brickConnect->CreatePrimitiveElement(primitive.Get(), 0, {})->SetPart(part.Get());
        }
        return brick;
    };
    // A figure that lies in pieces, and a hinge brick, grouped with the figure's first part.
    const RefPointer<Brick> figure = makeBrick(9031, {4001, 4011}), hinge = makeBrick(9001, {3101, 3102});
    Part &torso = figure->GetPart(0), &head = figure->GetPart(1), &base = hinge->GetPart(0), &lid = hinge->GetPart(1);
    // Only torso and base are in groups. From base the way leads up to `above`, which brings in
    // torso, and whole bricks then add lid and head. The order counts in the comparison: each part
    // found is followed by the rest of its brick.
    const RefPointer<BrickGroup> above = test.scene->CreateBrickGroup(nullptr, {&torso}),
                                 below = test.scene->CreateBrickGroup(above.Get(), {&base});

    const struct {
        const char* name;
        Part& selected;
        PartSelection selection;
        BasicArray<RefPointer<Part>> expanded;
    } cases[] = {
        {"nothing more", torso, {}, {&torso}},
        {"the brick", torso, {.wholeBricks = true}, {&torso, &head}},
        {"only a piece of the figure", torso, {.wholeBricks = true, .honourSeparateDesigns = true}, {&torso}},
        {"the brick all the same", lid, {.wholeBricks = true, .honourSeparateDesigns = true}, {&base, &lid}},
        {"the topmost group", base, {.wholeGroups = true}, {&base, &torso}},
        {"groups, then bricks", base, {.wholeBricks = true, .wholeGroups = true}, {&base, &lid, &torso, &head}},
    };
    for (const auto& c : cases) {
        BasicArray<RefPointer<Part>> expanded;
        ExpandPartSelection({&c.selected}, expanded, c.selection);
        EXPECT_EQ(expanded, c.expanded) << c.name;
    }
}
}
