// What scrolls on the library page: a row for each series, and the import button.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvLibrarySeriesView;

/// It is as high as its rows ask for.
class QvLibraryViewPortComponent : public juce::Component
{
public:
    QvLibraryViewPortComponent();
    ~QvLibraryViewPortComponent() override;

    QvLibrarySeriesView& addSeries();
    /// Deletes the rows. The height stays until the next layout.
    void resetSeries();
    void setNewWidth(int width) { setSize(width, getHeight()); }

    /// A row calls this when it asks for another height.
    void resized() override;

    juce::DrawableButton importButton{"ImportButton", juce::DrawableButton::ImageFitted};

private:
    std::vector<std::unique_ptr<QvLibrarySeriesView>> rows;
    /// While there are none.
    QvLabel hint{"Hint", "To bring in an instrument, press \"Add Collection\" and choose its folder."};
    bool isLayingOut = false;
};

} // namespace Sampler
