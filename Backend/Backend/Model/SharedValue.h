// A value that one thread may read while another writes it.

#pragma once

#include "SpinningMutex.h"

#include <atomic>
#include <mutex>
#include <type_traits>
#include <utility>

namespace Sampler
{

/// Texts and records are copied under a lock that is held for the copy alone.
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

    /// Compares without copying, so the audio thread may ask it of a text.
    template <typename Other>
    bool equals(const Other& other) const
    {
        const std::lock_guard lock(mutex);
        return value == other;
    }

    /// True when the value differed.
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

/// Numbers, flags and enumerations need no lock.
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
