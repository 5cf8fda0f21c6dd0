// Merging the web service's catalogue into the tree. Nothing is ever removed or moved.

#include "QvBackend/Library/QvLibraryModel.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/Series/ChildLists.h"
#include "QvBackend/Shop/QvOnlineLibraryContent.h"
#include "QvBackend/Shop/QvOnlineLibraryJSONPath.h"
#include "QvBackend/Shop/QvShopError.h"
#include "QvBackend/Shop/QvShopModel.h"

#include <filesystem>

namespace Sampler
{
namespace
{

using namespace QvOnlineLibraryJSONPath;
using ChildLists::withId;

template <typename T>
void takeIfPresent(const JSONNode& node, const char* key, Property<T>& property)
{
    property.set(node.getValue<T>(key, property.get()));
}

void mergeMicPosition(const JSONNode& node, QvLibraryInstrumentModel& instrument)
{
    const auto id = readFolderSafeId(node, MIC_POSITION_NODE__ID_FIELD);
    auto position = instrument.tryGetMicPositionWithId(id);
    if (!position)
        position = withId(instrument.addMicPosition(), id);

    position->title.set(node.getValue<std::string>(MIC_POSITION_NODE__TITLE_FIELD));
    takeIfPresent(node, MIC_POSITION_NODE__CONTENT_SIZE_FIELD, position->onlineContentSize);
    position->origin.set(QvLibraryMicPositionModel::SHOP_ORIGIN);
}

void mergeInstrument(const JSONNode& node, QvLibraryCollectionModel& collection)
{
    const auto id = readFolderSafeId(node, INSTRUMENT_NODE__ID_FIELD);
    auto instrument = collection.tryGetInstrumentWithId(id);
    if (!instrument)
        instrument = withId(collection.addInstrument(), id);

    instrument->title.set(node.getValue<std::string>(INSTRUMENT_NODE__TITLE_FIELD));
    takeIfPresent(node, INSTRUMENT_NODE__FOLDER_FIELD, instrument->folder);
    takeIfPresent(node, INSTRUMENT_NODE__SUBTITLE_FIELD, instrument->subtitle);
    takeIfPresent(node, INSTRUMENT_NODE__VERSION_FIELD, instrument->onlineVersion);
    for (const auto& position : node.tryGetArrayItems(INSTRUMENT_NODE__MIC_POSITIONS_ARRAY))
        mergeMicPosition(position, *instrument);
}

/// A picture that fails leaves the signature as it was, and so is fetched again by the next merge.
void mergeThumbnail(const JSONNode& node, QvLibraryCollectionModel& collection, const QvShopModel& shop)
{
    if (!node.hasValue(COLLECTION_NODE__IMAGE_URL_FIELD))
        return;

    const auto address = node.getValue<std::string>(COLLECTION_NODE__IMAGE_URL_FIELD);
    const auto signature = node.getValue(COLLECTION_NODE__IMAGE_SIGNATURE_FIELD, address);
    const auto path = QvBackendFileManager::getThumbnailFilePath(collection.id.get());
    // The pictures lie in the content folder, which the user may have moved.
    std::error_code unreadable;
    const bool isCurrent =
        collection.thumbnailImageSignature.equals(signature) && std::filesystem::exists(path, unreadable);
    if (isCurrent || !shop.downloadThumbnailImage(address, path))
        return;

    collection.smallThumbnailFilename.set(path);
    // The tile shows the new picture, though its name may be the old one.
    collection.bigThumbnailFilename.store(path);
    collection.bigThumbnailFilename.notify();
    collection.thumbnailImageSignature.set(signature);
}

QvLibraryModel::Collection findOrAddCollection(const JSONNode& node, QvLibraryModel& library)
{
    const auto id = readFolderSafeId(node, COLLECTION_NODE__ID_FIELD);
    const auto seriesTitle = node.getValue<std::string>(COLLECTION_NODE__SERIES_FIELD);
    const auto seriesId = node.getValue<std::string>(COLLECTION_NODE__SERIES_ID_FIELD);
    if (auto collection = library.tryGetCollectionWithId(id))
        return collection;

    auto series = library.tryGetSeriesWithTitle(seriesTitle);
    if (!series)
    {
        series = withId(library.addSeries(), seriesId);
        series->title.set(seriesTitle);
    }
    return withId(series->addCollection(), id);
}

void mergeCollection(const JSONNode& node, QvLibraryModel& library, const QvShopModel& shop)
{
    const auto collection = findOrAddCollection(node, library);
    collection->title.set(node.getValue<std::string>(COLLECTION_NODE__TITLE_FIELD));
    takeIfPresent(node, COLLECTION_NODE__SUBTITLE_FIELD, collection->subtitle);
    mergeThumbnail(node, *collection, shop);
    takeIfPresent(node, COLLECTION_NODE__STUDIO_FIELD, collection->studio);
    takeIfPresent(node, COLLECTION_NODE__CITY_FIELD, collection->city);
    for (const auto& instrument : node.tryGetArrayItems(COLLECTION_NODE__INSTRUMENTS_ARRAY))
        mergeInstrument(instrument, *collection);
}

} // namespace

void QvLibraryModel::updateWithUserOnlineLibraryContent(const QvOnlineLibraryContent& content, const QvShopModel& shop)
{
    try
    {
        const ModelLock lock(*this);
        for (const auto& collection : content.tryGetArrayItems(ROOT_NODE__COLLECTIONS_ARRAY))
            mergeCollection(collection, *this, shop);
    }
    catch (...)
    {
        std::throw_with_nested(
            QvShopError(__FILE__, __LINE__, "Parsing Error", "Error while updating with online content."));
    }
    saveToFileAndIndex();
}

} // namespace Sampler
