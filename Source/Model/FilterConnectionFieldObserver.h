#pragma once
#include "Connectivity/ConnectionField.h"
#include "Foundation/BasicArray.h"
#include <memory>

namespace PLOQ {
// Switches some fields of an element on or off while another field of it is connected: the neck of a figure, say, is
// higher when there is something round it. One filter serves all elements of a bone.
class FilterConnectionFieldObserver final : public ConnectionFieldObserver {
public:
    // For a bone of this design with these fields. Null when the design needs none, or lacks the field to watch.
    static std::unique_ptr<FilterConnectionFieldObserver> Create(unsigned designID,
                                                                 const BasicArray<RefPointer<ConnectionField>>& fields);

    // For the fields of a new element.
    void Install(const BasicArray<RefPointer<ConnectionField>>& fields);

    void OnConnected(bool first, ConnectionField& a, ConnectionField& b, const ConnectionField::ConnectionIndices&,
                     const ConnectionField::Attributes&) override;
    void OnDisconnected(bool first, ConnectionField& a, ConnectionField& b,
                        const ConnectionField::ConnectionIndices&) override;

private:
    void Switch(const BasicArray<RefPointer<ConnectionField>>& fields, bool connected) const;

    // Places in the element's list of fields.
    unsigned observedField = 0;
    BasicArray<unsigned> onWhileConnected, onWhileFree;
};
}
