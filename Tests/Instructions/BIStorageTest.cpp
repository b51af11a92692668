/*
 * Checks how a stored guide is read from the steps of a file, turned into lists of events, and
 * written out again. The fixture is a tower of four bricks, "a" to "d". On the way in, a short
 * text becomes steps, the storage loads them, and its event lists are printed as text; on the way
 * out, events are put into the storage, saved to the model and printed with the names of their
 * steps. So most cases are just strings to compare. The last test listens to a holder while its
 * storage is replaced and cleared.
 */
#include "Instructions/BI.h"
#include "Model/SceneMaps.h"
#include "TestGuide.h"

namespace PLOQ {
namespace {
// The steps of a file as text: "{...}" is a step, "*" a camera, and "?" a part that was not loaded.
struct StoredGuide : TestGuide {
    using FileEvents = BasicArray<RefPointer<StorageScene2::BIEvent>>;

    StoredGuide() : TestGuide(4) {
        // Saving fills the model and a map from elements to their bones. Loading needs the way
        // back, from bone to element, so the loop turns the map round.
        scene->SaveToStorageScene2(model, saved);
        for (const auto& [element, bone] : saved.elements)
            loaded.elements[bone] = const_cast<PrimitiveElement*>(element);
    }

    bool Load(std::string_view text, const String& name = {}) {
        StorageScene2::BI stored{name, {}};
        // The lists that are still open, the innermost last. The pointers stay good while the
        // lists grow, because each step is allocated by itself.
        std::vector<FileEvents*> open{&stored.events};
        for (const char sign : text) {
            FileEvents& events = *open.back();
            if (sign == '{') {
                auto* step = new StorageScene2::BIStep;
                events.PushBack(step);
                open.push_back(&step->children);
            } else if (sign == '}') {
                open.pop_back();
            } else if (sign == '*') {
                events.PushBack(new StorageScene2::BICamera(camera.Get()));
            } else {
                // A new part has no bone in the loaded map, so the storage cannot find its
                // element. A letter finds its brick by position: 'c' is bricks[2].
                events.PushBack(new StorageScene2::BIPart(sign == '?' ? new StorageScene2::Part(1)
                                                                      : model.bricks[sign - 'a']->parts[0].Get()));
            }
        }
        return storage.LoadFromStorageScene2(stored, loaded, *scene);
    }

    // With the names of the steps.
    std::string Write(const FileEvents& events) const {
        std::string text;
        for (const RefPointer<StorageScene2::BIEvent>& event : events) {
            if (const auto* step = dynamic_cast<const StorageScene2::BIStep*>(event.Get()))
                text += std::string(step->name.Data(), step->name.Data() + step->name.Length()) + "{" +
                        Write(step->children) + "}";
            else if (const auto* part = dynamic_cast<const StorageScene2::BIPart*>(event.Get()))
                text += static_cast<char>('a' + (model.bricks.Find(part->part->brick) - model.bricks.begin()));
            else
                text += '*';
        }
        return text;
    }

    // The root list comes first, then each substep with its own list: "|ab|(cd) (cd)=|c|d" adds cd
    // in the second step, after building it in two.
    std::string GetLists() {
        BIEventMap events;
        EXPECT_TRUE(storage.ToEventMap(GetRepository(), events));
        std::string text = Text(events.root);
        for (const auto& [substep, content] : events.substeps)
            text += " " + Text(substep) + "=" + Text(content);
        return text;
    }

