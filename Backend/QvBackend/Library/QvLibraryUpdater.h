// Loads the shop's catalogue, and updates the library with the instruments that the user has bought. Then downloads the
// pictures of the collections. All instances of the player in a process share one updater through
// `juce::SharedResourcePointer`.

#pragma once

#include "Backend/Net/BackgroundRequest.h"

#include <juce_core/juce_core.h>

#include <deque>

namespace Sampler
{

class QvLibraryCollectionModel;
class QvLibraryModel;
class QvOnlineLibraryContent;
class QvShopModel;

/// Message thread only. The functions return at once, and the network requests run in the background.
class QvLibraryUpdater
{
public:
    QvLibraryUpdater();
    ~QvLibraryUpdater();

    /// Calls `then(true)` when the catalogue has been merged into the library. Calls `then(false)` if the library is
    /// read-only, if the player is offline, or if the request fails. In the last two cases, also reports the reason.
    ///
    /// If an update is already running, doesn't start another one. `then` is called when the running update has
    /// finished.
    void update(std::function<void(bool isUpdated)> then);

private:
    struct Picture
    {
        bool isCurrent() const;

        std::shared_ptr<QvLibraryCollectionModel> collection;
        std::string address, signature, path;
    };

    void requestCatalogue();
    void merge(const QvOnlineLibraryContent& content);
    void fetchNextPicture();
    void storeDownloadedPicture(const Picture& picture, std::future<bool> hasArrived);

    const juce::SharedResourcePointer<QvLibraryModel> library;
    const juce::SharedResourcePointer<QvShopModel> shop;

    bool isUpdated = false;
    /// The pictures from the last catalogue that may still have to be downloaded.
    std::deque<Picture> pictures;
    bool hasNewPictures = false;
    BackgroundRequest catalogueRequest, pictureRequest;
};

} // namespace Sampler
