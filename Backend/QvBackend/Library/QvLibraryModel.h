// The library of the process: series, their collections, their instruments, their microphone positions. It is kept in
// "Library.json" and indexed in "Index.db". The sampler models share it through `juce::SharedResourcePointer`.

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

/// Any thread may look things up and walk the tree. Loading, saving, merging and importing exclude each other, and
/// their listeners run under that lock: one that calls any of the four gets a `std::logic_error`.
class QvLibraryModel : public Model, public QvModelBubblingNode, public QvLibraryInstallationState
{
public:
    using Series = std::shared_ptr<QvLibrarySeriesModel>;
    using Collection = std::shared_ptr<QvLibraryCollectionModel>;
    using Instrument = std::shared_ptr<QvLibraryInstrumentModel>;
    using MicPosition = std::shared_ptr<QvLibraryMicPositionModel>;

    /// Loads the file; a failure is reported.
    QvLibraryModel();
    ~QvLibraryModel() override;

    ElementList<QvLibrarySeriesModel> series;
    /// The tree has been saved, or holds what another process has saved. With that ends whatever brings new content.
    ListenerCollectionTrigger<> settled;

    /// For these three, -1 stands for the downloader's default.
    Property<int> maxNumberOfConcurrentDownloads{-1};
    Property<int> retryFailedDownloadsAfterSeconds{-1};
    Property<int> timeoutFailedDownloadsAfterSeconds{-1};
    Property<bool> micMergeClipDetectionActive{true};
    Property<bool> useDefaultVariationCC{false};

    /// The articulation or preset last selected in the browser or on the search page.
    Property<std::string> selectedArticulationId;
    /// Set while another process owns the application data folder.
    Property<bool> readonly;

    bool isReadonly() const { return readonly.get(); }
    /// While read-only, loads what the other process has saved since; a failure is reported. Message thread.
    void followFile();
    /// Its two halves. Reading takes long, and any thread may do it ahead.
    void readChanges();
    void mergeChanges();
    /// Loads that once more, clears the read-only flag, and saves the paths that were found meanwhile. Reports
    /// failures.
    void promoteToMutable();

    // The tree. Lookups give the first match in tree order, or null.

    /// Does not add it.
    Series createSeries();
    Series addSeries() { return series.add(createSeries()); }
    void removeSeries(const Series& oneSeries);
    void resetSeriess();
    void reset() { resetSeriess(); }

    Series tryGetSeriesWithId(const std::string& id) const;
    Series tryGetSeriesWithTitle(const std::string& title) const;
    Collection tryGetCollectionWithId(const std::string& id) const;
    Instrument tryGetInstrumentWithId(const std::string& id) const;
    /// Looks only into the first instrument with that id.
    MicPosition tryGetMicPositionWithKey(const std::string& instrumentId, const std::string& micPositionId) const;

    std::vector<Collection> getAllCollections() const;
    std::vector<Instrument> getAllInstruments() const;

    // Installation.

    /// The instruments that have an installed version.
    std::vector<QvInstalledInstrumentEntry> getInstalledInstrumentEntries() const;
    std::vector<Collection> getInstallationCollections() const;
    std::vector<Collection> getSuggestedInstallationCollections() const;
    /// The bytes of its suggested positions; 0 without such a collection.
    std::int64_t getFirstSuggestedCollectionOnlineContentSize() const;
    /// Each with the id of its instrument.
    std::vector<std::pair<std::string, MicPosition>> getAllInstallingMicPositions() const;
    std::vector<Instrument> getAllInstallingInstruments() const;
    bool installationIsInProgress() const { return !getAllInstallingMicPositions().empty(); }

    // The file.

    /// Gives the tree the file's content; without a file nothing happens. What is in both stays the same object, and
    /// keeps a path that was found here. Throws at a missing key or a value of the wrong type, and keeps what it has
    /// read until then.
    void loadFromFile();
    /// Whether the file may list what the tree lacks, since it failed to load. The next save ends that.
    bool isFileDamaged() const { return fileIsDamaged; }
    /// Throws `QvReadonlyFileError` while read-only; a failed write is reported. A file that failed to load is first
    /// copied to a name of its own, and if that throws it is left alone.
    void saveToFile();
    void saveToFileAndIndex();

    // The shop's catalogue.

    /// Adds what the tree lacks, refreshes texts and sizes, then saves and indexes. Throws `QvShopError` for a
    /// catalogue that can't be merged: what was merged until then stays, and nothing is saved.
    void updateWithUserOnlineLibraryContent(const QvOnlineLibraryContent& content);

    // Import.

    /// Enters the position as installed; a file that is not valid is ignored. Throws `QvReadonlyFileError` while
    /// read-only, `QvLibraryError` for an unknown instrument without an offline fallback and for ids that can't be
    /// folder names, and the JSON layer's errors: the tree is then unchanged. What else saving throws comes after the
    /// change.
    void importMicPositionFile(const QvMicPositionFile& file, bool saveAndIndex);
    /// Throws the errors that a file for a known instrument would give.
    static void requireImportable(const QvMicPositionFile& file);

    using FileLoadedCallback = std::function<void(const std::string& path, bool isValid)>;
    /// Loads each file, tells the callback, and imports it. An error ends the run and is passed on. What was imported
    /// is saved and indexed once, at the end, also after an error. No lock is held between files.
    void importMicPositionFiles(const std::vector<std::string>& paths, const FileLoadedCallback& onLoaded = {});

    // Search.

    /// Rebuilds the index from the installed instruments. A failure is reported.
    void index() const;
    /// Does so when it holds something else: the process may have ended between saving and indexing.
    void indexIfOutdated() const;
    /// The best hits first. Throws `QvIndexDBError` when the database fails.
    std::vector<QvIndexEntry> searchLibrary(const std::string& query) const;

    void onLibraryContentChanged() override { saveToFileAndIndex(); }
    void onLibraryInstallationStatusChanged() override { rollUpStatus(series); }
    void onLibraryInstallationProgressChanged() override { rollUpProgress(series); }

private:
    struct FileReading;

    /// Throws the `std::logic_error`.
    [[nodiscard]] std::unique_lock<threading::OwnedMutex> lockModel();

    void tryLoadFromFile();
    void mergeFile();
    void requireWritable() const;
    void insertIntoIndex() const;
    void enterMicPosition(const QvMicPositionFile& file);

    const std::unique_ptr<juce::UndoManager> undoManager;
    /// Owns nothing: it gives the series a weak link, as the nodes below have to their parents.
    std::shared_ptr<QvModelBubblingNode> self;

    threading::OwnedMutex modelMutex;
    /// The file holds something that the tree doesn't. Written under the model mutex.
    std::atomic<bool> fileIsDamaged{false};

    /// Taken after the model mutex.
    std::mutex readingMutex;
    /// What was read last. It may have been merged, and ends on the next thread that reads: that takes long too.
    std::shared_ptr<const FileReading> reading;
    /// The inode and the time of the file that was merged last.
    std::pair<std::uint64_t, std::int64_t> mergedVersion;
};

} // namespace Sampler
