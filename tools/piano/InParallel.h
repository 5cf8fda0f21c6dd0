// A loop that uses all cores.

#pragma once

#include "QvBackend/Processing/Merging/ServicePool.h"

namespace piano
{

/// What `transform` makes of each item, in their order. Its first exception ends the loop and is passed on.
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
