/*
 * Turns the behaviours of an element into storage records and back, and copies them by way of such
 * records, so that the copy gets behaviour objects of its own.
 */
#include "Model/Behavior.h"
#include "Model/BehaviorElement.h"

namespace PLOQ {
void Behavior::SetAttributes(const BasicArray<StorageScene2::Attribute>& pairs) {
    // Keys that differ only in case share an entry: "Size" = 1 followed by "size" = 2 leaves one
    // attribute with the value 2.
    for (const StorageScene2::Attribute& pair : pairs)
        attributes[pair.key] = pair.value;
}

void ToStorage(const BehaviorElement& element, BasicArray<StorageScene2::Behavior>& records) {
    for (const RefPointer<Behavior>& behavior : element.behaviors) {
        StorageScene2::Behavior record{behavior->name, {}};
        for (const auto& [key, value] : behavior->attributes)
            record.attributes.PushBack({key, value});
        records.PushBack(std::move(record));
    }
}

void FromStorage(const BasicArray<StorageScene2::Behavior>& records, BehaviorElement& element) {
    for (const StorageScene2::Behavior& record : records) {
        const RefPointer<Behavior> behavior(new Behavior(record.name));
        behavior->SetAttributes(record.attributes);
        element.behaviors.PushBack(behavior);
    }
}

void CopyBehaviors(const BehaviorElement& source, BehaviorElement& target) {
    // The records are complete before the target changes, so source and target may be the same
    // element, whose behaviours are then doubled.
    BasicArray<StorageScene2::Behavior> records;
    ToStorage(source, records);
    FromStorage(records, target);
}
}
