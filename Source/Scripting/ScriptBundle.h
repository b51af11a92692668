#pragma once
#include "Scripting/ScriptFile.h"

namespace PLOQ {
class OperationQueue;

// Full paths.
using ScriptFileSet = BasicSet<String, StringCaseInsensitiveLess<String>>;

// A file and all that it includes, ready to be put into a state: each file once, behind those that it includes.
struct ScriptBundle {
    ScriptFileSet files;
    BasicArray<RefPointer<LayoutElement>> layouts;
    BasicArray<AString> chunks;
    // File, line and reason of what has gone wrong. Then there is nothing else in here.
    String problem;
};

// Reads on the calling thread, while the workers of `queue` parse and compile. Files in `loaded` are left out; messages
// name files relative to `base`. The result is the same whichever worker is first.
ScriptBundle ReadScriptBundle(const Path& root, const Directory& base, const ScriptFileSet& loaded,
                              OperationQueue& queue, const std::atomic<bool>& isAborted);
}
