/*
 * Works out, anew on each call, where the pulled body and the two fields are.
 */
#include "Model/Aligner.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Physics/AnchorPhysicsSolver.h"

namespace PLOQ {
Matrix3D Aligner::GetBodyTransform() const {
    Matrix3D transform;
    anchor.GetRigidElement()->GetTransform(transform);
    return transform;
}

Matrix3D Aligner::GetMovingFrame() const {
    // From right to left: field to element, element to rigid element, rigid element to body.
    return moving.element->GetPrimitiveRigidElement()->GetTransform() * moving.element->GetTransform() *
           moving.field->GetTransformation();
}

Matrix3D Aligner::GetTargetFrame() const {
    return target.element->GetWorldTransform() * target.field->GetTransformation();
}
}
