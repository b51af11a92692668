/*
 * Translates the tree of records to and from the steps of a model file. Loading copies the stored
 * events recursively, finds the scene's elements through the load map, and then converts the
 * result to events as a test of whether the guide fits. Saving goes the other way through
 * RecordWriter, which builds the whole stored guide and collects its cameras before the model is
 * touched. Both need the map that loading or saving the scene has filled.
 */
#include "Instructions/BIStorage.h"
#include "Foundation/TraceHook.h"
#include "Instructions/BIBrickRepository.h"
#include "Instructions/BIEvent.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/SceneMaps.h"

// Between the records and a model file. Between records and events: BIStorageEvents.cpp.
namespace PLOQ {
using Event = BIStorage::Event;
using StoredEvents = BasicArray<RefPointer<StorageScene2::BIEvent>>;

// These are defined here, where PrimitiveElement.h is included; the header only declares that
// class.
BIStorage::Event::Event(Kind newKind) : kind(newKind) {}
BIStorage::Event::Event(const Event&) = default;
BIStorage::Event::Event(Event&&) noexcept = default;
BIStorage::Event::~Event() = default;

void BIStorage::Clear() {
    name = String();
    records.Clear();
    bookmark = {};
}

// Bones that the scene didn't load are skipped. With no part, or none of its bones loaded, the
// record has no elements, which ReadRecords takes as a failure.
static Event ReadPart(const StorageScene2::BIPart& stored, const SceneLoadMap& loaded) {
    Event part(Event::Kind::Part);
    if (!stored.part)
        return part;
    for (const RefPointer<StorageScene2::Bone>& bone : stored.part->bones)
        if (const auto found = loaded.elements.find(bone.Get()); found != loaded.elements.end())
            part.elements.PushBack(found->second);
    return part;
}

static bool ReadRecords(const StoredEvents& events, const SceneLoadMap& loaded, unsigned depth,
                        BIStorage::Events& records) {
    // Limits the recursion for files with endless nesting. The outermost list has depth 0, so
    // lists down to depth 64 are read, and one deeper fails the whole guide.
    constexpr unsigned deepest = 64;
    if (depth > deepest)
        return false;
    for (const RefPointer<StorageScene2::BIEvent>& event : events) {
        switch (event->type) {
        case StorageScene2::BIEvent::Step: {
            const auto& stored = static_cast<const StorageScene2::BIStep&>(*event);
            // An empty step is passed over here, as ToEventMap would refuse the whole guide for
            // one at the outermost level.
            if (stored.children.IsEmpty())
                break;
            Event step(Event::Kind::Step);
            step.exploded = stored.exploded;
            step.explosion = stored.a;
            if (!ReadRecords(stored.children, loaded, depth + 1, step.children))
                return false;
            records.PushBack(std::move(step));
            break;
        }
        case StorageScene2::BIEvent::Camera:
            records.PushBack(Event(Event::Kind::Camera));
            records.Back().camera = static_cast<const StorageScene2::BICamera&>(*event).camera;
            break;
        case StorageScene2::BIEvent::Part:
            records.PushBack(ReadPart(static_cast<const StorageScene2::BIPart&>(*event), loaded));
            // Later code takes the first element of a part without asking, so a part without
            // elements must not get into the records.
            if (records.Back().elements.IsEmpty())
                return false;
            break;
        }
    }
    return true;
}

bool BIStorage::LoadFromStorageScene2(const StorageScene2::BI& stored, const SceneLoadMap& loaded, const Scene& scene) {
    Clear();
    // Saving puts it before the name of each step.
    constexpr unsigned longestName = 100;
    // The prefix is repeated in the name of each step at each depth, so its length counts many
    // times over.
    name = stored.name.Substring(0, longestName);
    // A guide without steps is valid and keeps its name.
    if (stored.events.IsEmpty())
        return true;
    BIBrickRepository repository(scene);
    BIEventMap events;
    // The events are thrown away. The conversion is run for its checks: each primitive of the
    // scene must be placed exactly once, in well-formed steps.
    if (ReadRecords(stored.events, loaded, 0, records) && ToEventMap(repository, events))
        return true;
    TraceLine("Building Guide: The stored guide doesn't fit its model, and is left out");
    Clear();
    return false;
}

namespace {
// Builds stored events from records. A null event at any depth makes the Write calls above it
// return false, so a guide is written whole or not at all.
class RecordWriter {
public:
    explicit RecordWriter(const SceneSaveMap& newSaved) : saved(newSaved) {}

    bool Write(const BIStorage::Events& records, const String& prefix, StoredEvents& events) {
        // Counts steps only, so cameras and parts between them leave no gaps in the names.
        unsigned stepCount = 0;
        for (const Event& record : records) {
            RefPointer<StorageScene2::BIEvent> event;
            switch (record.kind) {
            case Event::Kind::Step: event = WriteStep(record, prefix, ++stepCount); break;
            case Event::Kind::Camera: event = WriteCamera(record); break;
            case Event::Kind::Part: event = WritePart(record); break;
            }
            if (!event)
                return false;
            events.PushBack(event);
        }
        return true;
    }

    // Each once, in the order of their first use.
    BasicArray<RefPointer<StorageScene2::Camera>> cameras;

private:
    // Names grow with the depth: for a guide called "Castle" the second step is "CastleStep2", and
    // the first step inside it "CastleStep2Substep1".
    RefPointer<StorageScene2::BIEvent> WriteStep(const Event& record, const String& prefix, unsigned number) {
        const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
        step->name = prefix;
        step->name.AppendUInt(number);
        step->exploded = record.exploded;
        step->a = record.explosion;
        return Write(record.children, step->name + "Substep", step->children) ? step : nullptr;
    }

    RefPointer<StorageScene2::BIEvent> WriteCamera(const Event& record) {
        // A record without a camera is still written as an event, but adds nothing to the list.
        if (record.camera && !cameras.Contains(record.camera))
            cameras.PushBack(record.camera);
        return new StorageScene2::BICamera(record.camera.Get());
    }

    RefPointer<StorageScene2::BIEvent> WritePart(const Event& record) const {
        // One unsaved element is enough to refuse the part, as the file would otherwise name a
        // part that lacks some of its bones.
        for (const RefPointer<PrimitiveElement>& element : record.elements)
            if (!saved.elements.Contains(element.Get()))
                return nullptr;
        // All elements of a record come from one part, so the first one leads to it.
        const Part* part = record.elements.Front()->GetPart();
        const auto stored = part ? saved.parts.find(part) : saved.parts.end();
        return stored != saved.parts.end() ? new StorageScene2::BIPart(stored->second) : nullptr;
    }

    const SceneSaveMap& saved;
};
}

bool BIStorage::SaveToStorageScene2(StorageScene2& model, const SceneSaveMap& saved) const {
    StorageScene2::BI stored{name, {}};
    RecordWriter writer(saved);
    // Writing goes to a local guide, so a failure up to here leaves the model as it was.
    if (saved.elements.IsEmpty() || !writer.Write(records, name + "Step", stored.events))
        return false;
    // Cameras that the model already has are not added again.
    for (const RefPointer<StorageScene2::Camera>& camera : writer.cameras)
        if (!model.cameras.Contains(camera))
            model.cameras.PushBack(camera);
    model.buildingInstructions.PushBack(std::move(stored));
    return true;
}
}
