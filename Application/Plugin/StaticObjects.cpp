// A host can exit while the threads of the plug-in are still running. If the static objects of the plug-in were
// destroyed then, these threads would crash. So they are never destroyed: normally, `__cxa_atexit` registers their
// destructors, but this file replaces it with a function that does nothing.

#include "Backend/Utilities/DiskWriter.h"

#include <cxxabi.h>

extern "C" int __cxxabiv1::__cxa_atexit(void (*)(void*), void*, void*) noexcept
{
    return 0;
}

namespace
{

/// Called when the process exits. Waits until the DiskWriter has written all documents that are still in its queue.
[[gnu::destructor]] void finishWriting()
{
    Sampler::DiskWriter::finish();
}

} // namespace
