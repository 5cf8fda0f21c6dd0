// The icon under the main view's transparent downloads button.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// An arrow into a tray. It wears a badge while its page is shown or downloads run.
class QvDownloadButtonDrawing : public juce::Component
{
public:
    QvDownloadButtonDrawing() { setSize(designWidth, 48); }

    void setPageActive(bool active);
    void setInProgress(bool running);

    void paint(juce::Graphics& graphics) override;

private:
    static constexpr int designWidth = 56;

    bool pageActive = false;
    bool inProgress = false;
};

} // namespace Sampler
