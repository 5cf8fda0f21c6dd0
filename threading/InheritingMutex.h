// An exclusive lock for what the audio thread shares with threads of a low priority.

#pragma once

#include <pthread.h>

namespace threading
{

/// While a real-time thread waits, the owner runs at its priority. So the wait lasts as long as the owner works, and
/// not until a busy machine has time for it. The owner may take the lock again. It makes no system call while it is
/// free.
class InheritingMutex
{
public:
    InheritingMutex();
    ~InheritingMutex();
    InheritingMutex(const InheritingMutex&) = delete;
    InheritingMutex& operator=(const InheritingMutex&) = delete;

    void lock();
    bool try_lock();
    void unlock();

private:
    pthread_mutex_t mutex{};
};

} // namespace threading
