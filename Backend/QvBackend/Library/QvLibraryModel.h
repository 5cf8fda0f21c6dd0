// The library contains all instruments that the player knows. It's a tree of series, collections, instruments and
// microphone positions. It's saved in "Library.json", and its search index in "Index.db". All instances of the player
// in a process share one library through `juce::SharedResourcePointer`.

#pragma once

#include "OwnedMutex.h"
#include "QvBackend/Library/QvIndexEntry.h"
#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"
#include "QvBackend/Shop/QvInstalledInstrumentEntry.h"

#include <functional>

namespace Sampler
{

class QvMicPositionFile;
class QvOnlineLibraryContent;

/// Any thread may read the library. Only one thread at a time can load, save, merge or import, and other threads have
/// to wait. Listeners that are called during this time must not call any of these functions, or they get a
/// `std::logic_error`.
class QvLibraryModel : public Model, public QvModelBubblingNode, public QvLibraryInstallationState
{
public:
    using Series = std::shared_ptr<QvLibrarySeriesModel>;
    using Collection = std::shared_ptr<QvLibraryCollectionModel>;
    using Instrument = std::shared_ptr<QvLibraryInstrumentModel>;
    using MicPosition = std::shared_ptr<QvLibraryMicPositionModel>;

    /// Loads "Library.json". If this fails, reports the error.
    QvLibraryModel();
    ~QvLibraryModel() override;

    ElementList<QvLibrarySeriesModel> series;
    /// Notified when the library has been saved or loaded. Each import, download and update ends with saving, so
    /// listeners can now look for new instruments.
    ListenerCollectionTrigger<> settled;

    /// If one of these three values is -1, the downloader uses its default.
    Property<int> maxNumberOfConcurrentDownloads{-1};
    Property<int> retryFailedDownloadsAfterSeconds{-1};
    Property<int> timeoutFailedDownloadsAfterSeconds{-1};
    Property<bool> micMergeClipDetectionActive{true};
    Property<bool> useDefaultVariationCC{false};

    /// The articulation or preset that was last selected on the library page or the search page.
    Property<std::string> selectedArticulationId;
    /// True if this process must not change "Library.json", usually because another process has write access.
    Property<bool> readonly;

    bool isReadonly() const { return readonly.get(); }
    /// If the library is read-only, loads the changes that another process has saved. Reports errors to the console
    /// instead of throwing them. Message thread only.
    void followFile();
    /// followFile() calls these two functions. Because reading the file takes a long time, you can also call
    /// readChanges() on another thread, and then mergeChanges() on the message thread.
    void readChanges();
    void mergeChanges();
    /// Call this when the process has got write access. Loads the latest changes of the other process, and clears the
    /// `readonly` flag. If the user has moved sample files and this process has found them again, also saves their new
    /// paths. Reports errors to the console instead of throwing them.
    void promoteToMutable();

    // The functions that begin with `tryGet` return the first match, or null.

    /// Doesn't add the new series to the library.
    Series createSeries();
    Series addSeries() { return series.add(createSeries()); }
    void removeSeries(const Series& oneSeries);
    void resetSeriess();
    void reset() { resetSeriess(); }

    Series tryGetSeriesWithId(const std::string& id) const;
    Series tryGetSeriesWithTitle(const std::string& title) const;
    Collection tryGetCollectionWithId(const std::string& id) const;
    Instrument tryGetInstrumentWithId(const std::string& id) const;
    /// Only searches the first instrument with this id.
    MicPosition tryGetMicPositionWithKey(const std::string& instrumentId, const std::string& micPositionId) const;

    std::vector<Collection> getAllCollections() const;
    std::vector<Instrument> getAllInstruments() const;

    /// Returns the instruments that were installed from the shop, with their versions.
    std::vector<QvInstalledInstrumentEntry> getInstalledInstrumentEntries() const;
    std::vector<Collection> getInstallationCollections() const;
    std::vector<Collection> getSuggestedInstallationCollections() const;
    /// Returns the download size of the first collection that the shop suggests, in bytes, or 0 if there is none.
    std::int64_t getFirstSuggestedCollectionOnlineContentSize() const;
    /// Returns each position together with the id of its instrument.
    std::vector<std::pair<std::string, MicPosition>> getAllInstallingMicPositions() const;
    std::vector<Instrument> getAllInstallingInstruments() const;
    bool installationIsInProgress() const { return !getAllInstallingMicPositions().empty(); }

