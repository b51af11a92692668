#pragma once
#include "Support/Model/GeneratedModels.h"

// Small models with something inside. Their rooms reach from -4 to 3 in columns and rows; heights count low bodies.
namespace PLOQ::Buildings {
using Model = RefPointer<StorageScene2>;
inline constexpr unsigned Grownup = 9031, Child = 9032, RoundBrick = 1401, Broom = 4034;

inline Model MakeGround() {
    const Model model(new StorageScene2);
    AddBrick(*model, 1902, -8, -0.5f, -8);
    return model;
}

// Four walls, and two plates as their roof.
inline Model WithRoom(const Model& model, int layerCount) {
    for (int layer = 0; layer < layerCount; ++layer) {
        const float height = 3.0f * layer, inset = layer % 2;
        for (const float side : {-4.0f, 3.0f}) {
            AddBrick(*model, inset == 0 ? 1006 : 1005, -4 + inset, height, side);
            AddBrick(*model, inset == 0 ? 1005 : 1006, side, height, -3 - inset, 3);
        }
    }
    for (const float row : {-4.0f, 0.0f})
        AddBrick(*model, 1114, -4, 3.0f * layerCount, row);
    return model;
}

// On the bare grid, as new models begin.
inline Model MakeHut() {
    return WithRoom(new StorageScene2, 6);
}

inline Model MakeGate() {
    const Model model(new StorageScene2);
    for (const float tower : {0.0f, 6.0f})
        for (int layer = 0; layer < 8; ++layer)
            AddBrick(*model, 1007, tower, 3.0f * layer, 0);
    AddBrick(*model, 1011, 0, 24, 0);
    return model;
}

inline Model MakeTable() {
    const Model model(new StorageScene2);
    for (const float column : {0.0f, 7.0f})
        for (const float row : {0.0f, 3.0f})
            for (const float height : {0.0f, 3.0f})
                AddBrick(*model, 1001, column, height, row);
    AddBrick(*model, 1114, 0, 6, 0);
    return model;
}

// Three piers, two beams, and a railing of single bricks.
inline Model MakeBridge() {
    const Model model(new StorageScene2);
    for (const float pier : {0.0f, 7.0f, 14.0f})
        for (const float height : {0.0f, 3.0f, 6.0f})
            AddBrick(*model, 1007, pier, height, 0);
    for (const float beam : {0.0f, 8.0f})
        AddBrick(*model, 1011, beam, 9, 0);
    for (float column = 0; column < 16; column += 3)
        AddBrick(*model, 1001, column, 12, 0);
    return model;
}

inline Model MakeDog() {
    const Model model(new StorageScene2);
    for (const float column : {0.0f, 5.0f})
        for (const float row : {0.0f, 1.0f})
            AddBrick(*model, 1001, column, 0, row);
    AddBrick(*model, 1010, 0, 3, 0);
    AddBrick(*model, 1007, 5, 6, 0);
    AddBrick(*model, 1002, 6, 9, 0, 3);
    AddBrick(*model, 1102, -1, 6, 0);
    return model;
}

// Most of it hangs from the ends of the only branch.
inline Model MakeTree() {
    const Model model = MakeGround();
    for (const float height : {0.0f, 3.0f, 6.0f})
        AddBrick(*model, 1007, 0, height, 0);
    AddBrick(*model, 1011, -3, 9, 0);
    for (const float end : {-3.0f, 4.0f})
        for (const float height : {6.0f, 3.0f})
            AddBrick(*model, 1001, end, height, 0);
    return model;
}

inline Model MakeChildAtWall() {
    const Model model = MakeOnGround(Child);
    for (int i = 0; i < 18; ++i)
        AddBrick(*model, 1009, -7 + i % 3 * 4 + i / 3 % 2 * 2, i / 3 * 3, -6);
    return model;
}

// The broom in the hand stands on the ground, too.
inline Model MakeChildWithBroom() {
    const Model model(new StorageScene2);
    AddBrick(*model, Child, 0, 0, 0);
    AddBrick(*model, Broom, 0, 0, 0, 1);
    Matrix3D& broom = model->bricks.Back()->parts[0]->bones[0]->transformation;
    broom.SetPosition({});
    Matrix3D hand;
    hand.SetRotationAboutX(0.4014f);
    hand.SetPosition({0.98f, 0.016f, 0.68f});
    broom = hand * broom;
    return model;
}

inline Model MakeTowerWithFigure() {
    return WithRoom(MakeOnGround(Grownup), 18);
}

// Nothing joins the two.
inline Model MakeHutWithTable() {
    const Model model = WithRoom(new StorageScene2, 5);
    for (const float column : {-2.0f, 1.0f})
        AddBrick(*model, 1002, column, 0, -1, 3);
    AddBrick(*model, 1109, -2, 3, -1);
    return model;
}

inline Model MakeHutWithLooseBrick() {
    const Model model = WithRoom(MakeGround(), 5);
    AddBrick(*model, 1206, -2, 0, -1);
    AddBrick(*model, 1007, -1, 1, -1);
    return model;
}

inline Model MakeHutWithLamp() {
    const Model model = WithRoom(MakeGround(), 6);
    AddBrick(*model, RoundBrick, 0, 15, 1);
    return model;
}

// One under each plate of the roof, and one under both.
inline Model MakeHutWithThreeLamps() {
    const Model model = MakeHutWithLamp();
    AddBrick(*model, RoundBrick, 0, 15, -2);
    AddBrick(*model, 1007, -2, 15, -1);
    return model;
}

// With furniture on a floor of its own: a group that has a ground plate is never built by itself.
inline Model MakeGroupedHutWithLamp() {
    const Model model = WithRoom(new StorageScene2, 6);
    AddBrick(*model, RoundBrick, 0, 15, 1);
    for (const float row : {-4.0f, 0.0f}) {
        AddBrick(*model, 1114, -4, -1, row);
        AddBrick(*model, 1007, -2, 0, row + 1);
    }
    const RefPointer<StorageScene2::Group> hut(new StorageScene2::Group);
    for (const RefPointer<StorageScene2::Brick>& brick : model->bricks)
        hut->parts.Append(brick->parts);
    model->groupSystems.PushBack({});
    model->groupSystems.Back().groups.PushBack(hut);
    AddBrick(*model, 1902, -8, -1.5f, -8);
    return model;
}

inline Model MakeHouseWithLamp() {
    const Model model = LoadSampleModel("House");
    AddBrick(*model, RoundBrick, 9, 28.5f, 8);
    return model;
}

inline Model WithoutGroups(const Model& model) {
    model->groupSystems.Clear();
    return model;
}
}
