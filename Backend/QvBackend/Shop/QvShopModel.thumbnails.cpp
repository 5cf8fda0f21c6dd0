// The functions of `QvShopModel` that download the thumbnails of collections.

#include "QvBackend/Shop/QvShopModel.h"
#include "Backend/Images/Pictures.h"

#include "Backend/Net/HttpClient.h"
#include "Backend/Utilities/Flushing.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Shop/QvShopError.h"

#include <juce_graphics/juce_graphics.h>

#include <filesystem>
#include <fstream>

namespace Sampler
{
namespace
{

constexpr auto CANNOT_DOWNLOAD = "Cannot download thumbnail image.";

/// Writes a second file and then renames it, so that a full disk or a power cut can't destroy the old thumbnail.
/// Returns false if the file couldn't be written.
bool replaceFile(const std::string& path, const std::string& bytes)
{
    const auto second = path + ".new";
    std::ofstream stream(second, std::ios::binary);
    stream << bytes;
    stream.close();

    if (stream)
    {
        flushTree(second);
        std::filesystem::rename(second, path);
    }
    else
        std::filesystem::remove(second);
    return stream.good();
}

} // namespace

std::string QvShopModel::fetchThumbnail(const std::string& address, std::stop_token stop) const
{
    if (!isConnectedToTheInternet() || !shopServiceResponsesAreValid())
        throw QvShopError(CANNOT_DOWNLOAD, "The sampler is not online.");

    auto answer = performHttpRequest({.url = encodeSpaces(address),
                                      .patience = std::chrono::seconds(5),
                                      .timeLimit = std::chrono::minutes(1),
                                      .sizeLimit = 5'000'000,
                                      .stop = std::move(stop)});
    if (answer.hasTimedOut)
        throw QvShopError(CANNOT_DOWNLOAD, answer.error);
    return answer.complete && answer.status == 200 ? std::move(answer.body) : std::string();
}

bool QvShopModel::downloadThumbnailImage(const std::string& address, const std::string& targetPath,
                                         std::stop_token stop) const
{
    const auto bytes = fetchThumbnail(address, std::move(stop));
    try
    {
        QvBackendFileManager::createDirectoryOfFileIfNotExists(targetPath);
        return decodePicture(bytes).isValid() && replaceFile(targetPath, bytes);
    }
    catch (const std::exception&)
    {
        std::throw_with_nested(QvShopError(CANNOT_DOWNLOAD, "Download initiation failed"));
    }
}

juce::Image QvShopModel::downloadThumbnailImage(const std::string& address) const
{
    return decodePicture(fetchThumbnail(address, {}));
}

} // namespace Sampler
