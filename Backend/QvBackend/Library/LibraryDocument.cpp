#include "QvBackend/Library/LibraryDocument.h"

#include "Backend/JSON/JSONHash.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include <list>

namespace Sampler
{
namespace
{

using namespace QvLibraryJSONPath;

enum Presence
{
    REQUIRED,
    /// The key is always written. If it's missing in the file, the property is reset to its initial value.
    OPTIONAL,
    /// Like OPTIONAL, but an empty text isn't written.
    UNLESS_EMPTY,
    /// Like OPTIONAL, but if the key is missing in the file, the property keeps its current value.
    SETTING
};

/// Makes the installation status of a microphone position look like a `Property`, so that the functions below can read
/// and write it like the other values.
struct StatusName
{
    std::string get() const { return micPosition.getInstallationStatusName(); }
    void reset() const { set({}); }

    /// Restores the saved status, unless it's SUGGESTED, AVAILABLE or unknown. In these cases, the new status is
    /// IMPORTED if the position is installed, and AVAILABLE if it isn't. So `installed` has to be read first.
    void set(const std::string& name) const
    {
        using enum QvLibraryInstallationStatus;
        const auto status = fromInstallationStatusName(name);
        const bool canBeRestored = status != SUGGESTED && status != AVAILABLE;
        micPosition.setInstallationStatus(canBeRestored ? status : micPosition.installed.get() ? IMPORTED : AVAILABLE);
    }

    QvLibraryMicPositionModel& micPosition;
};

/// The path of a file that may have been moved. `stored` is the path that "Library.json" contained when it was last
/// read. When "Library.json" is read again, `path` only changes if the file contains a new path. Otherwise, `path`
/// stays the same, because this process may have found the moved file in another place.
struct MovedFilePath
{
    std::string get() const { return path.get(); }
    void reset() const { set({}); }

    void set(const std::string& newlyStored) const
    {
        if (std::exchange(stored, newlyStored) != newlyStored)
            path.set(newlyStored);
    }

