#pragma once
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BrickFilter;
class CompositeBrickFilter;

// Keeps a chain of filters, at most one of each kind, and shows what passes them.
class FilterControlManager {
public:
    // In the place of the one of its kind.
    virtual void AddFilter(const RefPointer<BrickFilter>& added) = 0;
    virtual void RemoveFiltersOfKind(const BrickFilter& like) = 0;
    virtual void RemoveFilter(const RefPointer<BrickFilter>& removed) = 0;
    // What the user has typed stays in force.
    virtual void ClearFilter() = 0;
    // Always the same object.
    virtual const CompositeBrickFilter& GetFilter() const = 0;

protected:
    ~FilterControlManager() = default;
};
}
