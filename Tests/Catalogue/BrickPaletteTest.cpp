/*
 * Builds palettes from small bags written as XML into a folder in memory, and checks how bricks
 * are read, merged, looked up, described, filtered and put in order. The fixture loads the sample
 * catalogue once for each test; LoadBag turns XML into a bag, and Store makes a brick as a model
 * file would hold it. Stored bricks pass through BuildPaletteBrick or BuildPaletteBricks, which
 * fit them to the catalogue, before a palette or a filter sees them. The last two tests check text
 * matching and main groups on their own.
 */
#include "Catalogue/BrickPalette.h"
#include "Catalogue/BrickDescription.h"
#include "Catalogue/BrickFilter.h"
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"
#include "Catalogue/BrickSortKey.h"
#include "Catalogue/PaletteBricksOfModel.h"
#include "SampleCatalogue.h"
#include "Settings/LocalizedString.h"
#include "Support/IsNear.h"
#include "Support/TraceListener.h"

using namespace PLOQ;

// A bag folder beside the sample catalogue.
class Palette : public testing::Test {
protected:
    // Both files have fixed names, so each call overwrites those of the call before, and tests can
    // load several bags in turn. They also stay in the folder afterwards, where a test can damage
    // one and load again.
    RefPointer<BrickPalette::Bag> LoadBag(const char* brand, const char* entries, const char* flags = "") {
        folder.Write("Info.baxml", AString("<BAXML versionMajor='1'><Bag name='Box' version='1.5' brand='") + brand +
                                       "' " + flags + "/></BAXML>");
        folder.Write("Box.paxml", AString("<PAXML versionMajor='1'><Bag>") + entries + "</Bag></PAXML>");
        RefPointer<BrickPalette::Bag> bag(new BrickPalette::Bag);
        EXPECT_TRUE(BrickPaletteBagLoaderPAXML::Load(folder.Get(), *bag, *database, names));
        return bag;
    }

    // Each part with one bone.
    static RefPointer<StorageScene2::Brick> Store(unsigned design,
                                                  const BasicArray<Pair<unsigned, BasicArray<unsigned>>>& parts) {
        const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(design));
        for (const auto& [partDesign, materials] : parts) {
            brick->parts.PushBack(new StorageScene2::Part(partDesign));
            brick->parts.Back()->materials = materials;
            brick->parts.Back()->bones.PushBack(new StorageScene2::Bone);
        }
        return brick;
    }

    SampleCatalogue catalogue;
    // Has to stand below the catalogue, from which it is loaded when the fixture is built.
    RefPointer<BrickDatabase> database = catalogue.Load();
    MemoryFolder folder;
    BasicSet<CollectionEntry> names;
};

TEST_F(Palette, ReadsBagsAndDropsWhatDoesNotFit) {
    const auto bag = LoadBag("Crafton", R"(
        <Brick designID="1001" materialID="1" quantity="2" ItemNos="7">
            <SubMaterial surfaceID="1" materialID="26"/><Decoration surfaceID="1" decorationID="501"/></Brick>
        <Brick designID="1001" materialID="1" quantity="3"><SubMaterial surfaceID="1" materialID="26"/>
            <Decoration surfaceID="1" decorationID="501"/></Brick>
        <Assembly designID="2001" quantity="1"><Part designID="1302" materialID="1"/><Thing><Brick/></Thing></Assembly>
        <Brick designID="5" materialID="1"/>                                              <!-- no such design -->
        <Brick designID="1001"/>                                                          <!-- no colour -->
        <Brick designID="1001" materialID="1"><SubMaterial surfaceID="2" materialID="1"/></Brick>
        <Brick designID="1001" materialID="1"><Decoration surfaceID="1" decorationID="502"/></Brick>
        <Brick designID="2001" materialID="1"/><Assembly designID="1001"/>
        <Assembly designID="2001"><Part designID="1001" materialID="1"/></Assembly>
        <Assembly designID="2001" quantity="5"><Part designID="1302" materialID="1">      <!-- no such surface -->
            <SubMaterial surfaceID="0" materialID="1"/></Part></Assembly>)",
                             "buyable='true' countable='1'");
    // The first two entries are the same brick in the same colours and become one with 2 + 3 = 5
    // pieces. The first assembly is kept and the unknown element in it passed over. The others are
    // dropped: a design, colour, surface or decoration is missing, Brick and Assembly are mixed
    // up, or the part doesn't belong to the assembly.
    ASSERT_EQ(bag->quantities.Size(), 2u);
    EXPECT_EQ(bag->name, "Box");
    // A version of two numbers is filled up with zeros: 1.5 becomes 1, 5, 0, 0.
    EXPECT_EQ(names.begin()->version, (Version{1, 5, 0, 0}));
    const auto& [brick, quantity] = *bag->quantities.begin();
    EXPECT_EQ(quantity, 5u);
    EXPECT_EQ(brick->itemNos, "7");
    // The brick's material covers its surfaces, and a SubMaterial then replaces that of its own
    // surface: 1, 1 becomes 1, 26.
    EXPECT_EQ(brick->parts[0]->materials, BasicArray<unsigned>({1, 26}));
    EXPECT_EQ(brick->GetPart(0).GetDecoration(1), 501u);
    const auto& [assembly, assemblyQuantity] = *std::next(bag->quantities.begin());
    EXPECT_EQ(assemblyQuantity, 1u);
    // The entry gives a colour for 1302 only, so the 21 of part 1301 doesn't come from the bag.
    EXPECT_EQ(assembly->parts[0]->materials[0], 21u);
    EXPECT_EQ(assembly->parts[1]->materials[0], 1u);
}

