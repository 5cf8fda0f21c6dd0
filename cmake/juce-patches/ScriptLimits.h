// The stack, memory and time that one run of a script may use. Compiled into JUCE's core module, whose interpreter
// asks here wherever it recurses, allocates or loops.

#pragma once

#include "juce_core.h"

#include <cstdint>

/// Lasts for one run. Runs inside it on the same thread share its limits, and fail with it.
class ScriptLimits
{
public:
    /// Leaves room, in the smallest stack that hosts give their audio threads, for what a script calls.
    static constexpr std::intptr_t stackBytes = 192 * 1024;
    /// Counts what is allocated, even if it is freed again.
    static constexpr std::int64_t memoryBytes = 64 * 1024 * 1024;
    /// Evaluating and destroying an expression recurse as deeply as it is tall.
    static constexpr int expressionHeight = 500;

    explicit ScriptLimits(juce::Time endOfRun) : deadline(endOfRun)
    {
        if (outermost == nullptr)
            outermost = this;
    }

    ~ScriptLimits()
    {
        if (outermost == this)
            outermost = nullptr;
    }

    ScriptLimits(const ScriptLimits&) = delete;
    ScriptLimits& operator=(const ScriptLimits&) = delete;

    /// False from the moment that a limit is passed. Outside a run everything is allowed.
    static bool allow(std::size_t bytes = 0) noexcept { return outermost == nullptr || outermost->spend(bytes); }

    /// The same where throwing is possible. The interpreter makes a failed run of the text.
    static void require(std::size_t bytes = 0)
    {
        if (!allow(bytes))
            throw juce::String(outermost->failure);
    }

    // Roughly what values take.
    static std::size_t sizeOfText(const juce::String& text) { return 32 + text.getCharPointer().sizeInBytes(); }
    static std::size_t sizeOfElements(std::int64_t count) { return 16 * static_cast<std::size_t>(count); }
    static std::size_t sizeOfProperties(int count) { return 32 * static_cast<std::size_t>(count); }
    static std::size_t sizeOfObject(int propertyCount) { return 64 + sizeOfProperties(propertyCount); }

private:
    static constexpr unsigned stepsBetweenLooksAtTheClock = 16;

    static std::intptr_t getStackPosition() { return reinterpret_cast<std::intptr_t>(__builtin_frame_address(0)); }

    bool spend(std::size_t bytes) noexcept
    {
        if (failure != nullptr)
            return false;

        bytesLeft -= static_cast<std::int64_t>(bytes);
        if (stackBase - getStackPosition() > stackBytes)
            failure = "Too much recursion";
        else if (bytesLeft < 0)
            failure = "Too much memory";
        else if (++steps % stepsBetweenLooksAtTheClock == 0 && juce::Time::getCurrentTime() > deadline)
            failure = "Execution timed-out";
        return failure == nullptr;
    }

    static inline thread_local ScriptLimits* outermost = nullptr;

    const juce::Time deadline;
    const std::intptr_t stackBase = getStackPosition();
    std::int64_t bytesLeft = memoryBytes;
    unsigned steps = 0;
    const char* failure = nullptr;
};

/// Gives up a reference. A long chain of arrays or objects that ends with it is freed in a loop.
inline void releaseWithoutDeepRecursion(juce::ReferenceCountedObject* object) noexcept
{
    constexpr int deepestRecursion = 64;
    static thread_local int depth = 0;
    static thread_local juce::Array<juce::ReferenceCountedObject*>* postponed = nullptr;

    if (depth > deepestRecursion)
        return postponed->add(object);

    juce::Array<juce::ReferenceCountedObject*> ownList;
    if (depth++ == 0)
        postponed = &ownList;
    object->decReferenceCount();
    while (!ownList.isEmpty())
        ownList.removeAndReturn(ownList.size() - 1)->decReferenceCount();
    if (--depth == 0)
        postponed = nullptr;
}