    Property<std::string>& path;
    std::string& stored;
};

// These functions list the JSON keys of each level of the library, in the order in which they are written. `json` is a
// Reader or a Writer, so each list is used for reading and for writing. The last argument of `json.array()` creates a
// new item when an array is read.

void describe(QvLibraryPolyMapPresetModel& preset, auto& json)
{
    json.field(POLY_MAP_PRESET_NODE__ID_FIELD, preset.id, REQUIRED);
    json.field(POLY_MAP_PRESET_NODE__TITLE_FIELD, preset.title, REQUIRED);
    json.field(POLY_MAP_PRESET_NODE__INSERT_AFTER_ARTIC_IDX_FIELD, preset.insertAfterArticIdx, REQUIRED);
}

void describe(QvLibraryArticulationModel& articulation, auto& json)
{
    json.field(ARTICULATION_NODE__ID_FIELD, articulation.id, REQUIRED);
    json.field(ARTICULATION_NODE__TITLE_FIELD, articulation.title, REQUIRED);
    json.field(ARTICULATION_NODE__LEGATO_ACTIVE_ON_DEFAULT_FIELD, articulation.legatoActiveOnDefault, OPTIONAL);
    json.field(ARTICULATION_NODE__AUTO_SUSTAIN_FIELD, articulation.autoSustain, OPTIONAL);
}

void describe(QvLibraryMicPositionModel& position, auto& json)
{
    MovedFilePath filePath{position.filePath, position.storedFilePath};
    StatusName status{position};
    json.field(MIC_POSITION_NODE__ID_FIELD, position.id, REQUIRED);
    json.field(MIC_POSITION_NODE__ORIGIN_FIELD, position.origin, OPTIONAL);
    json.field(MIC_POSITION_NODE__TITLE_FIELD, position.title, REQUIRED);
    json.field(MIC_POSITION_NODE__SORT_INDEX_FIELD, position.sortIndex, OPTIONAL);
    json.field(MIC_POSITION_NODE__FILE_PATH_FIELD, filePath, UNLESS_EMPTY);
    json.field(MIC_POSITION_NODE__INSTALLED_FIELD, position.installed, OPTIONAL);
    json.field(MIC_POSITION_NODE__INSTALLED_INSTRUMENT_VERSION_FIELD, position.installedInstrumentVersion,
               UNLESS_EMPTY);
    json.field(MIC_POSITION_NODE__INSTALLED_CONTENT_SIZE_FIELD, position.installedContentSize, OPTIONAL);
    json.field(MIC_POSITION_NODE__ONLINE_CONTENT_SIZE_FIELD, position.onlineContentSize, OPTIONAL);
    json.field(MIC_POSITION_NODE__DOWNLOAD_DIRECTORY_PATH_FIELD, position.downloadDirectoryPath, UNLESS_EMPTY);
    json.field(MIC_POSITION_NODE__CONTENT_DIRECTORY_PATH_FIELD, position.contentDirectoryPath, UNLESS_EMPTY);
    json.field(MIC_POSITION_NODE__INSTALLATION_STATUS_FIELD, status, OPTIONAL);
    json.field(MIC_POSITION_NODE__METADATA_ONLY_INSTALLATION_FIELD, position.metadataOnlyInstallation, OPTIONAL);
    json.field(MIC_POSITION_NODE__DOWNLOAD_PAUSED_BY_USER_FIELD, position.downloadPausedByUser, OPTIONAL);
    json.field(MIC_POSITION_NODE__FIRST_DOWNLOAD_FAILURE_TIME_FIELD, position.firstDownloadFailureTime, OPTIONAL);
    json.field(MIC_POSITION_NODE__DOWNLOAD_TO_DELETE_FIELD, position.downloadToDelete, UNLESS_EMPTY);
}

void describe(QvLibraryInstrumentModel& instrument, auto& json)
{
    json.field(INSTRUMENT_NODE__ID_FIELD, instrument.id, REQUIRED);
    json.field(INSTRUMENT_NODE__SORT_INDEX_FIELD, instrument.sortIndex, REQUIRED);
    json.field(INSTRUMENT_NODE__TITLE_FIELD, instrument.title, REQUIRED);
    json.field(INSTRUMENT_NODE__COLOR_FIELD, instrument.color, REQUIRED);
    json.field(INSTRUMENT_NODE__SUBTITLE_FIELD, instrument.subtitle, UNLESS_EMPTY);
    json.field(INSTRUMENT_NODE__FOLDER_FIELD, instrument.folder, UNLESS_EMPTY);
    json.field(INSTRUMENT_NODE__GENRE_FIELD, instrument.genre, UNLESS_EMPTY);
    json.field(INSTRUMENT_NODE__KEYWORDS_FIELD, instrument.keywords, UNLESS_EMPTY);
    json.field(INSTRUMENT_NODE__ONLINE_VERSION_FIELD, instrument.onlineVersion, UNLESS_EMPTY);
    json.array(INSTRUMENT_NODE__MIC_POSITIONS_ARRAY, instrument.micPositions, REQUIRED,
               [&] { return instrument.createMicPosition(); });
    json.array(INSTRUMENT_NODE__ARTICULATIONS_ARRAY, instrument.articulations, REQUIRED,
               [&] { return instrument.createArticulation(); });
    json.array(INSTRUMENT_NODE__POLY_MAP_PRESETS_ARRAY, instrument.polyMapPresets, OPTIONAL,
               [&] { return instrument.createPolyMapPreset(); });
}

void describe(QvLibraryCollectionModel& collection, auto& json)
{
    MovedFilePath smallThumbnail{collection.smallThumbnailFilename, collection.storedSmallThumbnail};
    MovedFilePath bigThumbnail{collection.bigThumbnailFilename, collection.storedBigThumbnail};
    json.field(COLLECTION_NODE__ID_FIELD, collection.id, REQUIRED);
    json.field(COLLECTION_NODE__TITLE_FIELD, collection.title, REQUIRED);
    json.field(COLLECTION_NODE__SUBTITLE_FIELD, collection.subtitle, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__SMALL_THUMBNAIL_FILENAME_FIELD, smallThumbnail, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__BIG_THUMBNAIL_FILENAME_FIELD, bigThumbnail, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__THUMBNAIL_IMAGE_SIGNATURE_FIELD, collection.thumbnailImageSignature, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__GENRE_FIELD, collection.genre, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__KEYWORDS_FIELD, collection.keywords, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__DEVELOPER_FIELD, collection.developer, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__STUDIO_FIELD, collection.studio, UNLESS_EMPTY);
    json.field(COLLECTION_NODE__CITY_FIELD, collection.city, UNLESS_EMPTY);
    json.array(COLLECTION_NODE__INSTRUMENTS_ARRAY, collection.instruments, REQUIRED,
               [&] { return collection.createInstrument(); });
}

void describe(QvLibrarySeriesModel& series, auto& json)
{
    json.field(SERIES_NODE__ID_FIELD, series.id, REQUIRED);
    json.field(SERIES_NODE__TITLE_FIELD, series.title, REQUIRED);
    json.field(SERIES_NODE__GENRE_FIELD, series.genre, UNLESS_EMPTY);
    json.array(SERIES_NODE__COLLECTIONS_ARRAY, series.collections, REQUIRED, [&] { return series.createCollection(); });
}

void describe(QvLibraryModel& library, auto& json)
{
    json.field(ROOT_NODE__MAX_NUMBER_OF_CONCURRENT_DOWNLOADS_FIELD, library.maxNumberOfConcurrentDownloads, SETTING);
    json.field(ROOT_NODE__RETRY_FAILED_DOWNLOADS_AFTER_SECONDS_FIELD, library.retryFailedDownloadsAfterSeconds,
               SETTING);
    json.field(ROOT_NODE__TIMEOUT_FAILED_DOWNLOADS_AFTER_SECONDS_FIELD, library.timeoutFailedDownloadsAfterSeconds,
               SETTING);
    json.field(ROOT_NODE__MIC_MERGE_CLIP_DETECTION_ACTIVE_FIELD, library.micMergeClipDetectionActive, SETTING);
    json.field(ROOT_NODE__USE_DEFAULT_VARIATION_CC_FIELD, library.useDefaultVariationCC, SETTING);
    json.array(ROOT_NODE__SERIES_ARRAY, library.series, REQUIRED, [&] { return library.createSeries(); });
}

/// addContentHashes() adds this key to the loaded JSON document. The file on the disk doesn't contain it. If the hash
/// of an instrument hasn't changed, the instrument's values don't have to be read again.
constexpr auto CONTENT_HASH = "contentHash";

// These functions are called when all values of a node have been read.

void complete(Model&, const JSONNode&) {}

/// Sorts the positions only after all of them have been read, so that positions with equal sort indexes keep the order
/// of the file.
void complete(QvLibraryInstrumentModel& instrument, const JSONNode& node)
{
    instrument.sortMicPositions();
    instrument.storedContent = node.getValue(CONTENT_HASH, "");
}

/// Derives the content folder from the path of the file. This is necessary if the position was just imported, or if its
/// file was moved since "Library.json" was saved.
void complete(QvLibraryMicPositionModel& position, const JSONNode&)
{
    if (!position.installed.get() || !(position.contentDirectoryPath.equals("") || wasFileMoved(position)))
        return;

    auto path = position.filePath.get();
    for (const auto* marker : {".qvarc", "qvmeta", "/"})
        path = path.substr(0, path.rfind(marker));
    position.contentDirectoryPath.set(path);
}

bool isUnchanged(const Model&, const JSONNode&)
{
    return false;
}

/// Returns true if the instrument doesn't have to be read again. If the file of a position was moved, the instrument
/// always has to be read, because complete() then updates the content folder of the position.
bool isUnchanged(const QvLibraryInstrumentModel& instrument, const JSONNode& node)
{
    return !instrument.storedContent.empty() && instrument.storedContent == node.getValue(CONTENT_HASH, "") &&
           !instrument.micPositions.find(wasFileMoved);
}

/// The id of a preset has a different key than the ids of all other nodes.
template <typename Child>
constexpr const char* getIdKey()
{
    return std::is_same_v<Child, QvLibraryPolyMapPresetModel> ? POLY_MAP_PRESET_NODE__ID_FIELD : SERIES_NODE__ID_FIELD;
}

template <typename Child>
void removeWithStatus(ElementList<Child>& children, const std::shared_ptr<Child>& child)
{
    children.remove(child);
    // The status of the parents may have depended on the removed child, so update it.
    if constexpr (std::derived_from<Child, QvLibraryNode>)
        child->onLibraryInstallationStatusChanged();
}

struct Reader
{
    void field(const char* key, auto& property, Presence presence) const
    {
        using Value = decltype(property.get());
        if (presence == REQUIRED || node.hasValue(key))
            property.set(node.getValue<Value>(key));
        else if (presence != SETTING)
            property.reset();
    }

