// Keeps packages that were paused or have failed, until they are resumed, tried again or cancelled. If a package keeps
// failing for several hours, ends its installation and reports an error.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// Packages that are resumed or tried again leave this stage with the status RESTARTED.
class QvDownloaderStoppedStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    void process() override;

private:
    void examine(const Package& package);
    bool hasTimedOut(const QvContentPackage& package) const;
    /// Returns 0 if the next attempt can start now.
    std::chrono::microseconds getTimeToNextAttempt(const QvContentPackage& package) const;
    void giveUp(const Package& package);
    void retry(const Package& package);
};

} // namespace Sampler
