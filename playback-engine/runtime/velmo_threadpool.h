// A fixed set of workers that take tasks last in, first out.
//
// A task that answers false stays with its worker, which tries it again once in every pass over its unfinished tasks
// and calls the back office between two passes. No callback runs under the pool's mutex. The record must not move.
#pragma once

#include "runtime/velmo_thread.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

constexpr uint32_t velmo_threadpool_max_threads = 64;
constexpr uint32_t velmo_threadpool_max_tasks = 8192;

/// True when finished, false to be called again.
using velmo_threadpool_task_function = bool (*)(void* argument, void* context);

/// Makes a worker's context. Without this function the setup argument is the context.
using velmo_threadpool_setup_function = void* (*)(void* setup_argument);
using velmo_threadpool_cleanup_function = void (*)(void* context);
using velmo_threadpool_backoffice_function = void (*)(void* context, void* backoffice_argument);

struct velmo_threadpool_task
{
    velmo_threadpool_task_function function;
    void* argument;
};

struct velmo_threadpool
{
    velmo_thread threads[velmo_threadpool_max_threads];
    velmo_threadpool_task tasks[velmo_threadpool_max_tasks]; ///< A stack; the newest task is on top.
    velmo_threadpool_setup_function thread_setup;
    void* thread_setup_argument;
    velmo_threadpool_cleanup_function thread_cleanup;
    velmo_threadpool_backoffice_function backoffice;
    void* backoffice_argument;
    uint16_t free_count; ///< Room left in `tasks`.
    uint8_t thread_count;
    bool stopping;
    uint32_t waiting_producers;
    velmo_mutex mutex; ///< Guards the tasks, the counts and `stopping`.
    velmo_condition_variable work_available;
    velmo_condition_variable space_available;
};

/// Each callback may be null. Errors: invalidinput (not 1 to 64 workers), outofmemory, threading.
[[nodiscard]] velmo_result
velmo_threadpool_initialize(velmo_threadpool* pool, const velmo_memory_functions* memory, uint8_t worker_count,
                            velmo_threadpool_setup_function thread_setup, void* thread_setup_argument,
                            velmo_threadpool_cleanup_function thread_cleanup,
                            velmo_threadpool_backoffice_function backoffice, void* backoffice_argument);

/// Sends waiting producers away and joins the workers. Queued and unfinished tasks are dropped without a call. A back
/// office that blocks must have been released by its owner. Harmless for a zeroed record and after a failed
/// initialisation.
void velmo_threadpool_destroy(velmo_threadpool* pool);

/// Never allocates. False when the pool is stopping, or full and `wait` is not set; the caller then keeps `argument`.
[[nodiscard]] bool velmo_threadpool_add_task(velmo_threadpool* pool, velmo_threadpool_task_function function,
                                             void* argument, bool wait);
