/*
 * Checks how attributes turn into numbers, lists, vectors and placements, and what is left in the
 * caller's variable when the text is missing or malformed. Element parses a snippet of attributes
 * into a small document, which then goes to the reader under test. Numbers and vectors start at 7,
 * so that a value left alone can be told from one that was written.
 */
#include "Settings/XMLAttributeReaders.h"
#include "Support/IsNear.h"

using namespace PLOQ;

static RefPointer<XMLDOMAString> Element(const char* attributes) {
    RefPointer<XMLDOMAString> element(new XMLDOMAString);
    EXPECT_TRUE(element->Parse(AString("<e ") + attributes + "/>"));
    return element;
}

TEST(XMLAttributeReaders, ReadsNumbers) {
    const struct {
        const char* attributes;
        bool isRead;
        unsigned value; // 7 before
    } cases[] = {{"n='12abc'", true, 12}, {"n='abc'", false, 0}, {"n=''", false, 7},
                 {"", false, 7},          {"n=' 5'", true, 5},   {"n='-3'", false, ~0u}};
    for (const auto& c : cases) {
        // A missing or empty attribute leaves the 7, whereas 'abc' stores 0 and '-3' the largest
        // unsigned, although both report failure.
        unsigned value = 7;
        EXPECT_EQ(ReadIntAttribute("n", *Element(c.attributes), value), c.isRead) << c.attributes;
        EXPECT_EQ(value, c.value) << c.attributes;
    }
}

TEST(XMLAttributeReaders, ReadsLists) {
    // A refused list is filled all the same: '1,,2' gives 1, 0, 2. The leading zero comes before
    // the 5, but an empty list stays empty.
    const struct {
        const char* attributes;
        unsigned leadingZeros;
        bool isRead;
        BasicArray<unsigned> list;
    } cases[] = {{"l='1,,2'", 0, false, {1, 0, 2}},
                 {"l='1,2,'", 0, true, {1, 2}},
                 {"l='5'", 1, true, {0, 5}},
                 {"l=''", 1, true, {}},
                 {"", 1, true, {}}};
    for (const auto& c : cases) {
        BasicArray<unsigned> list;
        EXPECT_EQ(ReadIdList("l", *Element(c.attributes), list, c.leadingZeros), c.isRead) << c.attributes;
        EXPECT_EQ(list, c.list) << c.attributes;
    }
}

TEST(XMLAttributeReaders, ReadsVectorsAndPlacements) {
    Vector3 vector(7, 7, 7);
    ReadVector3("v", *Element("v='1, 2, 3'"), vector);
    EXPECT_TRUE(IsNear(vector, {1, 2, 3}));
    // The blank before the comma makes an extra zero component, so the 2 slides to z and the 3
    // drops out.
    ReadVector3("v", *Element("v='1 ,2,3'"), vector);
    EXPECT_TRUE(IsNear(vector, {1, 0, 2}));
    ReadVector3("v", *Element("vx='4' vz='6'"), vector);
    EXPECT_TRUE(IsNear(vector, {4, 0, 6}));

    const struct {
        const char* attributes;
        Vector3 image; // of (1, 0, 0)
    } cases[] = {
        {"", {1, 0, 0}},
        {"transformation='1,0,0,0,1,0,0,0,1,10,20,30'", {11, 20, 30}},
        {"angle='90' a='0,2,0' t='1,2,3'", {1, 2, 2}},
        {"angle='90' ax='0' ay='1' az='0' tx='1' ty='2' tz='3'", {1, 2, 2}},
        {"angle='90' a='0,0,0' t='1,2,3'", {2, 2, 3}},
    };
    // A quarter turn about y takes (1, 0, 0) to (0, 0, -1), and the move by (1, 2, 3) then gives
    // (1, 2, 2). With an axis of length zero only the move remains.
    for (const auto& c : cases) {
        Matrix3D placement;
        ReadTransformation(*Element(c.attributes), placement);
        EXPECT_TRUE(IsNear(placement.TransformPoint({1, 0, 0}), c.image)) << c.attributes;
    }
}
