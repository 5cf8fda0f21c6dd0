#include "runtime/velmo_threadpool.h"

#include <algorithm>
#include <cassert>

namespace
{

/// The data of one worker thread. It is stored on the stack of this thread.
struct worker
{
    velmo_threadpool* pool;
    void* context;
    uint32_t task_count;
    /// Tasks that have returned false. The worker has to call them again.
    velmo_threadpool_task tasks[velmo_threadpool_max_tasks];
};

uint32_t queued_tasks(const velmo_threadpool* pool)
{
    return velmo_threadpool_max_tasks - pool->free_count;
}

/// Takes the newest task from the queue. Returns false if there is none, or if the pool is stopping. The caller must
/// hold the mutex.
bool take_task(velmo_threadpool* pool, velmo_threadpool_task* task)
{
    assert(velmo_mutex_is_held(&pool->mutex));
    if (pool->stopping || queued_tasks(pool) == 0)
        return false;
    if (pool->free_count == 0)
        velmo_condition_variable_broadcast(&pool->space_available);
    ++pool->free_count;
    *task = pool->tasks[queued_tasks(pool)];
    return true;
}

/// Waits for a task and takes it. Returns false if the pool is stopping.
bool wait_for_task(velmo_threadpool* pool, velmo_threadpool_task* task)
{
    const velmo_lock_guard lock(&pool->mutex);
    while (!pool->stopping && queued_tasks(pool) == 0)
        velmo_condition_variable_wait(&pool->work_available, &pool->mutex);
    return take_task(pool, task);
}

// The next two functions don't wait for the mutex. If another thread holds it, they return false, so that the worker
// can continue with its unfinished tasks.

bool try_to_take_task(velmo_threadpool* pool, velmo_threadpool_task* task)
{
    if (!velmo_mutex_try_lock(&pool->mutex))
        return false;
    const bool taken = take_task(pool, task);
    velmo_mutex_unlock(&pool->mutex);
    return taken;
}

bool is_seen_stopping(velmo_threadpool* pool)
{
    if (!velmo_mutex_try_lock(&pool->mutex))
        return false;
    const bool stopping = pool->stopping;
    velmo_mutex_unlock(&pool->mutex);
    return stopping;
}

void run_newly_queued_tasks(worker* self)
{
    velmo_threadpool_task task;
    while (self->task_count < velmo_threadpool_max_tasks && try_to_take_task(self->pool, &task))
        if (!task.function(task.argument, self->context))
            self->tasks[self->task_count++] = task;
}

void run_pass(worker* self)
{
    for (uint32_t index = self->task_count; index-- > 0;)
    {
        velmo_threadpool_task* task = &self->tasks[index];
        if (task->function(task->argument, self->context))
        {
            std::copy(task + 1, self->tasks + self->task_count, task);
            --self->task_count;
        }
        run_newly_queued_tasks(self);
    }
}

void finish_tasks(worker* self)
{
    velmo_threadpool* pool = self->pool;
    run_pass(self);
    while (self->task_count > 0 && !is_seen_stopping(pool))
    {
        if (pool->backoffice)
            pool->backoffice(self->context, pool->backoffice_argument);
        run_pass(self);
    }
}

void velmo_threadpool_work_function(void* argument)
{
    auto* pool = static_cast<velmo_threadpool*>(argument);
    worker self;
    self.pool = pool;
    self.context = pool->thread_setup ? pool->thread_setup(pool->thread_setup_argument) : pool->thread_setup_argument;
    while (wait_for_task(pool, &self.tasks[0]))
    {
        self.task_count = 1;
        finish_tasks(&self);
    }
    if (pool->thread_cleanup)
        pool->thread_cleanup(self.context);
}

velmo_result create_primitives(velmo_threadpool* pool)
{
    if (const velmo_result result = velmo_mutex_initialize(&pool->mutex, false))
        return result;
    if (velmo_condition_variable_initialize(&pool->work_available) == velmo_success)
    {
        if (velmo_condition_variable_initialize(&pool->space_available) == velmo_success)
            return velmo_success;
        velmo_condition_variable_destroy(&pool->work_available);
    }
    velmo_mutex_destroy(&pool->mutex);
    return velmo_error_threading;
}

/// Tells all threads that the pool is stopping. Waits until no thread is waiting in velmo_threadpool_add_task() any
/// more, because these threads still need the mutex.
void announce_stop(velmo_threadpool* pool)
{
    const velmo_lock_guard lock(&pool->mutex);
    pool->stopping = true;
    velmo_condition_variable_broadcast(&pool->work_available);
    velmo_condition_variable_broadcast(&pool->space_available);
    while (pool->waiting_producers > 0)
        velmo_condition_variable_wait(&pool->space_available, &pool->mutex);
}

void shut_down(velmo_threadpool* pool)
{
    announce_stop(pool);
    for (uint32_t index = 0; index < pool->thread_count; ++index)
        velmo_thread_join(pool->threads[index]);
    pool->thread_count = 0;
    velmo_condition_variable_destroy(&pool->space_available);
    velmo_condition_variable_destroy(&pool->work_available);
    velmo_mutex_destroy(&pool->mutex);
}

/// Waits until the queue has room for another task, or the pool is stopping. The caller must hold the mutex.
void wait_for_space(velmo_threadpool* pool)
{
    ++pool->waiting_producers;
    while (!pool->stopping && pool->free_count == 0)
        velmo_condition_variable_wait(&pool->space_available, &pool->mutex);
    if (--pool->waiting_producers == 0 && pool->stopping)
        velmo_condition_variable_broadcast(&pool->space_available);
}

} // namespace

velmo_result velmo_threadpool_initialize(velmo_threadpool* pool, const velmo_memory_functions* memory,
                                         uint8_t worker_count, velmo_threadpool_setup_function thread_setup,
                                         void* thread_setup_argument, velmo_threadpool_cleanup_function thread_cleanup,
                                         velmo_threadpool_backoffice_function backoffice, void* backoffice_argument)
{
    pool->thread_count = 0;
    if (worker_count == 0 || worker_count > velmo_threadpool_max_threads)
        return velmo_error_invalidinput;

    pool->thread_setup = thread_setup;
    pool->thread_setup_argument = thread_setup_argument;
    pool->thread_cleanup = thread_cleanup;
    pool->backoffice = backoffice;
    pool->backoffice_argument = backoffice_argument;
    pool->free_count = velmo_threadpool_max_tasks;
    pool->stopping = false;
    pool->waiting_producers = 0;
    if (const velmo_result result = create_primitives(pool))
        return result;

    for (; pool->thread_count < worker_count; ++pool->thread_count)
    {
        velmo_thread* thread = &pool->threads[pool->thread_count];
        if (const velmo_result result = velmo_thread_create(thread, velmo_threadpool_work_function, pool, memory))
        {
            shut_down(pool);
            return result;
        }
    }
    return velmo_success;
}

void velmo_threadpool_destroy(velmo_threadpool* pool)
{
    if (pool->thread_count > 0)
        shut_down(pool);
}

bool velmo_threadpool_add_task(velmo_threadpool* pool, velmo_threadpool_task_function function, void* argument,
                               bool wait)
{
    const velmo_lock_guard lock(&pool->mutex);
    if (wait)
        wait_for_space(pool);
    if (pool->stopping || pool->free_count == 0)
        return false;

    pool->tasks[queued_tasks(pool)] = {function, argument};
    --pool->free_count;
    velmo_condition_variable_signal(&pool->work_available);
    return true;
}
