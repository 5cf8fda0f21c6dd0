// How a thread that works on a drive stays with it.

#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace Sampler
{

class Drive;

/// While one lives, its thread touches these drives itself, and they count as there: it may be held, so it waits for
/// them as long as they take. It lives in a scope.
class Workplace
{
public:
    explicit Workplace(std::vector<const Drive*> ownDrives) : drives(std::move(ownDrives)) { ofThisThread = this; }
    ~Workplace() { ofThisThread = nullptr; }
    Workplace(const Workplace&) = delete;
    Workplace& operator=(const Workplace&) = delete;

    static bool includes(const Drive& drive)
    {
        return ofThisThread != nullptr && std::ranges::count(ofThisThread->drives, &drive) > 0;
    }

private:
    static inline thread_local const Workplace* ofThisThread = nullptr;

    const std::vector<const Drive*> drives;
};

} // namespace Sampler
