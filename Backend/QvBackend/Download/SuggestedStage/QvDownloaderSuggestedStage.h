// Keeps suggested packages until the user accepts or rejects them.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvDownloaderSuggestedStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// Passes accepted packages on to the next stage.
    void process() override;

    // Only call the functions below on the message thread.

    /// The position must be in the library. Does nothing if it is already being installed. Doesn't save the library.
    void suggestPackage(const std::string& instrumentId, const std::string& micPositionId, bool metadataOnly);
    /// These two functions do nothing if the position isn't suggested.
    void acceptPackage(const std::string& instrumentId, const std::string& micPositionId,
                       const std::string& volumeBasePath);
    void cancelPackage(const std::string& instrumentId, const std::string& micPositionId);

private:
    /// Returns null if the position isn't suggested.
    Package removeSuggestion(const std::string& instrumentId, const std::string& micPositionId);
};

} // namespace Sampler
