// Extracts a package's archives in its download folder, and deletes them.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// A package leaves it UNPACKED.
class QvDownloaderUnpackingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// A package that fails is dropped and ends the call with `QvDownloadError`.
    void process() override;

private:
    void unpack(const Package& package);
    /// False when the disk has gone meanwhile, and the package waits for it.
    bool extractAndDelete(const Package& package, const std::string& archive, const std::string& folder);
};

} // namespace Sampler
