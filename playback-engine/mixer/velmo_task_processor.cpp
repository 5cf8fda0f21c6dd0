/*
 * Orders tasks by level: tasks that depend on nothing come first, then those whose dependencies
 * all lie in earlier levels. Callers add tasks and dependencies, let prepare sort them if needed,
 * and then read the order. The flag `prepared` connects these steps: a change to the tasks or
 * dependencies clears it, and a successful sort sets it. Sorting works inside the vector `order`,
 * which grows with each added task.
 */
#include "mixer/velmo_task_processor.h"

#include <algorithm>
#include <span>

namespace
{

constexpr uint32_t order_elements_per_task = 2;

/// Sorts the tasks so that each task comes after all tasks that it depends on. Returns false if this is impossible
/// because some tasks depend on each other.
bool sort_by_level(velmo_task_processor* processor)
{
    const int32_t task_count = processor->task_count;
    const std::span order(processor->order.data, task_count);
    // While a task waits to be sorted, its state is the number of unsorted tasks that it depends on. Once it is sorted,
    // its state is `-level`, where `level` counts the passes of the loop below.
    const std::span state(processor->order.data + task_count, task_count);

    // A repeated dependency is counted twice here, but is also subtracted twice below. A task that
    // depends on itself never reaches 0, so it is reported as a cycle.
    std::ranges::fill(state, 0);
    for (const velmo_task_dependency& dependency : processor->dependencies)
        ++state[dependency.after];

    int32_t placed = 0;
    // With three tasks and the dependencies {2, 1} and {1, 0}, the states start as 1, 1, 0. Pass 1
    // places task 2 and lowers the state of task 1 to 0, pass 2 places task 1, and pass 3 places
    // task 0.
    for (int32_t level = 1; placed < task_count; ++level)
    {
        const int32_t placed_before = placed;
        for (int32_t task = 0; task < task_count; ++task)
        {
            if (state[task] == 0)
            {
                // Levels start at 1, so this mark is never 0 and the task can't be placed twice.
                state[task] = -level;
                order[placed++] = task;
            }
        }
        // Each remaining task still waits for another one, so further passes would change nothing.
        if (placed == placed_before)
            return false;

        for (const velmo_task_dependency& dependency : processor->dependencies)
            if (state[dependency.before] == -level)
                --state[dependency.after];
    }
    return true;
}

} // namespace

void velmo_task_processor_initialize(velmo_task_processor* processor, const velmo_memory_functions* memory)
{
    *processor = {};
    velmo_vector_initialize(&processor->dependencies, memory);
    velmo_vector_initialize(&processor->order, memory);
}

void velmo_task_processor_destroy(velmo_task_processor* processor)
{
    velmo_vector_destroy(&processor->dependencies);
    velmo_vector_destroy(&processor->order);
}

void velmo_task_processor_reset(velmo_task_processor* processor)
{
    velmo_vector_clear(&processor->dependencies);
    velmo_vector_clear(&processor->order);
    processor->task_count = 0;
    processor->prepared = false;
}

velmo_result velmo_task_processor_reserve(velmo_task_processor* processor, uint32_t task_count,
                                          uint32_t dependency_count)
{
    // The product is computed in 64 bits, because 2^31 tasks times 2 would wrap to 0 in 32 bits.
    const bool reserved = velmo_vector_grow(&processor->order, uint64_t{task_count} * order_elements_per_task) &&
                          velmo_vector_grow(&processor->dependencies, dependency_count);
    return reserved ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_task_processor_add_task(velmo_task_processor* processor, int32_t* task)
{
    // The vector grows before the count changes, so a failure leaves the number of tasks as it
    // was.
    if (!velmo_vector_resize(&processor->order, processor->order.size + order_elements_per_task))
        return velmo_error_outofmemory;
    if (task)
        *task = processor->task_count;
    ++processor->task_count;
    processor->prepared = false;
    return velmo_success;
}

velmo_result velmo_task_processor_add_dependency(velmo_task_processor* processor, int32_t before, int32_t after,
                                                 bool check_for_cycles)
{
    if (!velmo_vector_append(&processor->dependencies, {before, after}))
        return velmo_error_outofmemory;
    processor->prepared = false;

    const velmo_result result = check_for_cycles ? velmo_task_processor_verify(processor) : velmo_success;
    // The refused dependency is still the last element, so this removes exactly that one.
    if (result != velmo_success)
        velmo_vector_pop_back(&processor->dependencies);
    return result;
}

velmo_result velmo_task_processor_remove_dependency(velmo_task_processor* processor, int32_t before, int32_t after)
{
    velmo_vector<velmo_task_dependency>& dependencies = processor->dependencies;
    // Finds the first match only. A dependency that was added twice has to be removed twice.
    const velmo_task_dependency* found = std::ranges::find(dependencies, velmo_task_dependency{before, after});
    if (found == dependencies.end())
        return velmo_error_invalidinput;
    velmo_vector_erase(&dependencies, static_cast<uint32_t>(found - dependencies.begin()));
    processor->prepared = false;
    return velmo_success;
}

velmo_result velmo_task_processor_verify(velmo_task_processor* processor)
{
    // The search for cycles also sorts the tasks. So the next render doesn't have to sort them again.
    processor->prepared = sort_by_level(processor);
    return processor->prepared ? velmo_success : velmo_error_cyclic;
}

velmo_result velmo_task_processor_prepare(velmo_task_processor* processor)
{
    // Fails for an empty graph, although `velmo_task_processor_verify` accepts it.
    if (processor->task_count == 0 || processor->dependencies.size == 0)
        return velmo_error_invalidinput;
    return processor->prepared ? velmo_success : velmo_task_processor_verify(processor);
}

void velmo_task_processor_get_tasks(const velmo_task_processor* processor, const int32_t** order, int32_t* count)
{
    *order = velmo_vector_front(&processor->order);
    *count = processor->task_count;
}
