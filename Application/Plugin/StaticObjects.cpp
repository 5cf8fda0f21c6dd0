// A host may exit while instances live, whose threads go on using static objects until the process has gone. So the
// plug-in's are never destroyed: their destructors are registered here, and not with the C library.

#include "Backend/Utilities/DiskWriter.h"

#include <cxxabi.h>

extern "C" int __cxxabiv1::__cxa_atexit(void (*)(void*), void*, void*) noexcept
{
    return 0;
}

namespace
{

/// Runs at the exit all the same. What has been saved a moment ago mustn't be lost.
[[gnu::destructor]] void finishWriting()
{
    Sampler::DiskWriter::finish();
}

} // namespace
