#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/MemoryDirectory.h"

namespace PLOQ {
// Keeps "memory" in the root for as long as it is registered, and makes files of bytes in memory; see WrapArgs.
class MemoryStorageFactory : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs& args) override;
    bool OnRegister() override;
    void OnUnregister() override;

private:
    RefPointer<MemoryProtocolDirectory> protocolDirectory;
};
}
