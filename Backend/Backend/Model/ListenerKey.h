// The identity of one registration with a listener collection.

#pragma once

#include <array>
#include <bit>
#include <compare>
#include <cstdint>

namespace Sampler
{

/// An object and one of its member functions. Keys are ordered by address, which no caller may depend on.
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
