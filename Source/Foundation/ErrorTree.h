#pragma once
#include "Foundation/ErrorCode.h"
#include "Foundation/String.h"

namespace PLOQ {
class ReportedError;

class VisitFunction {
public:
    virtual ~VisitFunction() = default;
    virtual void Visit(ReportedError& error) = 0;
};

// An error as its handlers see it. Errors may have children, which tell what led to them.
class ReportedError {
public:
    virtual ~ReportedError() = default;
    virtual ErrorCode GetCode() const = 0;
    virtual const String& GetDescription() const = 0;
    // A group is also handled when all its children are.
    virtual bool IsHandled() const = 0;
    virtual bool AreChildrenHandled() const = 0;
    virtual void SetHandled() = 0;
    // The children in their order, without groups.
    virtual void VisitChildren(VisitFunction& visitor) = 0;
    virtual bool HasErrorChildren() const = 0;
    virtual bool ParentExists() const = 0;
    virtual bool NextExists() const = 0;
    virtual bool PreviousExists() const = 0;
    // Null when there is none.
    virtual ReportedError* GetFirstErrorChild() const = 0;
    virtual ReportedError* GetParent() const = 0;
    virtual ReportedError* GetNext() const = 0;
    virtual ReportedError* GetPrevious() const = 0;
};

// One node of the tree of a thread's errors. It owns its children.
class ErrorTree final : public ReportedError {
public:
    // A group, which holds errors together and is none itself.
    ErrorTree();
    ErrorTree(ErrorCode newCode, const String& newDescription);
    ErrorTree(const ErrorTree&) = delete;
    ErrorTree& operator=(const ErrorTree&) = delete;
    ~ErrorTree() override;

    // The newest child comes first. Takes it over.
    void AddChild(ErrorTree* child);
    void DestroyHandledChildren();

    ErrorCode GetCode() const override { return code; }
    const String& GetDescription() const override { return description; }
    bool IsHandled() const override { return handled || (group && AreChildrenHandled()); }
    bool AreChildrenHandled() const override;
    void SetHandled() override { handled = true; }
    void VisitChildren(VisitFunction& visitor) override;
    bool HasErrorChildren() const override { return GetFirstErrorChild() != nullptr; }
    bool ParentExists() const override { return parent != nullptr; }
    bool NextExists() const override { return next != nullptr; }
    bool PreviousExists() const override { return previous != nullptr; }
    ReportedError* GetFirstErrorChild() const override;
    ReportedError* GetParent() const override { return parent; }
    ReportedError* GetNext() const override { return next; }
    ReportedError* GetPrevious() const override { return previous; }

private:
    ErrorTree* parent = nullptr;
    ErrorTree* firstChild = nullptr;
    ErrorTree* next = nullptr;
    ErrorTree* previous = nullptr;
    ErrorCode code;
    String description;
    bool handled = false;
    bool group = false;
};
}