TEST_F(Palette, TracesWhichBrickItDrops) {
    const TraceListener trace;
    TraceHook::Instance().SetFlag(TraceHook::Verbose);
    LoadBag("Crafton", "<Brick designID='1001' materialID='1'><SubMaterial surfaceID='2' materialID='1'/></Brick>");
    // The flag belongs to the one TraceHook that the tests share, so it is taken back at once.
    TraceHook::Instance().SetFlag(TraceHook::Verbose, false);
    EXPECT_EQ(trace.Count("Brick: 1001 is missing surface: 2"), 1u) << trace.GetText();
}

TEST_F(Palette, FilesBagsByEdition) {
    class Listener : public BrickPaletteObserver {
    public:
        void OnBagAdded(const BrickPalette::Bag&) override { ++bags; }
        void OnPaletteChanged() override { ++changes; }
        int bags = 0, changes = 0;
    };
    const RefPointer<BrickPalette> palette(new BrickPalette(QMZBrands::Crafton));
    const RefPointer<Listener> listener(new Listener);
    listener->SetSubject(palette.Get());
    const char* const twoColours = "<Brick designID='1001' materialID='1' quantity='1'/>"
                                   "<Brick designID='1001' materialID='21' quantity='1'/>";
    palette->AddBag(*LoadBag("Crafton", twoColours));
    palette->BeginUpdate();
    palette->AddBag(*LoadBag("Crafton", twoColours, "buyable='true'"));
    palette->AddBag(*LoadBag("PLOQVennmoor", twoColours));
    palette->EndUpdate();
    // The first bag is reported by itself. The two between BeginUpdate and EndUpdate aren't
    // reported one by one but bring a single OnPaletteChanged.
    EXPECT_EQ(listener->bags, 1);
    EXPECT_EQ(listener->changes, 1);
    // Both Crafton bags hold the same two bricks, which stand here once. Only the second bag is
    // buyable, and that is enough to make the shared entry buyable.
    EXPECT_EQ(palette->GetCurrentBricks().Size(), 2u);
    EXPECT_TRUE((*palette->GetCurrentBricks().begin())->buyable);
    EXPECT_EQ(palette->GetBricks(BrickPaletteBuckets::Others).Size(), 2u);
    // Where the user chooses the colour, a design stands once.
    EXPECT_EQ(palette->GetBricks(BrickPaletteBuckets::PLOQVennmoor).Size(), 1u);
    EXPECT_EQ(palette->GetCurrentMaterialGrid(*database).GetRows(MaterialGrid::Solid)[0][0], 1u);

    const BrickPalette::Brick& red = **palette->GetCurrentBricks().begin();
    // The very entry has to come back, not an equal copy.
    EXPECT_EQ(palette->FindBrick(red, *database), &red);
    // The palette has no bag of this brand, and the current bucket becomes Others.
    palette->OnBrandChanged(QMZBrands::Robokin);
    EXPECT_EQ(palette->GetCurrentBucket(), BrickPaletteBuckets::Others);
}

