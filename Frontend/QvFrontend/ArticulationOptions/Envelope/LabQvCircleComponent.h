// A handle in the graph of the envelope. It is a filled circle, or a ring with a dot in the middle.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

class LabQvCircleComponent : public juce::Component
{
public:
    explicit LabQvCircleComponent(bool outlined) : Component("Knob"), isOutlined(outlined) { setSize(10, 10); }

    void setPressed(bool isPressed)
    {
        const int size = isPressed ? 12 : 10;
        setBounds(getBounds().withSizeKeepingCentre(size, size));
    }

    void paint(juce::Graphics& g) override
    {
        const auto circle = getLocalBounds().toFloat();
        g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
        if (isOutlined)
            g.drawEllipse(circle.reduced(1.0f), 1.0f);
        g.fillEllipse(circle.reduced(isOutlined ? 3.0f : 0.0f));
    }

private:
    const bool isOutlined;
};

} // namespace Sampler
