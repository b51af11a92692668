#pragma once
#include "Platform/Application.h"

namespace PLOQ {
// Runs what an event of the desktop leads to. An exception must not leave it, since Qt stands further up the stack: it
// is traced and ends the program.
template <class Work> void GuardEvent(const Work& work) {
    try {
        work();
    } catch (...) {
        Application::StopAfterException("Caught window message exception.");
    }
}
}
