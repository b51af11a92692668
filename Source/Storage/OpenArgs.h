#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"

namespace PLOQ {
// Asks the object factory for a Directory made of the archive `name` in `folder`. Every archive format has a factory,
// which declines when the file isn't one of its own.
struct Directory::OpenArgs : ObjectFactoryArgs {
    OpenArgs(Directory& folder, const String& name, IfMissing ifMissing = IfMissing::Fail)
        : folder(folder), name(name), ifMissing(ifMissing) {}

    Directory& folder;
    String name;
    IfMissing ifMissing; // Create makes an empty archive
};
}
