#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Model/BrickConnect.h"

// Models of any size to test and measure with, made of the bricks that the build has put into its catalogue.
namespace PLOQ {
// Loaded once.
const BrickDatabase& GetCatalogue();

// A plain wall of 2 x 4 bricks, as high as it is long.
RefPointer<StorageScene2> MakeWall(unsigned brickCount);
// The same with a hinge brick on top, as its last one.
RefPointer<StorageScene2> MakeWallWithLid(unsigned brickCount);
// Four towers, and between them walls with a gate each that can be opened.
RefPointer<StorageScene2> MakeCastle(unsigned brickCount);
// A long chain of plates with hinges, and on each of them a turntable.
RefPointer<StorageScene2> MakeMachine(unsigned jointCount);
// Up to five axles side by side on a ground plate. Each turns in two bearings and has a gear at one end and a bush at
// the other. With `gearsInside` a second gear sits between the bearings, where it can only be threaded on.
RefPointer<StorageScene2> MakeGearBox(unsigned axleCount, bool gearsInside);
// A ground plate, and one brick that stands on it.
RefPointer<StorageScene2> MakeOnGround(unsigned designID);
// Columns and rows count knobs, the height low bodies.
void AddBrick(StorageScene2& model, unsigned designID, float column, float height, float row, int quarterTurns = 0);
// One of the folder "Models" that the build has made, such as "House".
RefPointer<StorageScene2> LoadSampleModel(const String& name);
// Side by side in rows of eight, each on a plot of its own. Groups are left out.
constexpr float PlotSize = 25.6f;
RefPointer<StorageScene2> MakeSeveral(unsigned count, RefPointer<StorageScene2> (*make)());
// The sample house with its garden: many designs and colours, as people build. Forty of them are 10,200 bricks.
RefPointer<StorageScene2> MakeHouses(unsigned houseCount);

RefPointer<BrickConnect> MakeBrickConnect();
// Loads the model. Throws when a brick is missing then.
RefPointer<Scene> MakeScene(const StorageScene2& model, BrickConnect& brickConnect, bool physicsChecks = false);
}
