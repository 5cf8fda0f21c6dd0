#include "QvBackend/Sampler/Document/MicPositionFiles.h"

#include "Backend/Console/Reporting.h"
#include "Drives.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Sampler/Document/InstrumentRestorer.h"

namespace Sampler
{

bool MicPositionFiles::isMissing(const std::string& path)
{
    return !load(path).isValid() && !isOnDisk(path);
}

const QvMicPositionFile* MicPositionFiles::find(const std::string& path)
{
    if (isLookingAgain)
        return isDriveThereAtOnce(path) && load(path).isValid() ? &load(path) : nullptr;
    const auto& file = load(path);
    if (file.isValid())
        return &file;
    if (!isMissing(path) && reported.insert(path).second)
        runGuarded(InstrumentRestorer::reportTitle, InstrumentRestorer::micPositionFailure,
                   [&] { file.requireValid(); });
    return nullptr;
}

const QvMicPositionFile& MicPositionFiles::load(const std::string& path)
{
    auto& file = files[path];
    if (!file)
        file = QvBackendFileManager::getInstance().loadMicPositionFile(path);
    return *file;
}

} // namespace Sampler
