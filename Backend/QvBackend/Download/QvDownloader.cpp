#include "QvBackend/Download/QvDownloader.h"

#include "QvBackend/Files/QvBackendFileManager.h"

#include <algorithm>

namespace Sampler
{

struct QvDownloader::Worker
{
};

QvDownloader::QvDownloader() : readonlyMode(QvBackendFileManager::getInstance().isReadonly()) {}

QvDownloader::~QvDownloader() = default;

void QvDownloader::endReadonlyModeAndStartProcessing()
{
    readonlyMode = false;
}

void QvDownloader::registerInstrumentUser(InstrumentUser* user)
{
    const std::lock_guard lock(instrumentUsersMutex);
    instrumentUsers.insert(user);
}

void QvDownloader::unregisterInstrumentUser(InstrumentUser* user)
{
    const std::lock_guard lock(instrumentUsersMutex);
    instrumentUsers.erase(user);
}

bool QvDownloader::isInstrumentBeingUsed(const std::string& instrumentId) const
{
    const std::lock_guard lock(instrumentUsersMutex);
    return std::ranges::any_of(instrumentUsers, [&](auto* user) { return user->isInstrumentLoaded(instrumentId); });
}

} // namespace Sampler
