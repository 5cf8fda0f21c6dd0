#include "InheritingMutex.h"

#include <system_error>

namespace threading
{
namespace
{

void check(int error)
{
    if (error != 0)
        throw std::system_error(error, std::generic_category());
}

} // namespace

InheritingMutex::InheritingMutex()
{
    pthread_mutexattr_t attributes;
    check(pthread_mutexattr_init(&attributes));
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    const int error = pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
    check(error);
}

InheritingMutex::~InheritingMutex()
{
    pthread_mutex_destroy(&mutex);
}

void InheritingMutex::lock()
{
    bool isTaken = try_lock();
    while (!isTaken)
        isTaken = waitBriefly();
}

bool InheritingMutex::try_lock()
{
    return recordOwner(isHeldByThisThread() || pthread_mutex_trylock(&mutex) == 0);
}

bool InheritingMutex::try_lock_for(std::chrono::microseconds timeout)
{
    const auto end = std::chrono::steady_clock::now() + timeout;
    bool isTaken = try_lock();
    while (!isTaken && std::chrono::steady_clock::now() < end)
        isTaken = waitBriefly();
    return isTaken;
}

void InheritingMutex::unlock()
{
    if (--depth > 0)
        return;
    owner.store({}, std::memory_order_relaxed);
    pthread_mutex_unlock(&mutex);
}

/// Waits for the mutex for up to a millisecond. Returns false if another thread still holds it.
///
/// If the kernel detects a deadlock, it refuses to wait. But the C library hides this error: it sleeps until the
/// deadline, even if the mutex becomes free in the meantime. So the callers repeat this short wait. Otherwise, they
/// wouldn't notice when a timeout in another thread's try_lock_for() ends the deadlock.
///
/// Don't make `mutex` a recursive pthread mutex. In a deadlock, the C library would then end the process.
bool InheritingMutex::waitBriefly()
{
    using namespace std::chrono;
    const nanoseconds end = system_clock::now().time_since_epoch() + milliseconds(1);
    const timespec deadline{duration_cast<seconds>(end).count(), (end % seconds(1)).count()};
    return recordOwner(pthread_mutex_timedlock(&mutex, &deadline) == 0);
}

bool InheritingMutex::recordOwner(bool isTaken)
{
    if (isTaken)
    {
        owner.store(std::this_thread::get_id(), std::memory_order_relaxed);
        ++depth;
    }
    return isTaken;
}

} // namespace threading