TEST_F(Palette, FindsAnEntryForEveryBrickOfAScene) {
    const RefPointer<BrickPalette> palette(new BrickPalette(QMZBrands::Crafton));
    palette->AddBag(*LoadBag("Crafton", "<Brick designID='1001' materialID='1'/>"));
    // Turns stored materials into a palette brick and asks for its entry in both ways. The second
    // call also shows that an entry added by the first is found again and not added twice.
    const auto find = [&](const BasicArray<unsigned>& materials) {
        const auto brick = BuildPaletteBrick(*Store(1001, {{1001, materials}}), *database);
        const auto entry = palette->FindOrAddBrick(*brick, *database);
        EXPECT_EQ(palette->FindOrAddBrick(*brick, PaletteBrickColours(*brick), *database), entry);
        return entry;
    };
    const BrickPalette::Bricks& extended = palette->GetBricks(BrickPaletteBuckets::QMZExtended);
    const auto white = *palette->GetCurrentBricks().begin();
    // A second surface with material 0 counts like one in the colour of the first, so 1, 0 and 1,
    // 1 are the same brick and nothing has to be added.
    EXPECT_EQ(find({1, 0}), white);
    EXPECT_EQ(find({1, 1}), white);
    EXPECT_TRUE(extended.IsEmpty());

    // No box has this colour yet, so the entry is added to QMZExtended.
    const auto red = find({21, 0});
    EXPECT_EQ(find({1, 26}), red) << "colours that no box has share the entry of their design";
    ASSERT_EQ(extended.Size(), 1u);
    EXPECT_EQ(*extended.begin(), red);
    // The shared entry keeps the colours of the brick that first asked for it, 21, and not those
    // of the later 1, 26.
    EXPECT_EQ(red->parts[0]->materials[0], 21u);

    palette->AddBag(*LoadBag("Crafton", "<Brick designID='1001' materialID='21'/>"));
    EXPECT_NE(find({21, 0}), red) << "a box has it now";
    palette->OnBrandChanged(QMZBrands::QMZExtended);
    // With QMZExtended as the current brand its shared entry comes first, even for colours that a
    // box has.
    EXPECT_EQ(find({1, 0}), red);
    // A brick without parts has no design to look up and gets no entry.
    EXPECT_FALSE(palette->FindOrAddBrick(BrickPalette::Brick(), *database));
}

TEST_F(Palette, TakesOnlyStoredBricksThatFitTheCatalogue) {
    const auto boneless = Store(1001, {{1001, {1, 0}}}), overprinted = Store(1001, {{1001, {1, 0}}});
    boneless->parts[0]->bones.Clear();
    overprinted->parts[0]->decorations = {0, 501, 501};
    StorageScene2 model;
    // Those that don't fit, in turn: an unknown design, a 1301 in place of the second 1302, a 1302
    // too few, one material where 1001 has two surfaces, a part without a bone, and three
    // decorations for two surfaces. The order of the parts doesn't matter: the first that fits
    // begins with a 1302.
    model.bricks = {
        Store(5, {{5, {1}}}),
        Store(2001, {{1302, {1}}, {1301, {1}}, {1302, {26}}}), // fits
        Store(2001, {{1302, {1}}, {1301, {1}}, {1301, {1}}}),
        Store(2001, {{1302, {1}}, {1301, {1}}}),
        Store(1001, {{1001, {1}}}),
        boneless,
        overprinted,
        Store(1001, {{1001, {21, 0}}}), // fits
    };
    BasicArray<RefPointer<BrickPalette::Brick>> bricks;
    // Keep answers false because some bricks didn't fit, but still hands out the two that did and
    // leaves the model as it was.
    EXPECT_FALSE(BuildPaletteBricks(model, *database, bricks, InvalidBricks::Keep));
    EXPECT_EQ(model.bricks.Size(), 8u);
    ASSERT_EQ(bricks.Size(), 2u);
    EXPECT_EQ(bricks[0]->parts[2]->materials[0], 26u);
    // DropFromModel takes the misfits out of the model, so what is left fits and the answer is
    // true.
    EXPECT_TRUE(BuildPaletteBricks(model, *database, bricks, InvalidBricks::DropFromModel));
    ASSERT_EQ(model.bricks.Size(), 2u);
    EXPECT_EQ(model.bricks[1]->designID, 1001u);
}

