// Sorts the tasks of a render, so that each task runs after the tasks that it depends on. Also detects cycles. The
// mixer has one task for each slot of its buses. The caller holds the mixer lock.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_task_dependency
{
    int32_t before;
    int32_t after;

    bool operator==(const velmo_task_dependency&) const = default;
};

struct velmo_task_processor
{
    int32_t task_count;
    velmo_vector<velmo_task_dependency> dependencies;
    /// The first half contains the tasks in the order in which they run. The second half is only used for sorting.
    velmo_vector<int32_t> order;
    bool prepared; ///< True if `order` is up to date.
};

void velmo_task_processor_initialize(velmo_task_processor* processor, const velmo_memory_functions* memory);
void velmo_task_processor_destroy(velmo_task_processor* processor);
/// Removes all tasks and dependencies, but keeps the memory.
void velmo_task_processor_reset(velmo_task_processor* processor);
[[nodiscard]] velmo_result velmo_task_processor_reserve(velmo_task_processor* processor, uint32_t task_count,
                                                        uint32_t dependency_count);

/// Stores the number of the new task in `task`, which may be null. Tasks are numbered from 0.
[[nodiscard]] velmo_result velmo_task_processor_add_task(velmo_task_processor* processor, int32_t* task);
/// If `check_for_cycles` is false, a cycle is only reported later, when the tasks are sorted.
/// Errors: velmo_error_outofmemory, velmo_error_cyclic.
[[nodiscard]] velmo_result velmo_task_processor_add_dependency(velmo_task_processor* processor, int32_t before,
                                                               int32_t after, bool check_for_cycles);
/// Errors: velmo_error_invalidinput (this dependency doesn't exist).
[[nodiscard]] velmo_result velmo_task_processor_remove_dependency(velmo_task_processor* processor, int32_t before,
                                                                  int32_t after);

/// Sorts the tasks. Errors: velmo_error_cyclic (some tasks depend on each other).
[[nodiscard]] velmo_result velmo_task_processor_verify(velmo_task_processor* processor);
/// Sorts the tasks if necessary.
/// Errors: velmo_error_invalidinput (there are no tasks or no dependencies), velmo_error_cyclic.
/// Called on the audio thread. Doesn't lock, allocate or access files.
[[nodiscard]] velmo_result velmo_task_processor_prepare(velmo_task_processor* processor);
/// Returns the tasks in the order in which they have to run. Call `velmo_task_processor_prepare` first. The result is
/// valid until a task or a dependency is added or removed.
void velmo_task_processor_get_tasks(const velmo_task_processor* processor, const int32_t** order, int32_t* count);
