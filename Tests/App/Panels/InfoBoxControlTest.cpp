/*
 * Tests the line of text that describes the model or what is selected in it. The fixture attaches
 * the box to an editor, and the tests then change the scene, the selection or a colour and read
 * the text, without asking the box to update.
 */
#include "App/Panels/InfoBoxControl.h"
#include "Foundation/ValueText.h"
#include "Settings/LocalizedString.h"
#include "Support/Editing/TestEditor.h"
#include <gtest/gtest.h>

namespace PLOQ {
class InfoBoxControlTest : public testing::Test, public TestEditor {
protected:
    InfoBoxControlTest() { infoBox->Attach(*control); }
    const RefPointer<InfoBoxControl> infoBox = Make<InfoBoxControl>();
};

TEST_F(InfoBoxControlTest, FollowsTheModelAndTheSelection) {
    const SceneEdits::Bricks row = PlaceRow(3);
    EXPECT_EQ(infoBox->GetText(), "Bricks in the model: 3");
    selection.SetSelection(row[0]->GetParts());
    // A single brick is described by number and name, then by the number and name of its colour.
    EXPECT_EQ(infoBox->GetText(),
              "1007: " + program.GetDatabase().GetDesignName(Brick2x2) + ", 21 - " + LocalizedString("Material21"));
    selection.ToggleSelection(row[1]->GetPart(0));
    EXPECT_EQ(infoBox->GetText(), "2 bricks selected");
    // Deleting 2 of 3 bricks also empties the selection, so the text goes back to the model's
    // count.
    edits.DeleteSelection();
    EXPECT_EQ(infoBox->GetText(), "Bricks in the model: 1");
    ASSERT_TRUE(Load(*MakeWall(20)));
    EXPECT_EQ(infoBox->GetText(), "Bricks in the model: 20");
}

TEST_F(InfoBoxControlTest, TakesABrickOfSeveralPartsForOneAndListsItsColoursInOrder) {
    ASSERT_TRUE(Load(*MakeWallWithLid(4)));
    // The lid's hinge is the last brick of this wall.
    const Brick& hinge = *scene.GetBricks().Back();
    ASSERT_EQ(hinge.GetPartCount(), 2u);
    selection.SetSelection(hinge.GetParts());
    // The first part becomes blue (195) and the second red (21), yet red is listed first: the
    // order is by colour number, not by part. The brick is already selected, so the text must also
    // follow a change of colour.
    hinge.GetPart(0).SetMaterial(0, Blue);
    hinge.GetPart(1).SetMaterial(0, Red);
    EXPECT_EQ(infoBox->GetText(), ToText(hinge.GetDesignID()) + ": " +
                                      program.GetDatabase().GetDesignName(hinge.GetDesignID()) + ", 21 - " +
                                      LocalizedString("Material21") + ", 195 - " + LocalizedString("Material195"));
}
}
