/*
 * Checks the sorted order and the detection of cycles through the public functions, with a fixture
 * that owns one processor per test. The tests cover a large random graph, a small one with a known
 * order, and graphs without dependencies.
 */
#include "mixer/velmo_task_processor.h"

#include "testing/TestMixer.h"
#include "velmo.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <random>

namespace
{

using testing::ElementsAre;

struct TaskGraph : testing::Test
{
    TaskGraph() { velmo_task_processor_initialize(&graph, &velmo_system_memory_functions); }
    ~TaskGraph() override { velmo_task_processor_destroy(&graph); }

    void addTasks(int count)
    {
        for (int i = 0; i < count; ++i)
            test::require(velmo_task_processor_add_task(&graph, nullptr));
    }

    velmo_result depend(int32_t before, int32_t after, bool check = true)
    {
        return velmo_task_processor_add_dependency(&graph, before, after, check);
    }

    std::vector<int32_t> order()
    {
        // Prepares first, because the order is only valid after a successful sort. The result is a
        // copy, so it outlives later changes to the graph.
        test::require(velmo_task_processor_prepare(&graph));
        const int32_t* tasks = nullptr;
        int32_t count = 0;
        velmo_task_processor_get_tasks(&graph, &tasks, &count);
        return {tasks, tasks + count};
    }

    velmo_task_processor graph;
};

TEST_F(TaskGraph, TheOrderRespectsEveryAcceptedDependency)
{
    constexpr int taskCount = 60;
    addTasks(taskCount);
    // The fixed seed makes each run use the same pairs.
    std::mt19937 random(7);
    int refused = 0;
    for (int i = 0; i < 300; ++i)
        refused += depend(random() % taskCount, random() % taskCount) == velmo_error_cyclic;
    // Without a refused dependency, the test wouldn't show that cycles are rejected.
    ASSERT_GT(refused, 0);
    // Refused dependencies must leave no trace in the list.
    ASSERT_EQ(graph.dependencies.size, 300u - refused);

    const std::vector<int32_t> tasks = order();
    for (int32_t task = 0; task < taskCount; ++task)
        EXPECT_EQ(std::ranges::count(tasks, task), 1);
    for (const velmo_task_dependency& dependency : graph.dependencies)
        EXPECT_LT(std::ranges::find(tasks, dependency.before), std::ranges::find(tasks, dependency.after));
}

TEST_F(TaskGraph, AnUncheckedCycleIsReportedUntilItIsRemoved)
{
    addTasks(3);
    ASSERT_EQ(depend(2, 1), velmo_success);
    ASSERT_EQ(depend(1, 0), velmo_success);
    EXPECT_THAT(order(), ElementsAre(2, 1, 0));

    EXPECT_EQ(depend(0, 2, false), velmo_success);
    EXPECT_EQ(velmo_task_processor_prepare(&graph), velmo_error_cyclic);

    // The direction matters: {2, 1} and {0, 2} exist, but {2, 0} doesn't.
    EXPECT_EQ(velmo_task_processor_remove_dependency(&graph, 2, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_task_processor_remove_dependency(&graph, 2, 1), velmo_success);
    // What remains is {1, 0} and {0, 2}, so task 1 is now free and comes first.
    EXPECT_THAT(order(), ElementsAre(1, 0, 2));
}

TEST_F(TaskGraph, PreparingAGraphWithoutDependenciesFails)
{
    // There is nothing to sort, so no cycle is found.
    EXPECT_EQ(velmo_task_processor_verify(&graph), velmo_success);
    EXPECT_EQ(velmo_task_processor_prepare(&graph), velmo_error_invalidinput);
    addTasks(2);
    EXPECT_EQ(velmo_task_processor_prepare(&graph), velmo_error_invalidinput);
}

} // namespace
