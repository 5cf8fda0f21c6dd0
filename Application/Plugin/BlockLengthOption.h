// Reads the length of the host's usual block from the options of an LV2 host. JUCE reads only the maximum length. Many
// hosts announce 8192 frames there, even if their blocks are much shorter, and the latency would be too high.

#pragma once

#include <lv2/options/options.h>
#include <lv2/urid/urid.h>

#include <optional>

class BlockLengthOption
{
public:
    explicit BlockLengthOption(const LV2_URID_Map& uris);

    /// Returns nothing if the options don't contain the length. `option` may be null.
    std::optional<int> find(const LV2_Options_Option* options) const;

private:
    const LV2_URID key, integerType;
};
