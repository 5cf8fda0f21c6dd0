// Brings what the user has bought into the library: the web service's catalogue, and then the pictures of its
// collections. The sampler models share it through `juce::SharedResourcePointer`.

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

/// Message thread only, which it never keeps waiting.
class QvLibraryUpdater
{
public:
    QvLibraryUpdater();
    ~QvLibraryUpdater();

    /// Calls back once the catalogue is merged, or with false: while the library is read-only, and with a report when
    /// the player is offline or the request fails. Calls that come meanwhile share the answer, and follow in order.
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
    void takePicture(const Picture& picture, std::future<bool> hasArrived);

    const juce::SharedResourcePointer<QvLibraryModel> library;
    const juce::SharedResourcePointer<QvShopModel> shop;

    bool isUpdated = false;
    /// Those that the last catalogue names and that have not been looked at.
    std::deque<Picture> pictures;
    bool hasNewPictures = false;
    BackgroundRequest catalogueRequest, pictureRequest;
};

} // namespace Sampler
