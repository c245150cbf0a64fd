#pragma once

// How often this thread has asked for memory so far. Always 0 under the sanitizers, which need their own allocator.
long Allocations();
