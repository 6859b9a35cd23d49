#pragma once
#include <cstddef>

/// Number of heap allocations of this process so far.
size_t AllocationCount();
