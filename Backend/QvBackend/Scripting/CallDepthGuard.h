// Ends a script's runaway recursion. The JavaScript engine doesn't count its calls, and would overflow the stack.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// While one exists, guarded functions on its thread fail once they lie too far down the stack from the outermost.
class CallDepthGuard
{
public:
    CallDepthGuard();
    ~CallDepthGuard();
    CallDepthGuard(const CallDepthGuard&) = delete;
    CallDepthGuard& operator=(const CallDepthGuard&) = delete;

    /// Lets the engine run guarded code.
    static void prepare(juce::JavascriptEngine& engine);
    /// The code with a check at the start of every function. Its lines stay where they are.
    static juce::String guard(const juce::String& code);

private:
    const bool isOutermost;
};

} // namespace Sampler
