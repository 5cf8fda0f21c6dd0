// A value that several threads can read and write at the same time.

#pragma once

#include "SpinningMutex.h"

#include <atomic>
#include <mutex>
#include <type_traits>
#include <utility>

namespace Sampler
{

/// The version of SharedValue for texts, structures and other large types. A mutex protects the value while it is
/// copied or compared.
template <typename T>
class SharedValue
{
public:
    explicit SharedValue(T initial = {}) : value(std::move(initial)) {}

    T get() const
    {
        const std::lock_guard lock(mutex);
        return value;
    }

    /// Doesn't copy the value. So the audio thread can use this function with texts, for which a copy would allocate
    /// memory.
    template <typename Other>
    bool equals(const Other& other) const
    {
        const std::lock_guard lock(mutex);
        return value == other;
    }

    /// Returns true if the old value was different.
    bool store(T newValue)
    {
        const std::lock_guard lock(mutex);
        std::swap(value, newValue);
        return !(value == newValue);
    }

private:
    mutable threading::SpinningMutex mutex;
    T value;
};

/// The version of SharedValue for numbers, flags and enumerations. The value is atomic, so it doesn't need a mutex.
template <typename T>
requires std::is_scalar_v<T>
class SharedValue<T>
{
public:
    explicit SharedValue(T initial = {}) : value(initial) {}

    T get() const { return value; }
    bool equals(T other) const { return value == other; }
    bool store(T newValue) { return value.exchange(newValue) != newValue; }

private:
    std::atomic<T> value;
};

} // namespace Sampler