    StorageScene2 model;
    SceneSaveMap saved;
    SceneLoadMap loaded;
    RefPointer<StorageScene2::Camera> camera{new StorageScene2::Camera};
    BIStorage storage;
};
}

TEST(BIStorage, ReadsTheStepsOfAFile) {
    // Empty steps vanish, and cameras do not show in the lists. Beside parts, {bc} becomes a
    // substep, but the single brick of {d} is simply added. A step around the whole model makes no
    // substep, and {{{cd}}} comes down to one.
    const struct {
        const char *name, *file, *lists;
    } cases[] = {
        {"no steps", "", ""},
        {"plain", "*{ab}{}{cd}", "|ab|cd"},
        {"a part named twice in its step", "{abacd}", "|abcd"},
        {"a step of steps", "{ab}{{c}*{d}}", "|ab|(cd) (cd)=|c|d"},
        {"steps beside parts", "{a{bc}{d}}", "|a(bc)d (bc)=|bc"},
        {"both again, inside those", "{a{b{cd}}}", "|a(bcd) (bcd)=|b(cd) (cd)=|cd"},
        {"a step of everything", "{{ab}{{{cd}}}}", "|ab|(cd) (cd)=|cd"},
    };
    for (const auto& c : cases) {
        StoredGuide test;
        EXPECT_TRUE(test.Load(c.file)) << c.name;
        EXPECT_EQ(test.GetLists(), c.lists) << c.name;
    }
}

TEST(BIStorage, DropsAGuideThatDoesNotFit) {
    // All four bricks are in it, so only the depth can be the reason to refuse it.
    const std::string deep = std::string(70, '{') + "abcd" + std::string(70, '}');
    for (const char* file : {"a{bcd}", "{abc}", "{abc}{cd}", "{abcd?}", "{abc}{{d?}}", "{abcd}{{}}", "{abc}{{d}}",
                             "{*abcd}", "*", deep.c_str()}) {
        StoredGuide test;
        EXPECT_FALSE(test.Load(file)) << file;
        EXPECT_TRUE(test.storage.IsEmpty()) << file;
    }
}

TEST(BIStorage, CutsANameThatWouldSwellTheFile) {
    StoredGuide test;
    ASSERT_TRUE(test.Load("{ab}{cd}", std::string(2'000'000, 'n').c_str()));
    ASSERT_TRUE(test.storage.SaveToStorageScene2(test.model, test.saved));
    // The name is put before the name of each step, so uncut it would be written twice here.
    // EXPECT_EQ would print both texts on a failure, however long they are.
    const std::string name(100, 'n');
    EXPECT_TRUE(test.Write(test.model.buildingInstructions.Front().events) == name + "Step1{ab}" + name + "Step2{cd}");
}

TEST(BIStorage, WritesEventsAsNamedSteps) {
    // The empty step in "|ab||(cd)" is not written and takes no number, so the substep still lands
    // in Step2.
    const struct {
        const char *name, *root, *content, *file;
    } cases[] = {
        {"a substep by itself", "|ab|(cd)", "|c|d", "*Step1{ab}Step2{*Step2Substep1{c}Step2Substep2{d}}"},
        {"beside bricks", "|ab(cd)", "|c|d",
         "*Step1{abStep1Substep1{*Step1Substep1Substep1{c}Step1Substep1Substep2{d}}}"},
        {"without a list", "|ab||(cd)", "", "*Step1{ab}Step2{Step2Substep1{cd}}"},
    };
    for (const auto& c : cases) {
        StoredGuide test;
        BIEventMap events{test.Events(c.root), {}};
        // Each root text begins with "|", so its first event can be exchanged for a step with a
        // camera. The jumper and the marker leave no trace in the expected files.
        events.root[0] = BIEvent::Step(test.camera.Get());
        events.root.Append({BIEvent::Jumper(), BIEvent::Marker()});
        // The substep begins with the same camera as the root, and the model must still end up
        // with a single one.
        if (*c.content)
            (events.substeps[test["cd"].AsSubstep()] = test.Events(c.content))[0] = events.root[0];
        ASSERT_TRUE(test.storage.SetFromEvents(events)) << c.name;
        ASSERT_TRUE(test.storage.SaveToStorageScene2(test.model, test.saved)) << c.name;
        EXPECT_EQ(test.Write(test.model.buildingInstructions.Front().events), c.file) << c.name;
        EXPECT_EQ(test.model.cameras.Size(), 1u) << c.name;
    }
}

TEST(BIStorage, LeavesNothingBehindWhenItFails) {
    StoredGuide test;
    BIEventMap events{test.Events("|ab|(cd)"), {}};
    // This list has no step before its first brick, unlike the lists that are accepted above.
    events.substeps[test["cd"].AsSubstep()] = test.Events("cd");
    EXPECT_FALSE(test.storage.SetFromEvents(events));
    EXPECT_TRUE(test.storage.IsEmpty());

    ASSERT_TRUE(test.Load("*{ab}{{cd}}"));
    // Now one element has no bone to be saved as. The guide begins with a camera, so the check
    // below also notices if that is left in the model.
    test.saved.elements.erase(std::prev(test.saved.elements.end()));
    EXPECT_FALSE(test.storage.SaveToStorageScene2(test.model, test.saved));
    EXPECT_TRUE(test.model.buildingInstructions.IsEmpty() && test.model.cameras.IsEmpty());
}

TEST(BI, TellsWhetherThereIsAGuide) {
    struct Listener : BuildingGuideObserver {
        void OnBuildingGuideChanged(bool hasGuide) override { heard += hasGuide ? 'y' : 'n'; }
        std::string heard;
    } listener;
    StoredGuide test;
    ASSERT_TRUE(test.Load("{abcd}"));
    BI holder;
    listener.SetSubject(&holder);
    holder.SetStorage(new BIStorage);
    holder.SetStorage(new BIStorage(test.storage));
    EXPECT_TRUE(holder.HasBuildingGuide());
    holder.Clear();
    holder.Clear();
    EXPECT_FALSE(holder.HasBuildingGuide());
    // The last two letters belong to the two calls of Clear: listeners are told even when nothing
    // is left to clear.
    EXPECT_EQ(listener.heard, "nynn");
}
}
