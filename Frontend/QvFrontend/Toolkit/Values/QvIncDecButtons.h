// A number with two small arrow buttons. The user can also change the number by dragging up or down.

#pragma once

#include "Frontend/DraggableComponent.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvIncDecButtons : public DraggableComponent
{
public:
    class Listener
    {
    public:
        virtual void onIncDecValueChanged(QvIncDecButtons& source, int newValue) = 0;

    protected:
        ~Listener() = default;
    };

    QvIncDecButtons(juce::Colour background, int lowest, int highest);

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    int limit(int number) const { return std::max(minValue, std::min(number, maxValue)); }

    /// Limits the value to the range. Doesn't notify the listeners.
    void setValue(int newValue);

    /// These functions do nothing if the value is already at the end of the range.
    void increaseValue();
    void decreaseValue();

    void onDraggedUp() override { increaseValue(); }
    void onDraggedDown() override { decreaseValue(); }
    void paint(juce::Graphics& g) override { g.fillAll(backgroundColour); }
    void resized() override;

private:
    void changeValue(int newValue);
    void readLabel();
    void updateLabelText() { valueLabel.setText(juce::String(value), juce::dontSendNotification); }

    QvLabel valueLabel{"Value", ""};
    juce::DrawableButton increaseButton{"Increase", juce::DrawableButton::ImageStretched};
    juce::DrawableButton decreaseButton{"Decrease", juce::DrawableButton::ImageStretched};
    const juce::Colour backgroundColour;
    const int minValue;
    const int maxValue;
    int value = 0;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
