/*
 * Measures reading and writing a wall of 10,000 bricks as text, and grouping loose LDraw parts
 * into assemblies. The results are ratios against a plainer job timed alongside: expat alone,
 * number formatting alone, or the same grouping at half the size. The wall is built once and
 * shared, and the text to be read comes from the saver, so the reading figure needs a working
 * saver too. A failed load, save or grouping throws instead of giving a time.
 */
#include "Foundation/NumberText.h"
#include "ModelFiles/LDrawAssemblyFinder.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Support/ExpatAlone.h"
#include "Support/Figure.h"
#include <stdexcept>

using namespace PLOQ;

// A wall of bricks, each turned and moved a little otherwise.
static const StorageScene2& GetWall() {
    static const RefPointer<StorageScene2> wall = [] {
        RefPointer<StorageScene2> model(new StorageScene2);
        model->rigidSystems.PushBack({});
        const RefPointer<StorageScene2::Rigid> rigid(new StorageScene2::Rigid);
        model->rigidSystems[0].rigids.PushBack(rigid);
        for (unsigned i = 0; i < 10000; ++i) {
            // Brick and part share a number that runs from 1001 to 1050 and starts again: i = 49
            // gives 1050, i = 50 gives 1001.
            const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(1001 + i % 50));
            const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(1001 + i % 50));
            const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
            part->materials = {21, 0};
            bone->transformation.SetRotationAboutY(0.01f * static_cast<float>(i));
            // A hundred bricks to a row: i = 9999 stands at x = 79.2, y = 95.04. With the turn by
            // 0.01 radians per brick, the matrices hold many different fractions to write and
            // read.
            bone->transformation.SetPosition(
                {0.8f * static_cast<float>(i % 100), 0.96f * static_cast<float>(i / 100), 0.3f});
            part->bones.PushBack(bone);
            part->brick = brick.Get();
            bone->part = part.Get();
            brick->parts.PushBack(part);
            // The same bone is listed in its part and in the rigid, so both lead to one
            // transformation.
            rigid->bones.PushBack(bone);
            model->bricks.PushBack(brick);
        }
        return model;
    }();
    return *wall;
}

// Makes the text anew at every call, which the writing figure relies on to have something to time.
static AString GetWallText() {
    AString text;
    if (!ModelSaverQBFML5().MakeText(GetWall(), text))
        throw std::runtime_error("the wall can't be written");
    return text;
}

FIGURE("Reading a model of 10,000 bricks, against expat alone", AtMost(3)) {
    const AString text = GetWallText();
    return Bench::TimeRatio(
        [&] {
            // A fresh model for each pass, so filling and freeing it are both part of the reading
            // time.
            StorageScene2 model;
            if (!ModelLoaderQBFML5(nullptr).Load(text, model, 0))
                throw std::runtime_error("the wall can't be read");
        },
        [&] { Bench::ParseWithExpatAlone({text.Data(), text.Length()}); });
}

FIGURE("Writing a model of 10,000 bricks, against formatting its numbers alone", AtMost(2)) {
    // Fetched before the clock starts, since the first call has to build the wall.
    const StorageScene2& wall = GetWall();
    return Bench::TimeRatio([&] { Bench::Keep(GetWallText().Length()); },
                            [&] {
                                char text[LongestNumberText];
                                int length = 0;
                                // Skips m[3], m[7] and m[11] and stops before m[15], which leaves
                                // twelve numbers a brick, or 120,000 a pass. Their lengths are
                                // summed so that the formatting has a result in use.
                                for (const auto& brick : wall.bricks)
                                    for (int i = 0; i < 15; ++i)
                                        if (i % 4 != 3)
                                            length += FormatFloat(brick->parts[0]->bones[0]->transformation.m[i], text);
                                Bench::Keep(length);
                            });
}

// Two kinds of assemblies of five parts each, and the loose parts of many, in any order.
class LooseAssemblies {
public:
    explicit LooseAssemblies(unsigned count) {
        for (const unsigned kind : {0u, 1u}) {
            LdrawMapXMLLoader::Assembly& assembly = assemblies[kind == 0 ? "wheels" : "hinge"];
            assembly.id = 2001 + kind;
            // Five parts in a row at x = 0 to 4. Names repeat within a kind, three wheels and two
            // axles or two halves and three pins, so the parts of one name differ only in their
            // place.
            for (float x = 0; x < 5; ++x) {
                LdrawMapXMLLoader::AssemblyPart part;
                part.name = kind == 0 ? (x < 3 ? "wheel" : "axle") : (x < 2 ? "half" : "pin");
                part.matrix.SetPosition({x, 0, 0});
                assembly.parts.PushBack(part);
            }
        }
        for (unsigned i = 0; i < count * 5; ++i) {
            // A shuffle that meets each place once, because 7919 shares no factor with 5,000 or
            // 10,000. With count = 2000, i = 1 gives place 7919: assembly 1583, member 4, moved by
            // x = 330 and z = 310. Assemblies stand 10 apart and are 4 long, so they don't run
            // into each other.
            const unsigned place = i * 7919u % (count * 5), number = place / 5;
            const auto& assembly = std::next(assemblies.begin(), number % 2)->second;
            const auto& member = assembly.parts[place % 5];
            const RefPointer<StorageScene::Part> part(new StorageScene::Part);
            part->transformation = member.matrix;
            part->transformation.Translate(
                {static_cast<float>(number % 50) * 10, 0, static_cast<float>(number / 50) * 10});
            bag.PushBack({part, member.name});
        }
    }
    // Starts with a new finder and an empty group each time, over the same bag, so that passes are
    // alike.
    void Regroup() const {
        const RefPointer<StorageScene::Rigid> group(new StorageScene::Rigid);
        if (!LDrawAssemblyFinder(assemblies).Regroup(bag, *group).IsEmpty())
            throw std::runtime_error("parts are left");
    }

private:
    LdrawMapXMLLoader::Assemblies assemblies;
    LDrawAssemblyFinder::Bag bag;
};

// Work that grows in step with the parts gives about 2, and work that grows with their square
// about 4.
FIGURE("Finding 2,000 LDraw assemblies among 10,000 parts, against half of both", AtMost(2.5)) {
    const LooseAssemblies all(2000), half(1000);
    return Bench::TimeRatio([&] { all.Regroup(); }, [&] { half.Regroup(); }, 30);
}
