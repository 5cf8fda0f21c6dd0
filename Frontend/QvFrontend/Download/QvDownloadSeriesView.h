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
    /// Lays out all collections. JUCE would skip those whose size hasn't changed, but they may contain new rows.
    void resized() override;

    std::vector<std::shared_ptr<QvDownloadCollectionView>> collectionViews;
};

} // namespace Sampler
