#include "CheckedState.h"

#include <charconv>
#include <string_view>

namespace
{

/// JUCE stores binary data as text: first the size in bytes, then a dot, and then one character for every 6 bits.
/// Returns false if there are too few characters for this size.
bool hasPossibleSize(std::string_view text)
{
    text = text.substr(0, text.find('\0'));
    const auto dot = text.find('.');
    if (dot == std::string_view::npos)
        return false;

    std::size_t size = 0;
    const char* const end = text.data() + dot;
    const auto [stop, error] = std::from_chars(text.data(), end, size);
    const auto characters = text.size() - dot - 1;
    return stop == end && error == std::errc() && size <= characters * 3 / 4;
}

} // namespace

const void* CheckedState::retrieve(LV2_State_Handle state, std::uint32_t key, std::size_t* size, std::uint32_t* type,
                                   std::uint32_t* flags)
{
    const auto& self = *static_cast<const CheckedState*>(state);
    const void* const data = self.hostFunction(self.hostHandle, key, size, type, flags);
    const bool isRefused =
        data != nullptr && *type == self.textType && !hasPossibleSize({static_cast<const char*>(data), *size});
    return isRefused ? nullptr : data;
}
