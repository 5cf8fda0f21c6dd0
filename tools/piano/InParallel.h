// Processes the items of a list on all cores of the processor.

#pragma once

#include "QvBackend/Processing/Merging/ServicePool.h"

namespace piano
{

/// Calls `transform` for each item, and returns the results in the same order. If a call throws an exception, no more
/// items are processed, and the exception is passed on.
template <typename Item, typename Transform>
auto transformInParallel(const std::vector<Item>& items, Transform transform)
{
    std::vector<std::invoke_result_t<Transform, Item>> results(items.size());
    Sampler::MicMerging::ServicePool::run(items.size(),
                                          [&](std::size_t index, const std::atomic<bool>&)
                                          {
                                              results[index] = transform(items[index]);
                                              return nullptr;
                                          });
    return results;
}

} // namespace piano
