// Threads, mutexes and condition variables over POSIX, with creation failures as result codes.
//
// Mutexes and condition variables must not move: keep them out of records that live in a velmo_vector.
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
    pthread_t owner; ///< For assertions; 0 while it is free. Read and write it atomically.
    uint32_t depth;  ///< How often the owner has taken it.
};

/// The new thread frees its start record through `memory`. Errors: outofmemory, threading.
[[nodiscard]] velmo_result velmo_thread_create(velmo_thread* thread, void (*function)(void* argument), void* argument,
                                               const velmo_memory_functions* memory);

/// Errors: threading.
velmo_result velmo_thread_join(velmo_thread thread);

/// The owner of a recursive one runs at the priority of whoever waits for it. Errors: outofmemory, threading.
[[nodiscard]] velmo_result velmo_mutex_initialize(velmo_mutex* mutex, bool recursive);
int velmo_mutex_destroy(velmo_mutex* mutex);
int velmo_mutex_lock(velmo_mutex* mutex);
int velmo_mutex_unlock(velmo_mutex* mutex);
[[nodiscard]] bool velmo_mutex_try_lock(velmo_mutex* mutex);
[[nodiscard]] bool velmo_mutex_try_lock_for(velmo_mutex* mutex, uint32_t milliseconds);
/// Whether the calling thread holds it. For assertions: a build without them never says so.
[[nodiscard]] bool velmo_mutex_is_held(const velmo_mutex* mutex);
/// For POSIX functions that wait until then: so long from now.
timespec velmo_get_deadline(uint32_t milliseconds);

/// Errors: threading.
[[nodiscard]] velmo_result velmo_condition_variable_initialize(velmo_condition_variable* condition);
int velmo_condition_variable_destroy(velmo_condition_variable* condition);
int velmo_condition_variable_signal(velmo_condition_variable* condition);
int velmo_condition_variable_broadcast(velmo_condition_variable* condition);
int velmo_condition_variable_wait(velmo_condition_variable* condition, velmo_mutex* mutex);

/// Holds a mutex until the end of the scope.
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
