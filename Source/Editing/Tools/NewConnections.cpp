/*
 * Gathers the rigid bodies of the given elements, each body once even when several of its elements
 * are listed, and asks the scene what they can connect with. The transforms in the poses are not
 * read.
 */
#include "Editing/Tools/NewConnections.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Model/UniqueList.h"

namespace PLOQ {
Placement FindNewConnections(Scene& scene, const Scene::Poses& moved) {
    UniqueList<RigidElement> once;
    for (const ElementPose& pose : moved)
        if (pose.element->GetScene() == &scene)
            once.Add(pose.element->GetRigidElement());
    BasicArray<RigidElement*> bodies;
    for (const RefPointer<RigidElement>& body : once.GetItems())
        bodies.PushBack(body.Get());
    Placement found;
    return scene.CanConnectRigidElements(bodies, found) ? found : Placement();
}
}
