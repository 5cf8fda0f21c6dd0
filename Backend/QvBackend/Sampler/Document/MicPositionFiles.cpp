#include "QvBackend/Sampler/Document/MicPositionFiles.h"

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"

namespace Sampler
{

bool MicPositionFiles::isMissing(const std::string& path)
{
    return !load(path).isValid() && !QvBackendFileManager::fileExists(path);
}

const QvMicPositionFile* MicPositionFiles::find(const std::string& path)
{
    if (isMissing(path))
        return nullptr;
    const auto& file = load(path);
    if (!file.isValid())
        throw QvFileError(__FILE__, __LINE__, "Mic Position File Validation Error: \"" + path + "\".",
                          file.getValidationReport());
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