    /// Does nothing if the file doesn't exist. Existing objects are updated instead of replaced, so pointers to them
    /// stay valid. If a sample file was moved, and this process has found it again, its new path is kept.
    ///
    /// Throws an exception if a key is missing or a value has the wrong type. The values that were read from the file
    /// before the error stay in the library.
    void loadFromFile();
    /// Returns true if the last attempt to load the file has failed. In this case, the file may contain instruments
    /// that are missing here. Saving replaces the file and resets this flag.
    bool isFileDamaged() const { return fileIsDamaged; }
    /// Throws `QvReadonlyFileError` if the library is read-only. If writing fails, reports the error.
    ///
    /// If the file couldn't be loaded, first copies it to a new name. If the copy fails, throws an exception and
    /// doesn't change the file.
    void saveToFile();
    void saveToFileAndIndex();

    /// Updates the library with the shop's catalogue, which is in `content`: adds the missing instruments, and updates
    /// texts and sizes. Then saves and indexes the library. If the catalogue is invalid, throws `QvShopError`. Changes
    /// until then are kept, but not saved.
    void updateWithUserOnlineLibraryContent(const QvOnlineLibraryContent& content);

    /// Adds the microphone position to the library and marks it as installed. Does nothing if `file.isValid()` returns
    /// false. This check doesn't cover all values, so the import can still fail.
    ///
    /// If one of these exceptions is thrown, the library hasn't changed:
    /// - `QvReadonlyFileError` if the library is read-only
    /// - `QvLibraryError` if an id can't be used as a folder name, or if the instrument is unknown and the file doesn't
    /// describe it
    /// - the exceptions of JSONNode::getValue() if a value is missing or has the wrong type
    ///
    /// If saving the library fails, the position has already been added.
    void importMicPositionFile(const QvMicPositionFile& file, bool saveAndIndex);
    /// Checks the values in the file, but doesn't import it. Throws `QvLibraryError` if an id can't be used as a folder
    /// name, and the exceptions of JSONNode::getValue() if a value is missing or has the wrong type.
    static void requireImportable(const QvMicPositionFile& file);

    using FileLoadedCallback = std::function<void(const std::string& path, bool isValid)>;
    /// Loads each file, calls `onLoaded`, and imports the file. Stops at the first error, and throws it. At the end,
    /// saves and indexes the library once, even after an error. The library isn't locked between two files, so other
    /// threads don't have to wait.
    void importMicPositionFiles(const std::vector<std::string>& paths, const FileLoadedCallback& onLoaded = {});

    /// Builds the search index from the installed instruments. Reports errors to the console instead of throwing them.
    void index() const;
    /// Builds the search index only if it doesn't match the library. This can happen if the process has ended between
    /// saving and indexing.
    void indexIfOutdated() const;
    /// Returns the best results first. Throws `QvIndexDBError` if the database can't be read.
    std::vector<QvIndexEntry> searchLibrary(const std::string& query) const;

    void onLibraryContentChanged() override { saveToFileAndIndex(); }
    void onLibraryInstallationStatusChanged() override { rollUpStatus(series); }
    void onLibraryInstallationProgressChanged() override { rollUpProgress(series); }

private:
    struct LoadedLibraryFile;

    /// Throws `std::logic_error` if this thread has already locked the library. This happens if a listener tries to
    /// load, save, merge or import.
    [[nodiscard]] std::unique_lock<threading::OwnedMutex> lockModel();

    void tryLoadFromFile();
    void mergeFile();
    void requireWritable() const;
    void insertIntoIndex() const;
    void addOrUpdateMicPosition(const QvMicPositionFile& file);

    const std::unique_ptr<juce::UndoManager> undoManager;
    /// Points to this object, but doesn't own it. Each series stores a weak pointer to the library, and a weak pointer
    /// can only be created from a shared pointer.
    std::shared_ptr<QvModelBubblingNode> self;

    threading::OwnedMutex modelMutex;
    /// See isFileDamaged(). Only changed while `modelMutex` is locked.
    std::atomic<bool> fileIsDamaged{false};

    /// Protects the two members below. If you need both mutexes, lock `modelMutex` first.
    std::mutex readingMutex;
    /// The content of "Library.json" as it was last read. After mergeChanges() has copied it to the library, it's kept
    /// for a while, because freeing its memory takes a long time. The next call of readChanges() frees it, usually on a
    /// background thread.
    std::shared_ptr<const LoadedLibraryFile> reading;
    /// The inode and the modification time of the file that was last merged into the library.
    std::pair<std::uint64_t, std::int64_t> mergedVersion;
};

} // namespace Sampler
