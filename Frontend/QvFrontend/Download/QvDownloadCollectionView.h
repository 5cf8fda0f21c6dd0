// The row of a collection that is being installed: its picture and title, and the rows of its instruments.

#pragma once

#include "QvFrontend/Download/Instrument/QvDownloadInstrumentView.h"

namespace Sampler
{

class QvDownloadCollectionView : public juce::Component
{
public:
    /// Repaints only if something has changed.
    void show(const juce::String& collectionTitle, const juce::Image& picture);
    int getRequiredHeight() const;

    void resized() override;
    void paint(juce::Graphics& graphics) override;

    std::vector<std::shared_ptr<QvDownloadInstrumentView>> instrumentViews;

private:
    juce::String title;
    juce::Image thumbnail;
};

} // namespace Sampler
