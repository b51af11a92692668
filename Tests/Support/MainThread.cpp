#include "Foundation/Thread.h"

// The main thread of each test program has a Thread object, as the program's own has.
static struct MainThread : PLOQ::Thread {
    MainThread() { Adopt(); }
} mainThread;
