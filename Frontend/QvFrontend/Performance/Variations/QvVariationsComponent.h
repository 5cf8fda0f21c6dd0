// The variations panel. It has a slider for each articulation, with which the user chooses a variation. The user can
// also do this with the MIDI controller that the title bar shows.

#pragma once

#include "QvFrontend/Performance/ControllerNumberEdit.h"
#include "QvFrontend/Performance/QvPerformanceSlider.h"

namespace Sampler
{

/// The title and the slider of one articulation. The name of this component is the title.
class QvVariationsComponentItem : public juce::Component
{
public:
    explicit QvVariationsComponentItem(const juce::String& title);

    void paint(juce::Graphics&) override;
    void resized() override { slider.setBounds(0, 40, getWidth(), 35); }

    QvPerformanceSlider slider{{"No Variations"}, 10.5f, 0.5f, 1.0f, 30};
};

/// Arranges its child components in a column.
class LayoutComponent : public juce::Component
{
public:
    static constexpr int rowHeight = 90;

    void resized() override;
};

class QvVariationsComponent : public juce::Component
{
public:
    QvVariationsComponent();

    QvVariationsComponentItem& addItem(std::unique_ptr<QvVariationsComponentItem> item);
    void removeItem(const QvVariationsComponentItem* item);
    void clearItems();

    void resized() override;

    ControllerNumberEdit controllerEdit{" Variations"};

private:
    LayoutComponent stack;
    juce::Viewport viewport;
    juce::OwnedArray<QvVariationsComponentItem> items;
};

} // namespace Sampler
