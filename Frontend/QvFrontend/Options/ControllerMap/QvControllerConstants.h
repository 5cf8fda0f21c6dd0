// The names of the MIDI controllers that instruments respond to.

#pragma once

#include <utility>

namespace Sampler::QvControllerConstants
{

inline constexpr std::pair<int, const char*> names[]{{1, "Dynamics"},
                                                     {4, "Variations"},
                                                     {7, "Instrument Volume"},
                                                     {10, "Instance Pan"},
                                                     {11, "Expression"},
                                                     {14, "CC Switch"},
                                                     {20, "Polymap CC"},
                                                     {21, "Polymap Interval On/Off"},
                                                     {22, "Polymap Speed On/Off"},
                                                     {30, "Alternative Release"},
                                                     {64, "Sustain Pedal"},
                                                     {66, "Sostenuto Pedal"},
                                                     {70, "Articulation Switch"},
                                                     {93, "Alternative Transition"},
                                                     {123, "All Notes Off"}};

/// Returns an empty string if the controller isn't in the list above.
constexpr const char* getCCName(int controller)
{
    for (const auto& [number, name] : names)
        if (number == controller)
            return name;
    return "";
}

} // namespace Sampler::QvControllerConstants
