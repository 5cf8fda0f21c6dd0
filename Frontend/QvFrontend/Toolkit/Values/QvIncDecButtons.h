// A number with two tiny arrows, which also turn vertical drags into steps.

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

    /// Limits the value, and tells nobody.
    void setValue(int newValue);

    /// At the end of the range they do nothing.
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
