// The *Performance* page. It has a header at the top and a keyboard at the bottom. The script of the selected
// instrument builds the rest of the page.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvLabel;
class QvMidiKeyboardComponent;
class QvPerformancePageView;

class QvPerformanceView : public juce::Component
{
public:
    QvPerformanceView();
    ~QvPerformanceView() override;

    void resized() override;

    const std::unique_ptr<QvPerformancePageView> page;
    const std::unique_ptr<QvMidiKeyboardComponent> keyboard;
    const std::unique_ptr<QvLabel> header;

private:
    const std::unique_ptr<juce::Component> gradientLine;
};

} // namespace Sampler
