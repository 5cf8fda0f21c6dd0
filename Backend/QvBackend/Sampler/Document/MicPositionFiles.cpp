#include "QvBackend/Sampler/Document/MicPositionFiles.h"

#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"

namespace Sampler
{

bool MicPositionFiles::isMissing(const std::string& path)
{
    return !load(path).isValid() && !isOnDisk(path);
}

const QvMicPositionFile* MicPositionFiles::find(const std::string& path)
{
    if (isMissing(path))
        return nullptr;
    const auto& file = load(path);
    file.requireValid();
    return &file;
}

const QvMicPositionFile& MicPositionFiles::load(const std::string& path)
{
    auto& file = files[path];
    if (!file)
        file = QvBackendFileManager::getInstance().loadMicPositionFile(path);
    return *file;
}

} // namespace Sampler
