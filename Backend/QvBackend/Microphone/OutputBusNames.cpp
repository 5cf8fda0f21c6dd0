#include "QvBackend/Microphone/OutputBusNames.h"

#include "ExtendedEngine.h"

#include <algorithm>

namespace Sampler
{

std::vector<std::string> getOutputBusNames(const ExtendedEngine& engine)
{
    auto buses = engine.getBuses();
    std::ranges::sort(buses, {}, &Bus::index);

    std::vector<std::string> names;
    for (const auto& bus : buses)
        names.push_back(bus.getClientBusName());
    return names;
}

} // namespace Sampler
