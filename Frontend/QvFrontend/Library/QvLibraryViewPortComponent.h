// The part of the library page that scrolls. It contains all series, and the import button.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvLibrarySeriesView;

/// The component is as high as all series together.
class QvLibraryViewPortComponent : public juce::Component
{
public:
    QvLibraryViewPortComponent();
    ~QvLibraryViewPortComponent() override;

    QvLibrarySeriesView& addSeries();
    /// Deletes all series. The height doesn't change before the next call of resized().
    void resetSeries();
    void setNewWidth(int width) { setSize(width, getHeight()); }

    /// Arranges all series from top to bottom. A series calls this when it needs a different height.
    void resized() override;

    juce::DrawableButton importButton{"ImportButton", juce::DrawableButton::ImageFitted};

private:
    std::vector<std::unique_ptr<QvLibrarySeriesView>> rows;
    /// Visible if there is no series.
    QvLabel hint{"Hint", "To add an instrument, click \"Add Collection\" and choose its folder."};
    bool isLayingOut = false;
};

} // namespace Sampler
