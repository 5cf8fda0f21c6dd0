// The pictures of collections.

#include "QvBackend/Shop/QvShopModel.h"
#include "Backend/Images/Pictures.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Net/HttpClient.h"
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
constexpr auto NOT_ONLINE = "The sampler is not online.";

/// Empty unless the whole picture has arrived.
std::string fetch(const std::string& address)
{
    auto answer = performHttpRequest({.url = encodeBlanks(address), .timeLimit = std::chrono::minutes(1)});
    return answer.complete && answer.status == 200 ? std::move(answer.body) : std::string();
}

/// By way of a second file, so that a full disk doesn't cost the old picture.
bool replaceFile(const std::string& path, const std::string& bytes)
{
    const auto second = path + ".new";
    std::ofstream stream(second, std::ios::binary);
    stream << bytes;
    stream.close();

    if (stream)
        std::filesystem::rename(second, path);
    else
        std::filesystem::remove(second);
    return stream.good();
}

} // namespace

bool QvShopModel::downloadThumbnailImage(const std::string& address, const std::string& targetPath) const
{
    if (!canFetchThumbnails())
    {
        report(ConsoleMessageSeverity::ERROR, "Download Error", CANNOT_DOWNLOAD, NOT_ONLINE);
        return false;
    }

    try
    {
        QvBackendFileManager::createDirectoryOfFileIfNotExists(targetPath);
        const auto bytes = fetch(address);
        return decodePicture(bytes).isValid() && replaceFile(targetPath, bytes);
    }
    catch (const std::exception&)
    {
        std::throw_with_nested(QvShopError(__FILE__, __LINE__, CANNOT_DOWNLOAD, "Download initiation failed"));
    }
}

juce::Image QvShopModel::downloadThumbnailImage(const std::string& address) const
{
    if (!canFetchThumbnails())
        throw QvShopError(__FILE__, __LINE__, CANNOT_DOWNLOAD, NOT_ONLINE);

    try
    {
        return decodePicture(fetch(address));
    }
    catch (const std::exception&)
    {
        std::throw_with_nested(QvShopError(__FILE__, __LINE__, CANNOT_DOWNLOAD, "Image streaming failed"));
    }
}

} // namespace Sampler
