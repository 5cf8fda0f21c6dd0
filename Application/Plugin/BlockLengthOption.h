// The length of the host's usual block. JUCE asks only for the maximum, which hosts announce as 8192 frames whatever
// their period is, and the latency is one prepared block.

#pragma once

#include <lv2/options/options.h>
#include <lv2/urid/urid.h>

#include <optional>

class BlockLengthOption
{
public:
    explicit BlockLengthOption(const LV2_URID_Map& uris);

    /// Nothing when the options, which may be null, don't tell it.
    std::optional<int> find(const LV2_Options_Option* options) const;

private:
    const LV2_URID key, integerType;
};
