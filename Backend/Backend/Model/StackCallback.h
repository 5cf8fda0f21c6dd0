// A function call that runs later. It has a fixed size, so the audio thread can create it without allocating memory.

#pragma once

#include <cstddef>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>

namespace Sampler
{

/// True if an object of this type is still valid after its bytes were copied to another address. This isn't true for
/// std::string, because a string may contain a pointer to itself.
template <typename T>
constexpr bool isRelocatable = std::is_trivially_move_constructible_v<T>&& std::is_trivially_destructible_v<T>;
template <typename T>
constexpr bool isRelocatable<std::shared_ptr<T>> = true;
template <typename T>
constexpr bool isRelocatable<std::weak_ptr<T>> = true;

/// Lock-free queues copy this object byte by byte, so it can't have a destructor. Call runOnce() or destroy() exactly
/// once, and only on one of the copies. Otherwise the arguments are never released, or released twice.
class StackCallback
{
public:
    StackCallback() = default;

    /// Creates a callback for the call `function(arguments...)`. Pass shared and weak pointers as arguments. A lambda
    /// that captures them doesn't compile, because isRelocatable can't look inside it.
    template <typename Function, typename... Arguments>
    static StackCallback of(Function function, Arguments... arguments)
    {
        using Call = std::tuple<Function, Arguments...>;
        static_assert(sizeof(Call) <= sizeof(storage) && alignof(Call) <= alignof(StackCallback));
        static_assert(isRelocatable<Function> && (isRelocatable<Arguments> && ...));

        StackCallback callback;
        new (callback.storage) Call(function, std::move(arguments)...);
        callback.invoker = [](void* call)
        { std::apply([](auto& target, auto&... values) { target(std::move(values)...); }, *static_cast<Call*>(call)); };
        callback.destroyer = [](void* call) { static_cast<Call*>(call)->~Call(); };
        return callback;
    }

    /// Runs the call and then destroys it, even if it throws an exception.
    void runOnce();

    /// Destroys the function and its arguments. After that, this object is empty.
    void destroy();

private:
    alignas(16) std::byte storage[48]{};
    void (*invoker)(void*) = nullptr;
    void (*destroyer)(void*) = nullptr;
};

static_assert(sizeof(StackCallback) == 64 && std::is_trivially_copyable_v<StackCallback>);

} // namespace Sampler
