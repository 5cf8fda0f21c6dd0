// Draws the icon of the downloads button. The button itself is transparent and lies on top of this component.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The icon is an arrow that points into a tray. It has a small badge while the downloads page is open or a download is
/// running.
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
