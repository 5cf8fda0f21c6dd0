// A drive normally has its own threads, which access it for other threads (see `Drive`). With this class, a thread can
// access certain drives directly.

#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace Sampler
{

class Drive;

/// While this object exists, the thread that created it accesses the drives in `ownDrives` directly, without the
/// drives' own threads. The thread waits for these drives as long as necessary, maybe forever, and isDriveThere()
/// returns true for them. Only use this class for local variables.
class DirectDriveAccess
{
public:
    explicit DirectDriveAccess(std::vector<const Drive*> ownDrives) : drives(std::move(ownDrives))
    {
        ofThisThread = this;
    }
    ~DirectDriveAccess() { ofThisThread = nullptr; }
    DirectDriveAccess(const DirectDriveAccess&) = delete;
    DirectDriveAccess& operator=(const DirectDriveAccess&) = delete;

    static bool includes(const Drive& drive)
    {
        return ofThisThread != nullptr && std::ranges::count(ofThisThread->drives, &drive) > 0;
    }

private:
    static inline thread_local const DirectDriveAccess* ofThisThread = nullptr;

    const std::vector<const Drive*> drives;
};

} // namespace Sampler
