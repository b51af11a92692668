/*
 * Turns selected bricks into library templates and checks what the selector shows, hands over,
 * draws and deletes. KeepTemplate selects the first bricks of a row of three and runs the command
 * that adds them to the palette, and the selector takes its cells from there. Templates are told
 * apart by their number of bricks, which both Shown and the observer collect. The palette belongs
 * to the program and not to the fixture, so the destructor empties it again.
 */
#include "App/Panels/TemplateSelectorControl.h"
#include "App/Panels/GroupToLibraryCommand.h"
#include "Program/ModelLoading.h"
#include "Storage/File.h"
#include "Support/Editing/TestEditor.h"
#include "Support/View/DrawnTriangles.h"
#include "View/StorageSceneControl.h"
#include <QImage>
#include <gtest/gtest.h>

namespace PLOQ {
class TemplateSelectorControlTest : public testing::Test, public TestEditor {
protected:
    struct Hand : BricksControlItemPressedObserver {
        void OnModelItemPressed(StorageScene2& model) override { taken.PushBack(model.bricks.Size()); }
        BasicArray<unsigned> taken;
    };

    TemplateSelectorControlTest() {
        selector->SetParent(&root);
        selector->SetSize({500, 0});
        hand.AddSubject(selector.Get());
    }
    ~TemplateSelectorControlTest() override {
        // It takes the last group first and also stops when one can't be removed, as the loop
        // would otherwise have no end.
        while (!palette.GetLibraryGroups().IsEmpty() &&
               palette.RemoveLibraryGroup(palette.GetLibraryGroups().Back().model)) {
        }
    }

    // Of the first bricks.
    void KeepTemplate(unsigned count) {
        SceneEdits::Parts parts;
        for (unsigned i = 0; i < count; ++i)
            parts.Append(bricks[i]->GetParts());
        selection.SetSelection(parts);
        groupToLibrary->Do();
    }
    Control& Cell(unsigned index) const { return *selector->GetControls()[index]; }
    // The number of bricks of each template that shows.
    BasicArray<unsigned> Shown() const {
        BasicArray<unsigned> counts;
        for (const RefPointer<Control>& cell : selector->GetControls())
            counts.PushBack(static_cast<StorageSceneControl&>(*cell).GetStorageScene()->bricks.Size());
        // The cells must be the selector's only children, so a removed template may leave nothing
        // behind.
        EXPECT_EQ(selector->GetChildren().Size(), counts.Size());
        return counts;
    }

