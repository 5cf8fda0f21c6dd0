// Threads, mutexes and condition variables, based on POSIX threads.
//
// Mutexes and condition variables can't be moved in memory. So don't store them in a velmo_vector.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

#include <pthread.h>

#include <ctime>

using velmo_thread = pthread_t;
using velmo_condition_variable = pthread_cond_t;

struct velmo_mutex
{
    pthread_mutex_t handle;
    pthread_t owner; ///< The thread that holds the mutex, or 0. Only for assertions. Read and write it atomically.
    uint32_t depth;  ///< How many times the owner has locked the mutex.
};

/// Starts a thread that calls `function`. `memory` must be valid until `function` is called.
/// Errors: velmo_error_outofmemory, velmo_error_threading.
[[nodiscard]] velmo_result velmo_thread_create(velmo_thread* thread, void (*function)(void* argument), void* argument,
                                               const velmo_memory_functions* memory);

/// Errors: velmo_error_threading.
velmo_result velmo_thread_join(velmo_thread thread);

/// If a thread with a higher priority waits for a recursive mutex, the owner of the mutex gets this priority too.
/// Errors: velmo_error_outofmemory, velmo_error_threading.
[[nodiscard]] velmo_result velmo_mutex_initialize(velmo_mutex* mutex, bool recursive);
int velmo_mutex_destroy(velmo_mutex* mutex);
int velmo_mutex_lock(velmo_mutex* mutex);
int velmo_mutex_unlock(velmo_mutex* mutex);
[[nodiscard]] bool velmo_mutex_try_lock(velmo_mutex* mutex);
[[nodiscard]] bool velmo_mutex_try_lock_for(velmo_mutex* mutex, uint32_t milliseconds);
/// Returns true if the calling thread holds the mutex. Only for assertions, because release builds always return false.
[[nodiscard]] bool velmo_mutex_is_held(const velmo_mutex* mutex);
/// Returns the current time plus `milliseconds`, for POSIX functions that wait until a certain time.
timespec velmo_get_deadline(uint32_t milliseconds);

/// Errors: velmo_error_threading.
[[nodiscard]] velmo_result velmo_condition_variable_initialize(velmo_condition_variable* condition);
int velmo_condition_variable_destroy(velmo_condition_variable* condition);
int velmo_condition_variable_signal(velmo_condition_variable* condition);
int velmo_condition_variable_broadcast(velmo_condition_variable* condition);
int velmo_condition_variable_wait(velmo_condition_variable* condition, velmo_mutex* mutex);

class velmo_lock_guard
{
public:
    explicit velmo_lock_guard(velmo_mutex* mutex_to_hold) : mutex(mutex_to_hold) { velmo_mutex_lock(mutex); }
    ~velmo_lock_guard() { velmo_mutex_unlock(mutex); }

    velmo_lock_guard(const velmo_lock_guard&) = delete;
    velmo_lock_guard& operator=(const velmo_lock_guard&) = delete;

private:
    velmo_mutex* mutex;
};
