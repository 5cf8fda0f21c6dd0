// A host can exit while the threads of the plug-in are still running. If the static objects of the plug-in were
// destroyed then, these threads would crash. So they are never destroyed: the function below replaces the one of the
// C++ runtime that registers their destructors, and does nothing.

#include "Backend/Utilities/DiskWriter.h"

#include <cxxabi.h>

extern "C" int __cxxabiv1::__cxa_atexit(void (*)(void*), void*, void*) noexcept
{
    return 0;
}

namespace
{

/// Called when the process exits, because a document that was saved a moment ago may still have to be written.
[[gnu::destructor]] void finishWriting()
{
    Sampler::DiskWriter::finish();
}

} // namespace
