#include "Backend/Model/StackCallback.h"

#include <juce_core/juce_core.h>

namespace Sampler
{

void StackCallback::runOnce()
{
    const juce::ScopeGuard destroyAfterwards{[this] { destroy(); }};
    if (invoker != nullptr)
        invoker(storage);
}

void StackCallback::destroy()
{
    invoker = nullptr;
    if (const auto release = std::exchange(destroyer, nullptr))
        release(storage);
}

} // namespace Sampler
