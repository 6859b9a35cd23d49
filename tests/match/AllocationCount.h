#pragma once
#include <cstddef>

/// Heap allocations of this test program so far.
size_t AllocationCount();