TEST_F(Palette, DescribesBricksLineByLine) {
    const auto single = Store(1001, {{1001, {21, 0}}});
    single->itemNos = "7";
    // The place in the list is the surface and 0 means no decoration, so this is decoration 501 on
    // surface 1, described below as "Deco: 1, 501".
    single->parts[0]->decorations = {0, 501};
    // This line comes twice for 1001, which has two surfaces: the 0 of the second is described as
    // the colour of the first.
    const String red = "Material: 21 - " + LocalizedString("Material21") + "\r\n";
    EXPECT_EQ(DescribeStorageBrick(*database, *single),
              "Brick\r\nPart: 1001 (7) \r\n" + red + red + "Deco: 1, 501\r\n");
    EXPECT_EQ(DescribePaletteBrick(*database, *BuildPaletteBrick(*single, *database)),
              "Brick\r\nPart: 1001 (7) \r\nMaingroup: 201\r\n" + red + red + "Deco: 1, 501\r\n");
    const auto wheels = BuildPaletteBrick(*Store(2001, {{1301, {21}}, {1302, {21}}, {1302, {21}}}), *database);
    EXPECT_EQ(DescribePaletteBrick(*database, *wheels),
              "Wheels\r\nAssembly: 2001 () \r\nMaingroup: 203 (1)\r\n  Part: 1301\r\n    " + red +
                  "  Part: 1302\r\n    " + red + "  Part: 1302\r\n    " + red);

    const DescriptionBrickFilter filter(database, "4711");
    // The filter has now looked at the brick once without its number. If it remembered the brick's
    // text from here, the second Match would fail.
    EXPECT_FALSE(filter.Match(*wheels));
    wheels->itemNos = "4711";
    EXPECT_TRUE(filter.Match(*wheels)) << "item numbers that came later";
}

TEST_F(Palette, KeepsLibraryGroupsInTheirOrder) {
    const RefPointer<BrickPalette> palette(new BrickPalette(QMZBrands::Crafton));
    const char* const names[] = {"gate", "house", "arch"};
    for (const char* name : names) {
        // The group needs a real file, since removing the group is to delete it.
        folder.Write(name, "");
        const RefPointer<StorageScene2> model(new StorageScene2);
        palette->AddLibraryGroup(model, folder.GetPath(name)); // without an edition it is none
        model->metas.PushBack({{{"name", "Crafton"}}, "Brand", ""});
        // The same model is added under two paths. It stays one group and takes the later path, so
        // the nine calls leave three groups.
        palette->AddLibraryGroup(model, folder.GetPath("elsewhere"));
        palette->AddLibraryGroup(model, folder.GetPath(name));
    }
    const auto& groups = palette->GetLibraryGroups();
    ASSERT_EQ(groups.Size(), 3u);
    // The groups stand as they were added; by name, arch would come first.
    for (unsigned i = 0; i < 3; ++i)
        EXPECT_TRUE(groups[i].path.GetFullPath() == folder.GetPath(names[i]).GetFullPath()) << i;
    EXPECT_TRUE(palette->RemoveLibraryGroup(groups[1].model));
    EXPECT_FALSE(folder.GetPath("house").FileExists());
    EXPECT_EQ(groups.Size(), 2u);
}