    using Counts = BasicArray<unsigned>;
    // The members are built from top to bottom: the bricks lie in the scene before a test selects
    // them, and the palette is bound before the selector takes it.
    const SceneEdits::Bricks bricks = PlaceRow(3);
    BrickPalette& palette = program.GetBrickPalette();
    const RefPointer<TemplateSelectorControl> selector{new TemplateSelectorControl(manager, sceneManager, palette)};
    const RefPointer<Command> groupToLibrary{new GroupToLibraryCommand(*control)};
    Hand hand;
};

TEST_F(TemplateSelectorControlTest, ATemplateIsWrittenShownAndTaken) {
    groups.AddGroup(nullptr, bricks[0]->GetParts());
    KeepTemplate(2);
    // The same bricks once more: equal templates must still get files of different names.
    KeepTemplate(2);
    KeepTemplate(1);
    ASSERT_EQ(Shown(), (Counts{2, 2, 1}));
    // The right button takes nothing, so the only count in the list is the 1 of the third
    // template.
    Click(Cell(0), RightButton);
    Click(Cell(2));
    EXPECT_EQ(hand.taken, Counts{1});

    const Path& file = palette.GetLibraryGroups()[0].path;
    EXPECT_NE(file.GetText(), palette.GetLibraryGroups()[1].path.GetText());
    EXPECT_TRUE(Path("LibraryGroups/Crafton/" + file.GetText(), program.GetUserDataDirectory()).FileExists());
    StorageScene2 read;
    ASSERT_TRUE(LoadModelFile(file, read, program.GetDatabase(), LoadErrors::Hide));
    EXPECT_EQ(read.bricks.Size(), 2u);
    ASSERT_EQ(read.groupSystems.Size(), 1u);
    EXPECT_EQ(read.groupSystems[0].groups.Size(), 1u);
    QMZBrands brand;
    EXPECT_TRUE(GetSceneBrand(read, brand) && brand == QMZBrands::Crafton);
}

TEST_F(TemplateSelectorControlTest, LightingUpUnderThePointerDrawsNoBrick) {
    KeepTemplate(3);
    // The editor's own view is hidden, so that its bricks don't count among the triangles.
    control->SetVisible(false);
    const auto& thumbnail = static_cast<StorageSceneControl&>(Cell(0));
    // The thumbnail must be finished first, or its own drawing would be counted below.
    ASSERT_TRUE(program.TickUntil([&] { return manager.Draw() && thumbnail.IsPictureUpToDate(); }));
    // The template, its delete button, and neither.
    for (const Vector2& place : {Vector2(64, 64), Vector2(116, 12), Vector2(600, 600)}) {
        const QImage before = ReadPicture();
        // The few triangles allowed are enough for the highlight but not for the template's
        // bricks, and still the picture has to change. The last place lies outside the cell and
        // takes the light away again.
        EXPECT_LT(CountDrawnTriangles([&] { MoveMouse(thumbnail.ToRootPoint(place)), manager.Draw(); }), 200u);
        EXPECT_NE(ReadPicture(), before);
    }
}

TEST_F(TemplateSelectorControlTest, EachEditionShowsItsOwnAndNoneWithUnknownBricks) {
    KeepTemplate(1);
    program.SetBrand(QMZBrands::Robokin);
    EXPECT_EQ(Shown(), Counts{});
    KeepTemplate(2);
    const RefPointer<StorageScene2> strange = MakeWall(3);
    // With the details of a template that does show, only the unknown brick can be what keeps this
    // one out.
    strange->metas = palette.GetLibraryGroups().Back().model->metas;
    strange->bricks[1]->designID = 999999;
    palette.AddLibraryGroup(strange, {});
    EXPECT_EQ(Shown(), Counts{2});
    program.SetBrand(QMZBrands::Crafton);
    EXPECT_EQ(Shown(), Counts{1});
}

TEST_F(TemplateSelectorControlTest, ATemplateGoesOnlyAfterAQuestion) {
    KeepTemplate(1);
    KeepTemplate(2);
    const Path file = palette.GetLibraryGroups()[0].path;
    const Vector2 deleteButton = Cell(0).ToRootPoint({116, 12});
    // An answer of 1 keeps the template and its file, 0 deletes both.
    program.answer = 1;
    Click(deleteButton);
    EXPECT_EQ(Shown(), (Counts{1, 2}));
    EXPECT_TRUE(file.FileExists());
    program.answer = 0;
    Click(deleteButton);
    EXPECT_EQ(Shown(), Counts{2});
    EXPECT_FALSE(file.FileExists());
    EXPECT_TRUE(hand.taken.IsEmpty());
}

TEST_F(TemplateSelectorControlTest, WhatCannotBeWrittenIsToldAndNoTemplate) {
    program.SetBrand(QMZBrands::Vantrel);
    // A file takes the name that the folder of this edition's templates needs, so no template can
    // be written into it.
    const Path inTheWay("Vantrel", program.GetUserDataDirectory()->OpenDirectory("LibraryGroups", IfMissing::Create));
    ASSERT_TRUE(inTheWay.OpenFile(FileAccess::Alone, IfMissing::Create)->Write(9, "no folder"));
    program.messages.Clear();
    KeepTemplate(1);
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_EQ(program.messages[0].kind, ErrorMessage);
    EXPECT_TRUE(palette.GetLibraryGroups().IsEmpty());
    // The file has to go, or it would also be in the way of later templates of this edition.
    EXPECT_TRUE(inTheWay.Delete());
}
}
