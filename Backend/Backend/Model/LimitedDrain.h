// Leaves a part of a queue's calls for later, where they would hold up the thread.

#pragma once

#include "Backend/Model/CallbackQueue.h"

#include <chrono>

namespace Sampler
{

/// As the queue's own drain(), but begins no call once the time has passed. The rest keeps its order for the next
/// drain, and takes no room from what is pushed meanwhile.
void drainFor(CallbackQueue& queue, std::chrono::microseconds time);

/// Whether this thread is running a queue's calls.
bool isDraining();

} // namespace Sampler
