// Reads the typical block length from the options that an LV2 host passes to the plug-in. JUCE reads only the maximum
// length. Many hosts announce a maximum of 8192 frames, even if their blocks are much shorter. If the player used this
// maximum, its latency would be too high.

#pragma once

#include <lv2/options/options.h>
#include <lv2/urid/urid.h>

#include <optional>

class BlockLengthOption
{
public:
    explicit BlockLengthOption(const LV2_URID_Map& uris);

    /// Returns the value of the option `nominalBlockLength`, or nothing if the host hasn't set it. `options` may be
    /// null.
    std::optional<int> find(const LV2_Options_Option* options) const;

private:
    const LV2_URID key, integerType;
};
