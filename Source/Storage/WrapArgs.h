#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/File.h"

namespace PLOQ {
// Asks the object factory for a read-only File over bytes that the caller keeps for as long as the file is open. One
// block can be wrapped once at a time.
struct File::WrapArgs : ObjectFactoryArgs {
    WrapArgs(const void* data, std::uint32_t size) : data(data), size(size) {}

    const void* data;
    std::uint32_t size;
};
}
