// Orders the tasks of a render so that each runs after those it depends on, and refuses cycles. The mixer owns one
// graph, whose tasks are the slots of its buses; the mixer lock guards it.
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
    velmo_vector<int32_t> order; ///< Two elements for each task: the tasks in run order, then working storage.
    bool prepared;               ///< The order is current.
};

void velmo_task_processor_initialize(velmo_task_processor* processor, const velmo_memory_functions* memory);
void velmo_task_processor_destroy(velmo_task_processor* processor);
/// Empties the graph and keeps its storage.
void velmo_task_processor_reset(velmo_task_processor* processor);
[[nodiscard]] velmo_result velmo_task_processor_reserve(velmo_task_processor* processor, uint32_t task_count,
                                                        uint32_t dependency_count);

/// Tasks are numbered from 0 as they are added; `task` may be null.
[[nodiscard]] velmo_result velmo_task_processor_add_task(velmo_task_processor* processor, int32_t* task);
/// Without the check a cycle is reported by the next verification. Errors: outofmemory, cyclic.
[[nodiscard]] velmo_result velmo_task_processor_add_dependency(velmo_task_processor* processor, int32_t before,
                                                               int32_t after, bool check_for_cycles);
/// Errors: invalidinput (there is no such dependency).
[[nodiscard]] velmo_result velmo_task_processor_remove_dependency(velmo_task_processor* processor, int32_t before,
                                                                  int32_t after);

/// Errors: cyclic.
[[nodiscard]] velmo_result velmo_task_processor_verify(velmo_task_processor* processor);
/// Brings the order up to date. Errors: invalidinput (no task or no dependency), cyclic.
/// Audio thread: no locks, no allocation, no files.
[[nodiscard]] velmo_result velmo_task_processor_prepare(velmo_task_processor* processor);
/// The prepared order, valid until the graph changes.
void velmo_task_processor_get_tasks(const velmo_task_processor* processor, const int32_t** order, int32_t* count);
