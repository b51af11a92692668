#pragma once

namespace PLOQ {
enum class GLResult { Fine, Failed, OutOfMemory };

// Reads what has gone wrong in OpenGL since the last look, and traces it with `where`. Whoever wants to know how
// certain calls went looks once before them and once behind. It waits for the driver, so never do it for each draw.
GLResult CheckGLErrors(const char* where);
}