TEST_F(Palette, RefusesDamagedFolders) {
    const RefPointer<BrickPalette::Bag> bag(new BrickPalette::Bag);
    const auto load = [&] { return BrickPaletteBagLoaderPAXML::Load(folder.Get(), *bag, *database, names); };
    // The folder is still empty, so there is no description of the bag to read.
    EXPECT_FALSE(load());
    // Writes a pair of files that load, so that each refusal below comes from the one file that is
    // changed.
    LoadBag("Vantrel", "");
    // A version that is too new, XML that breaks off, and an empty file.
    for (const char* text : {"<PAXML versionMajor='2'/>", "<PAXML versionMajor='1'><Bag>", ""}) {
        folder.Write("Box.paxml", text);
        EXPECT_FALSE(load()) << text;
    }
    // Well-formed XML with another root is no reason to refuse the folder.
    folder.Write("Box.paxml", "<House/>");
    EXPECT_TRUE(load());
    // The brand decides where a bag is filed, so an unknown one is refused.
    folder.Write("Info.baxml", "<BAXML versionMajor='1'><Bag name='Box' brand='Nobody'/></BAXML>");
    EXPECT_FALSE(load());
}

TEST_F(Palette, FiltersBricks) {
    const auto bag = LoadBag("Crafton",
                             "<Brick designID='1001' materialID='1' quantity='4'/>"
                             "<Brick designID='1001' materialID='21' quantity='1'/>",
                             "countable='true'");
    const BrickPalette::Brick& white = *bag->quantities.begin()->first;
    const RefPointer<CompositeBrickFilter> all(new CompositeBrickFilter);
    // Without any filter inside, every brick matches and there is nothing to count.
    EXPECT_TRUE(all->Match(white));
    EXPECT_FALSE(all->IsCounted());
    all->SetFilter(RefPointer<BrickFilter>(new BoxBrickFilter(bag)));
    // The number comes from the box, which holds four of this brick.
    EXPECT_EQ(all->GetCount(white), 4u);
    all->SetFilter(RefPointer<BrickFilter>(new MaterialBrickFilter(21)));
    EXPECT_FALSE(all->Match(white));
    // A new filter replaces the one of its own kind. If both stayed, material 21 would still keep
    // this brick out.
    all->SetFilter(RefPointer<BrickFilter>(new MaterialBrickFilter(1)));
    EXPECT_TRUE(all->Match(white));
    // Capitals don't matter, and the design number is searched like the name. 1002 differs from
    // 1001 in one digit only and still must not match.
    for (const auto& [text, matches] : {std::pair("stein", false), {"BRICK", true}, {"1001", true}, {"1002", false}}) {
        all->SetFilter(RefPointer<BrickFilter>(new DescriptionBrickFilter(database, text)));
        EXPECT_EQ(all->Match(white), matches) << text;
    }
}

// The best place in the text counts, so brick in "a brick 2x4" costs nothing. A letter too few or
// too many costs 2, and so does a wrong vowel as in bruck. An x in place of the r costs 4, as does
// the digit 3 in place of 4, so a wrong number weighs more than a small slip. In an empty text
// each of the three letters is missing: 3 x 2 = 6.
TEST(StringMatch, ForgivesOneSlipButNoWrongNumber) {
    const struct {
        const char* typed;
        const char* text;
        unsigned distance;
    } cases[] = {{"brick", "a brick 2x4", 0}, {"brik", "a brick", 2}, {"bricks", "a brick", 2}, {"bruck", "a brick", 2},
                 {"bxick", "a brick", 4},     {"2x3", "a 2x4", 4},    {"2x4", "a 2 x 4", 2},    {"abc", "", 6}};
    for (const auto& c : cases)
        EXPECT_EQ(StringMatch(c.typed).Distance(c.text), c.distance) << c.typed << " in " << c.text;
}

// Some groups are first led to another that stands for them, and the place is then asked for that
// one: 208 becomes 206 at place 5, and 351 becomes 274 at 16. Group 0 at 100 stands behind these,
// but before group 100 at 200 and group 950 at 999.
TEST(BrickSortKey, OrdersMainGroupsAsPeopleLookForThem) {
    for (const auto& [group, canonical, index] : {Triple{201u, 201u, 0u},
                                                  {208u, 206u, 5u},
                                                  {351u, 274u, 16u},
                                                  {100u, 100u, 200u},
                                                  {950u, 950u, 999u},
                                                  {0u, 0u, 100u}}) {
        EXPECT_EQ(GetCanonicalMainGroup(group), canonical) << group;
        EXPECT_EQ(GetMainGroupSortIndex(canonical), index) << group;
    }
}
