// One deferred call in a fixed record, made without allocating.

#pragma once

#include <cstddef>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>

namespace Sampler
{

/// Whether an object stays valid when its bytes are moved. A std::string doesn't: it may point into itself.
template <typename T>
constexpr bool isRelocatable = std::is_trivially_move_constructible_v<T>&& std::is_trivially_destructible_v<T>;
template <typename T>
constexpr bool isRelocatable<std::shared_ptr<T>> = true;
template <typename T>
constexpr bool isRelocatable<std::weak_ptr<T>> = true;

/// Copied byte for byte through lock-free queues, so it has no destructor: whoever holds the one live copy calls
/// either runOnce() or destroy().
class StackCallback
{
public:
    StackCallback() = default;

    /// The call `function(arguments...)`. Weak and shared pointers travel as arguments, not as captures, so that each
    /// can be checked.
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

    /// Runs the call and destroys it, also when it throws.
    void runOnce();

    /// Releases the arguments. The record is empty afterwards.
    void destroy();

private:
    alignas(16) std::byte storage[48]{};
    void (*invoker)(void*) = nullptr;
    void (*destroyer)(void*) = nullptr;
};

static_assert(sizeof(StackCallback) == 64 && std::is_trivially_copyable_v<StackCallback>);

} // namespace Sampler
