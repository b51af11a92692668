#pragma once
#include "Support/UI/ControlDriver.h"
#include <QImage>
#include <gtest/gtest.h>

namespace PLOQ {
// For tests of controls: each has a manager of its own, and everything that ControlDriver offers.
//
//     TEST_F(ToggleTest, AClickSwitchesOn) {
//         const auto toggle = Make<ToggleControl>({.rectangle = {10, 10, 50, 30}});
//         Click(*toggle);
//         EXPECT_TRUE(toggle->GetToggled());
//     }
class ControlTest : public testing::Test, public ControlDriver {};
}
