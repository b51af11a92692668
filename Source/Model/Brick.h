#pragma once
#include "Catalogue/AbstractBrick.h"
#include "Model/Part.h"
#include "Model/PrimitiveConnectionInfo.h"

namespace PLOQ {
// A placed design of the catalogue: one part, or several that belong together.
class Brick : public AbstractBrick, public BehaviorElement {
public:
    explicit Brick(unsigned design) : designID(design) {}
    ~Brick() override;

    unsigned GetDesignID() const override { return designID; }
    unsigned GetPartCount() const override { return parts.Size(); }
    Part& GetPart(unsigned index) const override { return *parts[index]; }
    // Parts join and leave by Part::SetBrick.
    const BasicArray<RefPointer<Part>>& GetParts() const { return parts; }

    const String& GetItemNumbers() const { return itemNumbers; }
    void SetItemNumbers(const String& newItemNumbers) { itemNumbers = newItemNumbers; }

    // With all its parts and their elements.
    bool IsHidden() const { return hidden; }
    void SetHidden(bool newHidden);

    // Appends the connections that its elements make with each other where they are.
    void FindInternalConnections(BasicArray<PrimitiveConnectionInfo>& connections) const;

    // In world space.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    Scene* GetScene() const override;
    Type GetType() const override { return BrickType; }

private:
    friend class Part;

    BasicArray<RefPointer<Part>> parts;
    unsigned designID;
    String itemNumbers;
    bool hidden = false;
};
}
