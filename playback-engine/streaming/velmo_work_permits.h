// Limits how many worker threads of the preloader pool can decode audio files at the same time, and how many can read
// from the disk.
#pragma once

#include "runtime/velmo_thread.h"

#include <cerrno>
#include <semaphore.h>

struct velmo_work_permits
{
    sem_t decoding;
    sem_t reading;
};

inline void velmo_semaphore_wait(sem_t* semaphore)
{
    while (sem_wait(semaphore) != 0 && errno == EINTR)
    {
    }
}

/// Returns false if the semaphore hasn't been posted within this time.
inline bool velmo_semaphore_wait_for(sem_t* semaphore, uint32_t milliseconds)
{
    const timespec deadline = velmo_get_deadline(milliseconds);
    int result = 0;
    while ((result = sem_timedwait(semaphore, &deadline)) != 0 && errno == EINTR)
    {
    }
    return result == 0;
}

/// Calls `read`, which reads from the disk. A worker thread needs a permit for reading. While it reads, the worker
/// gives up its permit for decoding, so that another worker can decode. Threads that aren't workers need no permits,
/// and must pass null for `permits`.
template <typename Read>
auto velmo_with_reading_permit(velmo_work_permits* permits, Read read)
{
    if (!permits)
        return read();
    sem_post(&permits->decoding);
    velmo_semaphore_wait(&permits->reading);
    const auto result = read();
    sem_post(&permits->reading);
    velmo_semaphore_wait(&permits->decoding);
    return result;
}
