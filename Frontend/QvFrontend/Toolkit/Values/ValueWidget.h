// The base class of widgets that notify their listeners when the value changes.

#pragma once

#include "Frontend/QvGenericListener.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class ValueWidget : public juce::Component
{
public:
    void addListener(QvGenericListener* listener) { listeners.add(listener); }
    void removeListener(QvGenericListener* listener) { listeners.remove(listener); }

protected:
    /// A listener may delete the widget, so don't use the widget after this call.
    void notifyListeners()
    {
        juce::Component* source = this;
        listeners.callChecked(BailOutChecker(this),
                              [source](QvGenericListener& listener) { listener.genericChangeTriggered(source); });
    }

private:
    juce::ListenerList<QvGenericListener> listeners;
};

} // namespace Sampler
