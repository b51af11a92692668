/*
 * Drives the layout system through a small class of its own, then checks the readers of attributes
 * beneath it. A layout first applies those it inherits, then its own attributes, then its
 * children; load code leaves notes that show the order. Mistakes are told in the trace or as
 * script errors, with the line in the XML, and the rest of the layout is still carried out.
 */
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "Support/Scripting/TestScripts.h"
#include "Support/TraceListener.h"

using namespace PLOQ;

namespace {
struct Box : LuaLayout {
    // Keeps the old colour where the element has none, which lets inherited layouts add up. The
    // children come last, so code run for the box itself does not find them yet.
    void Layout(const LayoutElement& element, LayoutContext& context) override {
        colour = element.ReadText("colour").value_or(colour);
        context.DefineEventMethod(element, "OnOpen", "how");
        LuaLayout::Layout(element, context);
        context.LayoutChildren(element, "Children");
    }
    String colour;
};

// Both bases have a Run, and the using declaration picks the one that runs scripts.
struct LayoutTest : testing::Test, TestScripts {
    using TestScripts::Run;
    // Layout is registered first because Box names it as its base. Create makes the C++ object and
    // binds it to the new Lua table.
    LayoutTest() {
        RegisterLayoutClass(GetState(), GetManager().GetLayoutStore());
        RegisterClass(GetState(), "Box", "Layout")
            .Add("Create", [](const NewInstance& self) { (new Box)->Bind(self); })
            .Add("GetColour", [](Box& box) { return box.colour; });
    }
    const TraceListener trace;
};
}

// Both lists Blue twice, so it is applied twice, and the last one decides the colour. The first
// lid finds the Red nested in it; the dot in ".Red" makes the second skip its nested one for the
// outermost. OnPostLoad code waits until all OnLoad code has run, children included, and shares
// onLoadContext with it.
TEST_F(LayoutTest, InheritedLayoutsComeFirstAndLoadCodeRunsInTheFirstPassOnly) {
    AddLayouts(R"(
        <Red class="Box" colour="red"><OnLoad>Note('red') onLoadContext.n = 1</OnLoad></Red>
        <Blue colour="blue"><OnPostLoad>Note('after blue', onLoadContext.n)</OnPostLoad></Blue>
        <Both layout=" Blue , Red,Blue" scope="top">
            <OnLoad>Note('both', self.lid)</OnLoad>
            <Children>
                <lid layout="Red" colour="green"><Red class="Box"><OnLoad>Note('near')</OnLoad></Red></lid>
                <lid layout=".Red"><Red colour="wrong"/><OnPostLoad>Note('after lid')</OnPostLoad></lid>
                <knob layout="Parts.Knob"/>
            </Children>
        </Both>
        <Parts><Knob layout="Red" colour="grey"/></Parts>)");
    Run("box = Layout:NewFromLayout(nil, nil, 'Both')");
    EXPECT_EQ(TakeNotes(), "red; both nil; near; red; red; after blue 1; after blue 1; after lid");
    EXPECT_EQ(Evaluate("box:GetColour(), box.knob:GetColour(), box.top == box, box.knob.top == box"),
              "blue grey true true");

    // A second pass finds the lid by name and lays it out again instead of making a new one, and
    // no load code runs.
    Run("lid = box.lid; box:Layout('Both')");
    EXPECT_EQ(TakeNotes(), "");
    EXPECT_EQ(Evaluate("lid == box.lid, lid:GetColour()"), "true red");
}

TEST_F(LayoutTest, DestroyReachesAllChildrenAndDeleteLeavesTheParent) {
    AddLayouts(R"(<A class="Box"><Children><b class="Box"><Children><c class="Box"/></Children></b></Children></A>)");
    // Deleting b takes c along and removes b from the fields and the destroy list of a, which
    // remains usable.
    Run("a = Box:New(nil, nil, 'A'); b, c = a.b, a.b.c; b:Delete()");
    EXPECT_EQ(Evaluate("a.b, next(a.destroy), b.parent, b.__object, c.__object, a:GetColour()"),
              "nil nil nil nil nil ");
}

