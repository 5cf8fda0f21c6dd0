// The curve editor: a panel with a curve of 128 values, buttons for six predefined shapes, "Cancel" and "OK".

#pragma once

#include "QvFrontend/Toolkit/Values/QvCurve.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

struct CurveShape;

class QvCurveComponent : public juce::Component
{
public:
    class Listener
    {
    public:
        /// Called when the user clicks "OK".
        virtual void curveChanged(std::span<const std::uint8_t> curve) = 0;
        /// Called when the user clicks "Cancel". The editor keeps showing what the user has drawn. To show the previous
        /// curve again, call initialise().
        virtual void cancelButtonClicked() = 0;

    protected:
        ~Listener() = default;
    };

    QvCurveComponent();

    /// Shows these values, each limited to the range from 0 to 127. If there are fewer than 128 values, the rest of the
    /// curve doesn't change.
    template <typename Values>
    void initialise(const Values& values)
    {
        for (int index = 0; const int value : values)
            if (index < curve.getSteps())
                curve.setValue(index++, value);
        curve.repaint();
    }

    std::span<const std::uint8_t> getCurve() const { return curve.getCurve(); }

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    void paint(juce::Graphics& g) override;

private:
    juce::Button& addButton(const juce::String& text, float points, juce::Rectangle<int> bounds);
    void addAnswer(const juce::String& text, int x, std::function<void(Listener&)> tell);
    void chooseShape(const CurveShape& shape);

    juce::ListenerList<Listener> listeners;
    juce::OwnedArray<QvRoundedCornerButton> buttons;
    QvCurve curve{128, 0, 127};
};

} // namespace Sampler
