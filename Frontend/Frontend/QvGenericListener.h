// The interface through which widgets such as QvValueEdit report that the user has changed their value.

#pragma once

namespace Sampler
{

/// Widgets don't own their listeners. A listener must remove itself before it is destroyed.
class QvGenericListener
{
public:
    virtual ~QvGenericListener() = default;

    /// `source` is the address of the widget's juce::Component.
    virtual void genericChangeTriggered(void* source) = 0;
};

} // namespace Sampler
