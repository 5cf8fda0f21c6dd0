// Identifies a listener, so that it can be removed from a listener collection again.

#pragma once

#include <array>
#include <bit>
#include <compare>
#include <cstdint>

namespace Sampler
{

/// A key consists of an object and one of its member functions. Keys are sorted by memory address, so don't rely on
/// their order.
class ListenerKey
{
public:
    template <typename Object, typename Member>
    ListenerKey(const Object* listener, Member function)
        : object(reinterpret_cast<std::uintptr_t>(listener)), member(std::bit_cast<MemberBytes>(function))
    {
    }

    auto operator<=>(const ListenerKey&) const = default;

private:
    using MemberBytes = std::array<unsigned char, 2 * sizeof(void*)>;

    std::uintptr_t object;
    MemberBytes member;
};

} // namespace Sampler
