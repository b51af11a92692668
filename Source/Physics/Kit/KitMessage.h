#pragma once

namespace PLOQ {
// What the physics has to say about its work and about wrong use. Nobody listens unless a handler is set, which is
// meant for a debugger's session; none of it goes to the trace log.
extern void (*KitMessageHandler)(const char* text);
[[gnu::format(printf, 1, 2)]] void KitMessage(const char* format, ...);
}
