#pragma once

// For tests of what must not allocate, and of what must stand when memory runs out. The programs that use it are named
// in cmake/Tests.cmake, for it takes the place of the standard `new` in all of a program.

// How often this program has asked for memory.
int GetAllocationCount();
// From now on so many requests are granted, and the next one fails.
void FailAllocationAfter(int granted);
void FailNoAllocation();
