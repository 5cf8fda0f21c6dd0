// Limits the stack, the memory and the time that a script can use. The patch `script-limits` makes JUCE's script
// interpreter call these functions.

#pragma once

#include "juce_core.h"

#include <cstdint>

/// Exists while a script is running. If the script starts another one on the same thread, both share the same limits.
/// If a limit is exceeded, both fail.
class ScriptLimits
{
public:
    /// The largest part of the stack that a script may use. The rest is left for the functions of the player that the
    /// script calls. The limit is low, because some hosts have audio threads with a small stack.
    static constexpr std::intptr_t stackBytes = 192 * 1024;
    /// How much memory a script may allocate in total. Memory that is freed again counts too.
    static constexpr std::int64_t memoryBytes = 64 * 1024 * 1024;
    /// The greatest height of an expression tree. Evaluating and destroying the tree need one recursion for each level.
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

    /// Call this for each step of a script. `bytes` is the memory that the step needs. Returns false if a limit has
    /// been exceeded. If no script is running, always returns true.
    static bool allow(std::size_t bytes = 0) noexcept { return outermost == nullptr || outermost->spend(bytes); }

    /// Does the same as allow(), but throws an error message instead of returning false. The interpreter then reports
    /// that the script has failed.
    static void require(std::size_t bytes = 0)
    {
        if (!allow(bytes))
            throw juce::String(outermost->failure);
    }

    // These functions return roughly how much memory a value needs.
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

/// Releases a reference to an object. If this deletes a long chain of arrays or objects, they are deleted in a loop.
/// Without this, the stack could overflow, because each object would delete the next one.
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
