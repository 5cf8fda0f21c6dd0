#include "Sine.h"

#include <array>
#include <cmath>
#include <numbers>

namespace content
{

std::string addSine(PositionWriter& writer, const std::string& name, const Sine& sine)
{
    constexpr int sampleRate = 48000;
    std::array<std::vector<float>, 2> channels;
    channels.fill(std::vector<float>(static_cast<std::size_t>(sine.seconds * sampleRate)));
    const double step = 2.0 * std::numbers::pi * sine.frequency / sampleRate;
    for (int frame = 0; auto& value : channels[sine.channel])
        value = static_cast<float>(sine.amplitude * std::sin(step * frame++));
    return writer.addSample(name, channels, sampleRate);
}

} // namespace content
