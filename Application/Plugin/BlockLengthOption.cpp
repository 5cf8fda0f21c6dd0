#include "BlockLengthOption.h"

#include <lv2/atom/atom.h>
#include <lv2/buf-size/buf-size.h>

#include <cstdint>

BlockLengthOption::BlockLengthOption(const LV2_URID_Map& uris)
    : key(uris.map(uris.handle, LV2_BUF_SIZE__nominalBlockLength)), integerType(uris.map(uris.handle, LV2_ATOM__Int))
{
}

std::optional<int> BlockLengthOption::find(const LV2_Options_Option* option) const
{
    for (; option != nullptr && option->key != 0; ++option)
        if (option->key == key && option->type == integerType && option->value != nullptr)
            if (const int frames = *static_cast<const std::int32_t*>(option->value); frames > 0)
                return frames;
    return std::nullopt;
}
