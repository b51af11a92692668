/*
 * Answers questions about design numbers from fixed tables. Three functions look a number up in a
 * sorted list; GetWireMarkerPlacement goes through a short table and builds a matrix from the row
 * it finds. Nothing is stored between calls.
 */
#include "Model/SpecialDesigns.h"
#include "Foundation/Matrix3D.h"
#include <algorithm>
#include <iterator>

namespace PLOQ {
// A binary search, so the numbers must stand in ascending order. One added at the wrong place may
// not be found, and may hide others.
template <std::size_t size> static bool Contains(const unsigned (&ascending)[size], unsigned designID) {
    return std::binary_search(std::begin(ascending), std::end(ascending), designID);
}

bool IsHeldByKnobs(unsigned designID) {
    // Whatever stands on one knob, legs too, and the hair and hats of figures.
    static constexpr unsigned designs[] = {1001, 1013, 1014, 1101, 1201, 1310, 1316, 1401, 1404, 1406, 1408, 1601, 1602,
                                           2101, 3203, 3204, 3502, 3602, 3605, 3704, 4022, 4024, 4041, 4042, 4043};
    return Contains(designs, designID);
}

bool IsSeparatelySelectableDesign(unsigned designID) {
    // Doors, windows and figures.
    static constexpr unsigned designs[] = {9021, 9022, 9023, 9031, 9032, 9033};
    return Contains(designs, designID);
}

bool IsWireDesign(unsigned designID) {
    static constexpr unsigned designs[] = {9051, 9052};
    return Contains(designs, designID);
}

bool GetWireMarkerPlacement(unsigned partDesignID, Matrix3D& placement) {
    // A marker points along x, or against it. 3913 to 3915 are kept for larger connectors.
    static const struct {
        unsigned designID;
        float direction;
        Vector3 place;
    } connectors[] = {
        {3911, 1, {3.6f, 0.4f, -0.4f}}, {3912, -1, {-3.9f, 0.4f, -0.4f}},  {3913, 1, {6.8f, 0.55f, -1.2f}},
        {3914, 1, {6.8f, 4.3f, -0.4f}}, {3915, -1, {-1.9f, 3.35f, -2.0f}}, {3916, 1, {4.0f, 0.4f, -0.5f}},
    };
    constexpr float size = 0.65f;
    for (const auto& connector : connectors)
        if (connector.designID == partDesignID) {
            placement = Matrix3D();
            // Against x both x and z change sign, which is a half turn about y; x alone would
            // mirror the marker. For 3912 the diagonal is -0.65, 0.65, -0.65. When no row fits,
            // `placement` stays as it was.
            placement[0] = placement[10] = size * connector.direction;
            placement[5] = size;
            placement.SetPosition(connector.place);
            return true;
        }
    return false;
}
}
