/*
 * Keeps errors as a tree whose nodes own their children through a doubly linked list, newest
 * first. Visiting or fetching child errors passes over the groups themselves and does not look
 * inside them. A group without children counts as handled, so DestroyHandledChildren deletes it
 * too.
 */
#include "Foundation/ErrorTree.h"

namespace PLOQ {
ErrorTree::ErrorTree() : code(MakeErrorCode(ErrorSeverity::Error, 4712, ErrorType::Internal, 1)), group(true) {}

ErrorTree::ErrorTree(ErrorCode newCode, const String& newDescription) : code(newCode), description(newDescription) {}

ErrorTree::~ErrorTree() {
    while (firstChild)
        delete std::exchange(firstChild, firstChild->next);
}

void ErrorTree::AddChild(ErrorTree* child) {
    // The child must come unlinked, as its own previous pointer is not written here.
    child->parent = this;
    child->next = firstChild;
    if (firstChild)
        firstChild->previous = child;
    firstChild = child;
}

void ErrorTree::DestroyHandledChildren() {
    for (ErrorTree *child = firstChild, *following; child; child = following) {
        // Read first, because the delete takes the link away.
        following = child->next;
        if (!child->IsHandled())
            continue;
        (child->previous ? child->previous->next : firstChild) = following;
        if (following)
            following->previous = child->previous;
        // Its whole subtree goes along, handled or not.
        delete child;
    }
}

bool ErrorTree::AreChildrenHandled() const {
    for (const ErrorTree* child = firstChild; child; child = child->next)
        if (!child->IsHandled())
            return false;
    return true;
}

void ErrorTree::VisitChildren(VisitFunction& visitor) {
    for (ErrorTree* child = firstChild; child; child = child->next)
        if (!child->group)
            visitor.Visit(*child);
}

ReportedError* ErrorTree::GetFirstErrorChild() const {
    ErrorTree* child = firstChild;
    while (child && child->group)
        child = child->next;
    return child;
}
}