    /// Updates the existing children, and adds new ones. Children that aren't in the file any more are removed at the
    /// end. So if an exception is thrown before, nothing is removed.
    template <typename Child>
    void array(const char* key, ElementList<Child>& children, Presence presence, auto create) const
    {
        const auto before = children.snapshot();
        std::list former(before.begin(), before.end());
        std::vector<std::shared_ptr<Child>> inOrder;
        for (const auto& item : presence == REQUIRED ? node.getArrayItems(key) : node.tryGetArrayItems(key))
        {
            const auto id = item.getValue(getIdKey<Child>(), "");
            const auto known = std::ranges::find_if(former, [&](const auto& child) { return child->id.equals(id); });
            const auto& child = inOrder.emplace_back(known != former.end() ? *known : children.add(create()));
            if (known != former.end())
                former.erase(known);

            if (isUnchanged(*child, item))
                continue;
            const Reader reader{item};
            describe(*child, reader);
            complete(*child, item);
        }

        for (const auto& child : former)
            removeWithStatus(children, child);
        if (!std::ranges::equal(children.snapshot(), inOrder))
            children.change([&](auto& all) { all = inOrder; });
    }

    const JSONNode& node;
};

struct Writer
{
    void field(const char* key, const auto& property, Presence presence) const
    {
        const auto value = property.get();
        if (presence != UNLESS_EMPTY || value != decltype(value){})
            node.setValue(key, value);
    }

    void array(const char* key, const auto& children, Presence, auto /*create*/) const
    {
        const auto items = node.addArrayNode(key);
        for (const auto& child : children.snapshot())
        {
            const auto item = items->addArrayItemNode();
            const Writer writer{*item};
            describe(*child, writer);
        }
    }

    JSONNode& node;
};

} // namespace

void readLibrary(const JSONNode& file, QvLibraryModel& library)
{
    const Reader reader{file};
    describe(library, reader);
}

void writeLibrary(QvLibraryModel& library, JSONNode& file)
{
    const Writer writer{file};
    describe(library, writer);
}

void addContentHashes(const JSONNode& file)
{
    for (const auto& series : file.tryGetArrayItems(ROOT_NODE__SERIES_ARRAY))
        for (const auto& collection : series.tryGetArrayItems(SERIES_NODE__COLLECTIONS_ARRAY))
            for (auto& instrument : collection.tryGetArrayItems(COLLECTION_NODE__INSTRUMENTS_ARRAY))
                instrument.setValue(CONTENT_HASH, hashContent(instrument));
}

bool wasFileMoved(const QvLibraryMicPositionModel& position)
{
    return !position.filePath.equals(position.storedFilePath);
}

} // namespace Sampler
