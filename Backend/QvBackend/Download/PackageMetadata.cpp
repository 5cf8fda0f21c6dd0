#include "QvBackend/Download/PackageMetadata.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include "ArchivePath.h"

#include <filesystem>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
using namespace QvMicPositionJSONPath;
using securefilesystem::metadataExtension;

std::string findMicPositionFile(const std::string& folder)
{
    std::vector<fs::path> containers;
    std::error_code missingFolder;
    for (const auto& entry : fs::directory_iterator(folder, missingFolder))
        if (entry.path().extension() == metadataExtension && entry.is_regular_file())
            containers.push_back(entry.path());

    if (containers.empty())
        throw std::runtime_error("The metadata file (qvmeta) is missing from the content package.");
    if (containers.size() > 1)
        throw std::runtime_error("More than one metadata file (qvmeta) in the content package.");

    return getDocumentPath(containers.front());
}

} // namespace

std::shared_ptr<QvMicPositionFile> loadPackageMetadata(const QvContentPackage& package, const std::string& folder)
try
{
    auto file = QvBackendFileManager::getInstance().loadMicPositionFile(findMicPositionFile(folder));
    if (!file->isValid())
        throw std::runtime_error(file->getValidationReport());
    if (file->getValue(ROOT_NODE__INSTRUMENT_ID_FIELD, "") != package.instrumentId ||
        file->getValue(ROOT_NODE__MIC_POSITION_ID_FIELD, "") != package.micPositionId)
        throw std::runtime_error("The content package does not hold " + package.describe() + ".");
    return file;
}
catch (const std::exception& error)
{
    reportFailedImport(ExceptionUtils::getWhat(error));
    return nullptr;
}

void reportFailedImport(const std::string& detail)
{
    report(ConsoleMessageSeverity::ERROR, "Download Error", "Cannot import content package.", detail);
}

} // namespace Sampler
