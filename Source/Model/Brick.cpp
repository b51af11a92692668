/*
 * Answers for a brick by going through its parts: it hides them together, joins their bounds and
 * looks for connections among their elements. The brick has no scene pointer but asks its first
 * part, so a brick without parts counts as being in no scene.
 */
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"

namespace PLOQ {
Brick::~Brick() {
    // Parts can outlive the brick where somebody else holds them, so their pointers back to it are
    // cleared.
    for (const RefPointer<Part>& part : parts)
        part->brick = nullptr;
}

void Brick::SetHidden(bool newHidden) {
    if (newHidden == hidden)
        return;
    hidden = newHidden;
    Scene* scene = GetScene();
    // Lives until the end of the method, so the changes of all parts fall within one update. The
    // scene is null for a brick without parts.
    const SceneUpdate update(scene);
    for (const RefPointer<Part>& part : parts)
        part->SetHidden(hidden, scene);
}

void Brick::FindInternalConnections(BasicArray<PrimitiveConnectionInfo>& connections) const {
    BasicArray<PrimitiveElement*> elements;
    for (const RefPointer<Part>& part : parts)
        for (const RefPointer<PrimitiveElement>& element : part->GetElements())
            elements.PushBack(element.Get());

    // Each pair of elements is tested once and none with itself: three elements give (0, 1), (0,
    // 2) and (1, 2). Elements of the same part are paired too.
    for (unsigned i = 0; i < elements.Size(); ++i)
        for (unsigned j = i + 1; j < elements.Size(); ++j)
            for (const RefPointer<ConnectionField>& a : elements[i]->GetFields())
                for (const RefPointer<ConnectionField>& b : elements[j]->GetFields()) {
                    PrimitiveConnectionInfo info{elements[i], elements[j], a.Get(), b.Get(), {}};
                    const Matrix3D worldA = elements[i]->GetTransform() * a->GetTransformation();
                    const Matrix3D worldB = elements[j]->GetTransform() * b->GetTransformation();
                    const int rule = a->TestConnection(worldA, *b, worldB, &info.indices);
                    if (ConnectionField::HoldsWhereNotBlocked(rule, info.indices))
                        connections.PushBack(std::move(info));
                }
}

BoundingBox Brick::GetBoundingBox(Bounds bounds) const {
    // Without parts the box stays empty.
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<Part>& part : parts)
        box.Expand(part->GetBoundingBox(bounds));
    return box;
}

Scene* Brick::GetScene() const {
    return parts.IsEmpty() ? nullptr : parts.Front()->GetScene();
}
}
