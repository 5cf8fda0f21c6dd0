#include "QvBackend/Library/QvLibraryUpdater.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Shop/QvOnlineLibraryContent.h"
#include "QvBackend/Shop/QvOnlineLibraryJSONPath.h"
#include "QvBackend/Shop/QvShopModel.h"

#include <filesystem>

namespace Sampler
{

QvLibraryUpdater::QvLibraryUpdater() = default;
QvLibraryUpdater::~QvLibraryUpdater() = default;

void QvLibraryUpdater::update(std::function<void(bool)> then)
{
    if (library->isReadonly())
    {
        // The value hasn't changed, but its listeners may want to show why the library can't be updated.
        library->readonly.notify();
        return then(false);
    }

    const auto ask = [this, then = std::move(then)]
    {
        if (!shop->isConnectedToTheInternet())
        {
            report(ConsoleMessageSeverity::INFO, "Update Library Info", "Cannot update the library.",
                   "The offline library cannot be updated with online info when the system is offline");
            return then(false);
        }
        requestCatalogue();
        catalogueRequest.afterwards([this, then] { then(isUpdated); });
    };
    shop->afterOnlineCheck(ask);
}

void QvLibraryUpdater::requestCatalogue()
{
    const auto ask = [&shop = *shop, installed = library->getInstalledInstrumentEntries()](const std::stop_token& stop)
    { return shop.getUserOnlineLibraryContent(installed, stop); };
    const auto follow = [this](std::future<std::unique_ptr<QvOnlineLibraryContent>> content)
    {
        isUpdated = false;
        isUpdated = runGuarded("Integration Error", "Cannot update library.", [&] { merge(*content.get()); });
    };
    catalogueRequest.start(ask, follow);
}

void QvLibraryUpdater::merge(const QvOnlineLibraryContent& content)
{
    using namespace QvOnlineLibraryJSONPath;
    library->updateWithUserOnlineLibraryContent(content);

    pictures.clear();
    for (const auto& node : content.tryGetArrayItems(ROOT_NODE__COLLECTIONS_ARRAY))
        if (node.hasValue(COLLECTION_NODE__IMAGE_URL_FIELD))
        {
            const auto id = node.getValue<std::string>(COLLECTION_NODE__ID_FIELD);
            const auto address = node.getValue<std::string>(COLLECTION_NODE__IMAGE_URL_FIELD);
            pictures.push_back({library->tryGetCollectionWithId(id), address,
                                node.getValue(COLLECTION_NODE__IMAGE_SIGNATURE_FIELD, address),
                                QvBackendFileManager::getThumbnailFilePath(id)});
        }
    fetchNextPicture();
}

bool QvLibraryUpdater::Picture::isCurrent() const
{
    // Also check the file, because the user may have moved the content folder that contains it.
    std::error_code unreadable;
    return collection->thumbnailImageSignature.equals(signature) && std::filesystem::exists(path, unreadable);
}

void QvLibraryUpdater::fetchNextPicture()
{
    if (pictureRequest.isRunning())
        return;
    while (!pictures.empty() && pictures.front().isCurrent())
        pictures.pop_front();
    if (pictures.empty())
    {
        if (std::exchange(hasNewPictures, false))
            library->saveToFile();
        return;
    }

    const auto picture = pictures.front();
    pictures.pop_front();
    const auto ask = [&shop = *shop, picture](const std::stop_token& stop)
    { return shop.downloadThumbnailImage(picture.address, picture.path, stop); };
    pictureRequest.start(ask,
                         [this, picture](auto hasArrived) { storeDownloadedPicture(picture, std::move(hasArrived)); });
}

/// Stores the path and the signature of a downloaded picture in its collection. The signature identifies the version of
/// the picture. If the download has failed, the collection keeps its old signature, so the next update downloads the
/// picture again.
void QvLibraryUpdater::storeDownloadedPicture(const Picture& picture, std::future<bool> hasArrived)
{
    try
    {
        if (hasArrived.get())
        {
            auto& collection = *picture.collection;
            collection.smallThumbnailFilename.set(picture.path);
            // The new picture may have the same path as the old one. So notify the listeners even if the path hasn't
            // changed.
            collection.bigThumbnailFilename.store(picture.path);
            collection.bigThumbnailFilename.notify();
            collection.thumbnailImageSignature.set(picture.signature);
            hasNewPictures = true;
        }
    }
    catch (const std::exception& error)
    {
        // Don't try to download the other pictures, because each of them would probably fail after the same timeout.
        pictures.clear();
        report(ConsoleMessageSeverity::INFO, "Update Library Info",
               "Some pictures could not be downloaded. The next update tries again.", ExceptionUtils::getWhat(error));
    }
    fetchNextPicture();
}

} // namespace Sampler
