// Holds the packages that were paused or have failed, until they are cancelled, given up or tried again.

#pragma once

#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

/// A package leaves it RESTARTED.
class QvDownloaderStoppedStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    void process() override;

private:
    void examine(const Package& package);
    bool hasTimedOut(const QvContentPackage& package) const;
    /// 0 for at once.
    std::chrono::microseconds getTimeToNextAttempt(const QvContentPackage& package) const;
    void giveUp(const Package& package);
    void retry(const Package& package);
};

} // namespace Sampler
