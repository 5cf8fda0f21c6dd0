// A row in a list of volumes on which content can be installed. It ignores mouse clicks, so that the list receives
// them.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvContentVolumeListBoxItemComponent : public juce::Component
{
public:
    QvContentVolumeListBoxItemComponent();

    void setContent(bool selected, const juce::String& text);

    void resized() override { label.setBounds(getLocalBounds()); }
    void paint(juce::Graphics& graphics) override;

private:
    juce::Label label{"Item Text"};
    bool isSelected = false;
};

} // namespace Sampler
