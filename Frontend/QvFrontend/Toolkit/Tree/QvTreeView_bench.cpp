/*
 * Measures how long a tree with thousands of open rows takes to calculate its layout and to paint
 * its visible part. Both benchmarks build the tree before the timed loop, so its construction
 * isn't measured. The items count their paint calls in a shared counter, which the paint benchmark
 * reports next to the time.
 */
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

#include "QvFrontend/Toolkit/testing/Screen.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

struct CountingItem : QvTreeViewItem
{
    bool mightContainSubItems() override { return getNumSubItems() > 0; }
    void paintItem(juce::Graphics&, int, int) override { ++paintCount; }

    static inline int paintCount = 0;
};

/// A tree with 5,000 rows. All groups are open, and the view shows the last 30 rows.
struct LongTree
{
    LongTree()
    {
        for (int group = 0; group < 100; ++group)
        {
            // Each group adds 50 rows, its own and those of its 49 members. The hidden root item
            // adds none.
            root.addSubItem(std::make_unique<CountingItem>());
            for (int member = 0; member < 49; ++member)
                root.getSubItem(group)->addSubItem(std::make_unique<CountingItem>());
        }
        tree.setDefaultOpenness(true);
        tree.setRootItemVisible(false);
        tree.setRootItem(&root);
        screen.show(tree, 400, 600);
        tree.getViewport()->setViewPositionProportionately(0.0, 1.0);
    }

    // The tree is declared last, so it is destroyed before the root item and the screen that it
    // uses.
    test::Screen screen;
    CountingItem root;
    QvTreeView tree;
};

void layOutTree(benchmark::State& state)
{
    LongTree rows;
    for (auto _ : state)
    {
        rows.tree.itemsChanged();
        rows.tree.recalculateIfNeeded();
    }
}
BENCHMARK(layOutTree)->Unit(benchmark::kMillisecond);

void paintTree(benchmark::State& state)
{
    LongTree rows;
    for (auto _ : state)
    {
        // Reset in each round, so the reported number is that of one snapshot and not a sum.
        CountingItem::paintCount = 0;
        rows.tree.createComponentSnapshot(rows.tree.getLocalBounds());
    }
    state.counters["rows"] = CountingItem::paintCount;
}
BENCHMARK(paintTree)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
