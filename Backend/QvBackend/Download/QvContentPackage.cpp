#include "QvBackend/Download/QvContentPackage.h"

#include "QvBackend/Download/PackageMetadata.h"
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"

namespace Sampler
{

QvContentPackage::QvContentPackage(std::shared_ptr<QvLibraryInstrumentModel> ofInstrument,
                                   std::shared_ptr<QvLibraryMicPositionModel> ofPosition)
    : instrument(std::move(ofInstrument)),
      micPosition(std::move(ofPosition)),
      instrumentId(instrument->id.get()),
      micPositionId(micPosition->id.get()),
      metadataOnly(micPosition->metadataOnlyInstallation.get())
{
}

std::string QvContentPackage::describe() const
{
    return micPosition->title.get() + " of " + instrument->title.get();
}

PackageIdentity QvContentPackage::identify() const
{
    return {instrumentId, micPositionId, describe()};
}

bool QvContentPackage::hasFinishedDownloading() const
{
    const auto hasEnded = [](const Download& download) { return !download.task || download.task->isFinished(); };
    const auto hasFailed = [&](const Download& download) { return hasEnded(download) && download.hasFailed; };
    return (hasEnded(metadataDownload) && hasEnded(samplesDownload)) || hasFailed(metadataDownload) ||
           hasFailed(samplesDownload);
}

void QvContentPackage::requestStop()
{
    for (auto* download : {&metadataDownload, &samplesDownload})
        if (download->task)
            download->task->requestStop();
}

void QvContentPackage::releaseTasks()
{
    requestStop();
    metadataDownload.task.reset();
    samplesDownload.task.reset();

    for (auto* download : {&metadataDownload, &samplesDownload})
    {
        download->listener.reset();
        download->statusCode = Download::NO_TASK;
        download->progress = 0;
        download->received = 0;
        download->hasFailed = false;
    }
}

std::int64_t getSystemTime()
{
    using namespace std::chrono;
    return duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
}

} // namespace Sampler
