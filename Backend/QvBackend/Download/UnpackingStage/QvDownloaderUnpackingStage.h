// Unpacks the archives of a package in its download folder, and then deletes them.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// Packages leave this stage with the status UNPACKED.
class QvDownloaderUnpackingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    /// If a package can't be unpacked, ends its installation, deletes the downloaded files, and throws
    /// `QvDownloadError`.
    void process() override;

private:
    void unpack(const Package& package);
};

} // namespace Sampler
