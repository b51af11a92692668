#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/String.h"
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
class BehaviorElement;

// A name with attributes that somebody has attached to an element, such as a script's notes. The scene only carries it
// along, into copies and model files.
class Behavior : public virtual Object {
public:
    explicit Behavior(const String& newName) : name(newName) {}

    // Of several attributes with one key, the last counts.
    void SetAttributes(const BasicArray<StorageScene2::Attribute>& pairs);

    String name;
    BasicMap<String, String, StringCaseInsensitiveLess<String>> attributes;
};

// Both append.
void ToStorage(const BehaviorElement& element, BasicArray<StorageScene2::Behavior>& records);
void FromStorage(const BasicArray<StorageScene2::Behavior>& records, BehaviorElement& element);
void CopyBehaviors(const BehaviorElement& source, BehaviorElement& target);
}
