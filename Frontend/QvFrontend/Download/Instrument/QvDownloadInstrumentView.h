// The row of an instrument that is being installed: its title, its positions, a bar with a text, and a cross.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvDownloadInstrumentView : public juce::Component
{
    double progressBarValue = 0;

public:
    static constexpr int rowHeight = 50;

    QvDownloadInstrumentView();

    // These repaint only for a change.
    void setTitles(const juce::String& instrument, const juce::StringArray& micPositions);
    void setStatusText(const juce::String& text);
    void setProgressBarValue(double percent) { progressBarValue = percent / 100; }

    const juce::String& getStatusText() const { return statusText; }

    void resized() override;
    void paint(juce::Graphics& graphics) override;
    void paintOverChildren(juce::Graphics& graphics) override;

    /// All but invisible: the row draws the cross.
    juce::TextButton cancelButton{"cancelDownloadButton"};
    juce::ProgressBar progressBar{progressBarValue};

private:
    void drawTitle(juce::Graphics& graphics) const;
    void drawMicPositionTitles(juce::Graphics& graphics) const;

    juce::String title;
    juce::StringArray micPositionTitles;
    juce::String statusText;
};

} // namespace Sampler
