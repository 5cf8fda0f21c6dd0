// Stacks the rows of those collections of a series that are being installed. It draws nothing itself.

#pragma once

#include "QvFrontend/Download/QvDownloadCollectionView.h"

namespace Sampler
{

class QvDownloadSeriesView : public juce::Component
{
public:
    QvDownloadSeriesView() : Component("QvDownloadSeriesView") {}

    int getRequiredHeight() const;
    /// Also lays out the collections whose size stays.
    void resized() override;

    std::vector<std::shared_ptr<QvDownloadCollectionView>> collectionViews;
};

} // namespace Sampler
