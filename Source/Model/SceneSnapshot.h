#pragma once
#include "Model/Element.h"

namespace PLOQ {
class String;

// Writes a copy of the scene for people who look for a fault: as the model file "<name>.qbfml" in the folder of the
// trace log, all in grey but for the marked parts, which have the material that stands beside them. Marked parts that
// are in no scene stand in it as bricks of their own. The trace tells whether it worked.
void DumpSnapshot(const Scene& scene, const BasicMap<Part*, unsigned>& marked, const String& name);
}
