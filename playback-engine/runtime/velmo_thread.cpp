#include "runtime/velmo_thread.h"

#include "runtime/velmo_memory.h"

#include <atomic>
#include <cassert>
#include <chrono>

namespace
{

struct start_record
{
    void (*function)(void*);
    void* argument;
    const velmo_memory_functions* memory;
};

void* start_routine(void* record)
{
    const start_record start = *static_cast<start_record*>(record);
    velmo_deallocate(start.memory, record);
    start.function(start.argument);
    return nullptr;
}

velmo_result to_result(int posix_result)
{
    return posix_result == 0 ? velmo_success : velmo_error_threading;
}

// The owner of a mutex is only stored in debug builds. Only assertions need it, and storing it can take as long as
// locking the mutex.

/// Stores this thread as the owner if it has just locked the mutex. `posix_result` is the result of the locking
/// function, and is returned unchanged.
int store_lock_owner([[maybe_unused]] velmo_mutex* mutex, int posix_result)
{
#ifndef NDEBUG
    if (posix_result == 0 && mutex->depth++ == 0)
        std::atomic_ref(mutex->owner).store(pthread_self(), std::memory_order_relaxed);
#endif
    return posix_result;
}

void clear_lock_owner([[maybe_unused]] velmo_mutex* mutex)
{
#ifndef NDEBUG
    assert(velmo_mutex_is_held(mutex));
    if (--mutex->depth == 0)
        std::atomic_ref(mutex->owner).store(0, std::memory_order_relaxed);
#endif
}

} // namespace

velmo_result velmo_thread_create(velmo_thread* thread, void (*function)(void*), void* argument,
                                 const velmo_memory_functions* memory)
{
    auto* record = velmo_allocate<start_record>(memory);
    if (!record)
        return velmo_error_outofmemory;
    *record = {function, argument, memory};

    const velmo_result result = to_result(pthread_create(thread, nullptr, start_routine, record));
    if (result != velmo_success)
        velmo_deallocate(memory, record);
    return result;
}

velmo_result velmo_thread_join(velmo_thread thread)
{
    return to_result(pthread_join(thread, nullptr));
}

velmo_result velmo_mutex_initialize(velmo_mutex* mutex, bool recursive)
{
    pthread_mutexattr_t attributes;
    if (pthread_mutexattr_init(&attributes) != 0)
        return velmo_error_outofmemory;
    pthread_mutexattr_settype(&attributes, recursive ? PTHREAD_MUTEX_RECURSIVE : PTHREAD_MUTEX_DEFAULT);
    // Recursive mutexes use priority inheritance. The only mutex that the audio thread waits for is the mixer lock,
    // which is recursive. The worker threads use the other mutexes, which are faster without priority inheritance.
    pthread_mutexattr_setprotocol(&attributes, recursive ? PTHREAD_PRIO_INHERIT : PTHREAD_PRIO_NONE);
    *mutex = {};
    const velmo_result result = to_result(pthread_mutex_init(&mutex->handle, &attributes));
    pthread_mutexattr_destroy(&attributes);
    return result;
}

int velmo_mutex_destroy(velmo_mutex* mutex)
{
    return pthread_mutex_destroy(&mutex->handle);
}

int velmo_mutex_lock(velmo_mutex* mutex)
{
    return store_lock_owner(mutex, pthread_mutex_lock(&mutex->handle));
}

int velmo_mutex_unlock(velmo_mutex* mutex)
{
    clear_lock_owner(mutex);
    return pthread_mutex_unlock(&mutex->handle);
}

bool velmo_mutex_try_lock(velmo_mutex* mutex)
{
    return store_lock_owner(mutex, pthread_mutex_trylock(&mutex->handle)) == 0;
}

bool velmo_mutex_try_lock_for(velmo_mutex* mutex, uint32_t milliseconds)
{
    const timespec deadline = velmo_get_deadline(milliseconds);
    return store_lock_owner(mutex, pthread_mutex_timedlock(&mutex->handle, &deadline)) == 0;
}

bool velmo_mutex_is_held(const velmo_mutex* mutex)
{
    return std::atomic_ref(const_cast<pthread_t&>(mutex->owner)).load(std::memory_order_relaxed) == pthread_self();
}

timespec velmo_get_deadline(uint32_t milliseconds)
{
    using namespace std::chrono;
    const nanoseconds end = system_clock::now().time_since_epoch() + std::chrono::milliseconds(milliseconds);
    return {duration_cast<seconds>(end).count(), (end % seconds(1)).count()};
}

velmo_result velmo_condition_variable_initialize(velmo_condition_variable* condition)
{
    return to_result(pthread_cond_init(condition, nullptr));
}

int velmo_condition_variable_destroy(velmo_condition_variable* condition)
{
    return pthread_cond_destroy(condition);
}

int velmo_condition_variable_signal(velmo_condition_variable* condition)
{
    return pthread_cond_signal(condition);
}

int velmo_condition_variable_broadcast(velmo_condition_variable* condition)
{
    return pthread_cond_broadcast(condition);
}

int velmo_condition_variable_wait(velmo_condition_variable* condition, velmo_mutex* mutex)
{
    clear_lock_owner(mutex);
    return store_lock_owner(mutex, pthread_cond_wait(condition, &mutex->handle));
}
