#pragma once

// How often this program has asked for memory. For tests of what must not allocate.
int GetAllocationCount();
