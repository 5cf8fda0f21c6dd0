// Holds the packages that wait for the user's answer.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvDownloaderSuggestedStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// Hands on what was accepted.
    void process() override;

    // For the message thread.

    /// The position is in the library; nothing changes if it is being installed. Saves nothing.
    void suggestPackage(const std::string& instrumentId, const std::string& micPositionId, bool metadataOnly);
    /// For these two: without such a suggestion nothing changes.
    void acceptPackage(const std::string& instrumentId, const std::string& micPositionId,
                       const std::string& volumeBasePath);
    void cancelPackage(const std::string& instrumentId, const std::string& micPositionId);

private:
    /// Null when there is none.
    Package removeSuggestion(const std::string& instrumentId, const std::string& micPositionId);
};

} // namespace Sampler
