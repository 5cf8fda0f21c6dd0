// A pool with a fixed number of worker threads. The newest task runs first.
//
// If a task returns false, it isn't finished yet, and the same worker calls it again later. Each time a worker has
// called all of its unfinished tasks once, it calls the optional `backoffice` callback, which can do work for all these
// tasks together. The mutex of the pool isn't held during callbacks. Don't move the structure in memory.
#pragma once

#include "runtime/velmo_thread.h"
#include "velmo_result.h"
#include "velmo_tables.h"

#include <cstdint>

constexpr uint32_t velmo_threadpool_max_threads = 64;
constexpr uint32_t velmo_threadpool_max_tasks = 8192;

/// Returns true if the task is finished, and false if it has to be called again.
using velmo_threadpool_task_function = bool (*)(void* argument, void* context);

/// Called when a worker starts. Returns the `context` for the other callbacks. Without this function, the context is
/// `setup_argument`.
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
    velmo_threadpool_task tasks[velmo_threadpool_max_tasks]; ///< A stack. The newest task is on top.
    velmo_threadpool_setup_function thread_setup;
    void* thread_setup_argument;
    velmo_threadpool_cleanup_function thread_cleanup;
    velmo_threadpool_backoffice_function backoffice;
    void* backoffice_argument;
    uint16_t free_count; ///< How many more tasks fit into `tasks`.
    uint8_t thread_count;
    bool stopping;
    uint32_t waiting_producers;
    velmo_mutex mutex; ///< Protects the tasks, the counts and `stopping`.
    velmo_condition_variable work_available;
    velmo_condition_variable space_available;
};

/// All callbacks may be null.
/// Errors: velmo_error_invalidinput (the number of workers isn't from 1 to 64), velmo_error_outofmemory,
/// velmo_error_threading.
[[nodiscard]] velmo_result
velmo_threadpool_initialize(velmo_threadpool* pool, const velmo_memory_functions* memory, uint8_t worker_count,
                            velmo_threadpool_setup_function thread_setup, void* thread_setup_argument,
                            velmo_threadpool_cleanup_function thread_cleanup,
                            velmo_threadpool_backoffice_function backoffice, void* backoffice_argument);

/// Waits until the running task functions have returned, and ends the workers. All unfinished tasks are dropped.
/// Threads that wait in velmo_threadpool_add_task() return. If the `backoffice` callback can block, the caller has to
/// unblock it first. May also be called if the initialisation has failed, or if the structure only contains zeros.
void velmo_threadpool_destroy(velmo_threadpool* pool);

/// Returns false if the pool is stopping, or if it is full and `wait` is false. In this case, the caller still owns
/// `argument`. Never allocates memory.
[[nodiscard]] bool velmo_threadpool_add_task(velmo_threadpool* pool, velmo_threadpool_task_function function,
                                             void* argument, bool wait);
