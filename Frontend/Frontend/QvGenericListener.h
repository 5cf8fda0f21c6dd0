// How the toolkit's value widgets report what the user changed.

#pragma once

namespace Sampler
{

/// Widgets don't own their listeners: a listener removes itself before it ends.
class QvGenericListener
{
public:
    virtual ~QvGenericListener() = default;

    /// `source` is the address of the widget's juce::Component.
    virtual void genericChangeTriggered(void* source) = 0;
};

} // namespace Sampler
