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
};

} // namespace Sampler
