#pragma once
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
class BIBrickRepository;
class PrimitiveElement;
class Scene;
struct BIEventMap;
struct SceneLoadMap;
struct SceneSaveMap;

// A building guide as it is kept with a scene: a tree of steps that names the scene's own parts. It stands between the
// steps of a model file and the events that are generated and played. One thread at a time.
//
//     scene->LoadFromStorageScene2(model, loaded, ...);
//     RefPointer<BIStorage> storage(new BIStorage);
//     if (!model.buildingInstructions.IsEmpty())
//         storage->LoadFromStorageScene2(model.buildingInstructions.Front(), loaded, *scene);
//     holder->SetStorage(storage);
class BIStorage : public Object {
public:
    // A record of that tree, not to be confused with the BIEvents of the generators.
    struct Event {
        enum class Kind { Step, Camera, Part };
        explicit Event(Kind newKind);
        Event(const Event&);
        Event(Event&&) noexcept;
        ~Event();

        Kind kind;
        // Of a step: what is in it.
        BasicArray<Event> children;
        bool exploded = false;
        Vector3 explosion;
        // Of a camera, which is that of the step that follows.
        RefPointer<StorageScene2::Camera> camera;
        // Of a part: its bones, at least one.
        BasicArray<RefPointer<PrimitiveElement>> elements;
    };
    using Events = BasicArray<Event>;

    bool IsEmpty() const { return records.IsEmpty(); }
    const Events& GetEvents() const { return records; }
    // The name and the bookmark go too.
    void Clear();

    // The names of the steps in a file begin with it.
    const String& GetName() const { return name; }
    void SetName(const String& newName) { name = newName; }

    // How far the user has followed the guide. It is not saved.
    struct Bookmark {
        unsigned step = 0;
        unsigned missingCount = 0; // bricks of that step that are still to come
    };
    const Bookmark& GetBookmark() const { return bookmark; }
    void SetBookmark(const Bookmark& newBookmark) { bookmark = newBookmark; }

    // For the scene that has just been loaded from the same model. False for a guide that doesn't fit it; the storage
    // is empty then, and the model has no guide.
    bool LoadFromStorageScene2(const StorageScene2::BI& stored, const SceneLoadMap& loaded, const Scene& scene);
    // Appends a guide to the model that the scene has just been saved to. False, with nothing appended, for an empty
    // scene, or when the guide names a part that was not saved.
    bool SaveToStorageScene2(StorageScene2& model, const SceneSaveMap& saved) const;

    // Replaces everything, the name too. False for a list that doesn't open with a step; the storage is empty then.
    [[nodiscard]] bool SetFromEvents(const BIEventMap& events);
    // An empty storage gives no events. False, with an empty map, unless the steps are well formed and place each
    // primitive of the repository exactly once.
    [[nodiscard]] bool ToEventMap(BIBrickRepository& repository, BIEventMap& events) const;

private:
    String name;
    Events records;
    Bookmark bookmark;
};
}