// Ping and Pong inherit from each other, and A has itself as a child; both circles are broken and
// told. The child again is made, but A is not applied inside it, so "in load" is told once.
TEST_F(LayoutTest, WhatIsWrongIsPassedOverAndToldWithItsLine) {
    AddLayouts(R"(<Ping layout="Pong"/><Pong layout="Ping"/>
        <A class="Box" layout="Missing, Ping">
            <OnLoad>
                local x = 1 &lt; 2

                <!-- a comment
                     of two lines -->
                error('in load')
            </OnLoad>
            <OnOpen>Note(how)
                <![CDATA[if 1 < 2 then
                    error('in event') end]]></OnOpen>
            <Children>
                <classless layout="Ping"/>
                <unknown class="Nothing"/>
                <again layout="A"/>
                <last class="Box" colour="fine"/>
            </Children>
        </A>)");
    Run("a = Box:New(nil, nil, 'A'); a:Layout('Nowhere')");
    // Blank lines, comments and CDATA keep their place in the code, so Lua gives the line of the
    // XML.
    EXPECT_EQ(TakeErrors(), "[string \"Layouts1.xml\"]:8: in load\n");
    EXPECT_TRUE(Refuses("a:OnOpen('wide')", "[string \"Layouts1.xml\"]:12: in event"));
    EXPECT_EQ(TakeNotes(), "wide");
    EXPECT_EQ(Evaluate("a.last:GetColour(), a.classless, a.unknown, a.again.again"), "fine nil nil nil");
    // At least once, as a layout in use at several places may be told of more than once.
    for (const char* told : {"Layouts1.xml:2: A: there is no layout \"Missing\"", "Layouts1.xml:14: classless",
                             "Layouts1.xml:15: unknown", "Ping: it is used inside itself", "\"Nowhere\""})
        EXPECT_GE(trace.Count(told), 1u) << told;
}

// A # takes the number from the value passed in. Without one, a single gap makes the whole
// rectangle unknown.
TEST(LayoutElement, KeepsNumbersOnlyWhereThereAreAny) {
    String problem;
    const RefPointer<LayoutElement> element = LayoutElement::Parse(R"(<A all="1,2,3,4" some="1,#,3,4"/>)", "", problem);
    const Rect kept(9, 9, 9, 9);
    EXPECT_EQ(element->ReadRect("all"), Rect(1, 2, 3, 4));
    EXPECT_EQ(element->ReadRect("some", kept), Rect(1, 9, 3, 4));
    EXPECT_EQ(element->ReadRect("some"), std::nullopt);
}

// A # keeps the old number and still counts as read. Text that is no number, or nan, sets its
// place to 0 and ends the reading, so "1,x,3,4" gives 1, 0 and leaves both nines. Where the text
// merely ends, the rest is untouched.
TEST(AttributeReader, TakesOneCharacterBetweenValues) {
    const struct {
        const char* text;
        bool isWhole;
        Rect rect;
    } cases[] = {
        {"1,2 3, 4", true, {1, 2, 3, 4}}, {"#,#,3,#", true, {9, 9, 3, 9}},    {"1,2", false, {1, 2, 9, 9}},
        {"1,x,3,4", false, {1, 0, 9, 9}}, {"1,nan,3,4", false, {1, 0, 9, 9}},
    };
    for (const auto& c : cases) {
        Rect rect(9, 9, 9, 9);
        EXPECT_EQ(AttributeReader(c.text).ReadEach({&rect.x0, &rect.y0, &rect.x1, &rect.y1}), c.isWhole) << c.text;
        EXPECT_EQ(rect, c.rect) << c.text;
    }
    AttributeReader reader("RIGHT, -12,Yes");
    // A keyword must match as a whole, whatever its case: "rig" is passed over for "right", at
    // index 1. Each read goes on where the last one stopped, and past the end there is no value.
    EXPECT_EQ(reader.ReadKeyword({"rig", "right"}), 1u);
    EXPECT_EQ(reader.ReadInteger(), -12);
    EXPECT_EQ(reader.ReadBool(), true);
    EXPECT_EQ(reader.ReadNumber(), std::nullopt);
}
