// Limits how many workers decode, and how many read, at the same time.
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

/// False when nobody has posted it by then.
inline bool velmo_semaphore_wait_for(sem_t* semaphore, uint32_t milliseconds)
{
    const timespec deadline = velmo_get_deadline(milliseconds);
    int result = 0;
    while ((result = sem_timedwait(semaphore, &deadline)) != 0 && errno == EINTR)
    {
    }
    return result == 0;
}

/// Trades the worker's permit to decode for one to read while it calls `read`. Null: the caller is no worker.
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
