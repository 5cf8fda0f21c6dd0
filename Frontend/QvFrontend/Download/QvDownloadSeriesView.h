// Contains the collections of a series that are being installed, one below the other. It doesn't draw anything itself.

#pragma once

#include "QvFrontend/Download/QvDownloadCollectionView.h"

namespace Sampler
{

class QvDownloadSeriesView : public juce::Component
{
public:
    QvDownloadSeriesView() : Component("QvDownloadSeriesView") {}

    int getRequiredHeight() const;
    /// Also lays out the collections whose size hasn't changed. JUCE doesn't do this by itself, but their rows may be
    /// new.
    void resized() override;

    std::vector<std::shared_ptr<QvDownloadCollectionView>> collectionViews;
};

} // namespace Sampler
