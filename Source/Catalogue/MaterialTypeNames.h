#pragma once

namespace PLOQ {
// What files call each finish, in the order of MaterialManual::MaterialType. The workshop reads this, too.
inline constexpr const char* MaterialTypeNames[] = {"shinyPlastic", "mattePlastic", "shinySteel",
                                                    "brushedSteel", "glitter",      "matteSteel"};
}
