// The "about" panel, which is shown inside the main view.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvCreditWindowComponent : public juce::Component
{
public:
    explicit QvCreditWindowComponent(const juce::String& versionText);

    void paint(juce::Graphics& graphics) override;

    /// The copyright notice and the version.
    const juce::String notice;
};

class QvCreditWindow : public juce::DialogWindow
{
public:
    explicit QvCreditWindow(const juce::String& versionText);

    void open() { setVisible(true); }
    void closeButtonPressed() override { setVisible(false); }

private:
    QvCreditWindowComponent content;
};

} // namespace Sampler
