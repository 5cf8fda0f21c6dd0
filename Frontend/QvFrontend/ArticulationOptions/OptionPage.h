// The base class of the option pages. Draws the background, and a line in the middle if the page has two halves.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

class OptionPage : public juce::Component
{
public:
    enum class Halves
    {
        none,
        divided
    };

    OptionPage(const juce::String& name, Halves pageHalves) : Component(name), halves(pageHalves) {}

    void paint(juce::Graphics& g) override
    {
        g.fillAll(QvLookAndFeel::getQvColour(QvColours::row));
        g.setColour(QvLookAndFeel::getQvColour(QvColours::raised));
        if (halves == Halves::divided)
            g.fillRect(getWidth() / 2, 0, dividerWidth, getHeight());
    }

protected:
    static constexpr int dividerWidth = 2;

    void addAllVisible(std::initializer_list<juce::Component*> children)
    {
        for (auto* child : children)
            addAndMakeVisible(child);
    }

private:
    const Halves halves;
};

} // namespace Sampler
