#include "QvBackend/Processing/Merging/LayerLoudness.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Sampler::MicMerging
{
namespace
{

struct SquareAndTotal
{
    float square;
    std::uint64_t total;
};

using Layer = std::vector<SquareAndTotal>;

const MixedSample& findSample(const std::vector<MixedSample>& samples, const std::string& name)
{
    const auto found = std::ranges::lower_bound(samples, name, {}, &MixedSample::destinationName);
    if (found == samples.end() || found->destinationName != name)
        throw std::runtime_error("Required sample not found in mixing result!");
    return *found;
}

std::vector<Layer> sortIntoLayers(const std::vector<MixedSample>& samples, const std::vector<SampleMixJob>& jobs,
                                  std::size_t layerCount)
{
    std::vector<Layer> layers(layerCount);
    for (const auto& job : jobs)
    {
        const auto& sample = findSample(samples, job.destinationName);
        if (job.sources.empty() || job.dynamicLayer == noDynamicLayer)
            continue;
        if (job.dynamicLayer >= layerCount)
            throw std::runtime_error("The dynamic layer of " + job.destinationName + " doesn't exist!");
        if (sample.sampleCount > 0)
            layers[job.dynamicLayer].push_back({sample.meanSquare, sample.sampleCount});
    }
    return layers;
}

float calculateLoudness(const Layer& layer)
{
    std::uint64_t valueCount = 0;
    for (const auto& sample : layer)
        valueCount += sample.total;

    float sum = 0.0f;
    for (const auto& sample : layer)
        sum += static_cast<float>(sample.total) / static_cast<float>(valueCount) * sample.square;
    return std::sqrt(sum);
}

} // namespace

LayerLoudnessMap processLayerLoudness(const std::vector<MixedSample>& samples, const SampleMixMap& mixMap)
{
    LayerLoudnessMap map;
    for (const auto& [key, jobs] : mixMap)
        std::ranges::transform(sortIntoLayers(samples, jobs, getDynamicLayerCount(key)), std::back_inserter(map[key]),
                               calculateLoudness);
    return map;
}

} // namespace Sampler::MicMerging
