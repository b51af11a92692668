#pragma once
#include "Foundation/Object.h"
#include "Foundation/String.h"

namespace PLOQ {
class ControlManager;

// Something of which a control manager has one, found by its name. The manager keeps it alive until it is detached.
class ControlManagerAugmentation : public virtual Object {
public:
    explicit ControlManagerAugmentation(const String& newName) : name(newName) {}

    // Only once somebody holds it. False when its name is taken; it has no manager then.
    bool Attach(ControlManager& newManager);
    void Detach();

    // Null while detached.
    ControlManager* GetManager() const { return manager; }
    const String& GetName() const { return name; }

protected:
    virtual void Attached(ControlManager&) {}
    virtual void Detached(ControlManager&) {}

private:
    ControlManager* manager = nullptr;
    String name;
};
}
