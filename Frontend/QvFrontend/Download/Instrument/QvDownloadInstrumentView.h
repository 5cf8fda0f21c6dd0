// The row of an instrument that is being installed. It shows the title, the microphone positions, the progress, and a
// button to cancel the installation.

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

    // The first two functions repaint the row if a text has changed. The progress bar repaints itself.
    void setTitles(const juce::String& instrument, const juce::StringArray& micPositions);
    void setStatusText(const juce::String& text);
    void setProgressBarValue(double percent) { progressBarValue = percent / 100; }

    const juce::String& getStatusText() const { return statusText; }

    void resized() override;
    void paint(juce::Graphics& graphics) override;
    void paintOverChildren(juce::Graphics& graphics) override;

    /// This button is almost transparent, because paintOverChildren() draws a cross in its place.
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
