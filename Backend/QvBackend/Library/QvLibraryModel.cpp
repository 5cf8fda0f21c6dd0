/*
 * Keeps the library in memory as a tree of series, collections, instruments and microphone
 * positions, and searches this tree from the top down. The constructor fills it from the file.
 * Loading and saving hold the lock from lockModel(), and the destructor waits for calls through
 * `self` before it empties the tree.
 */
#include "QvBackend/Library/QvLibraryModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/Series/ChildLists.h"

#include <juce_data_structures/juce_data_structures.h>

namespace Sampler
{

// `self` doesn't own the library, so its deleter does nothing. Its reference count only shows
// whether someone is using the library through it, which the destructor relies on.
QvLibraryModel::QvLibraryModel()
    : QvModelBubblingNode(nullptr),
      QvLibraryInstallationState(0),
      readonly(QvBackendFileManager::getInstance().isReadonly()),
      undoManager(std::make_unique<juce::UndoManager>()),
      self(this, [](QvModelBubblingNode*) {})
{
    tryLoadFromFile();
    // A read-only library skips this step. promoteToMutable() makes up for it as soon as the
    // library may write.
    if (!isReadonly())
        indexIfOutdated();
}

QvLibraryModel::~QvLibraryModel()
{
    // Another thread may be calling this object through `self` right now. Wait until it has finished, and prevent
    // further calls. Otherwise, the library could be saved while it's being emptied.
    const std::weak_ptr link = std::exchange(self, nullptr);
    // The pointer that std::exchange() returned is already destroyed here, so `link` expires as
    // soon as no other thread holds a copy of `self`.
    while (!link.expired())
        std::this_thread::yield();

    resetSeriess();
}

std::unique_lock<threading::OwnedMutex> QvLibraryModel::lockModel()
{
    // Listeners run in the thread that changes the library, which may already hold the mutex.
    // Waiting for it again would never end, so this is reported as an error. Callers must keep the
    // returned lock until their work is done.
    if (modelMutex.isHeldByThisThread())
        throw std::logic_error("A listener of the library may not load, save, merge or import.");
    return std::unique_lock(modelMutex);
}

void QvLibraryModel::tryLoadFromFile()
{
    runGuarded("Library error", "Failed to load library.", [this] { loadFromFile(); });
}

void QvLibraryModel::saveToFileAndIndex()
{
    // If saving throws, for example because the library is read-only, index() isn't called.
    saveToFile();
    index();
}

QvLibraryModel::Series QvLibraryModel::createSeries()
{
    return std::make_shared<QvLibrarySeriesModel>(*undoManager, self);
}

void QvLibraryModel::removeSeries(const Series& oneSeries)
{
    if (series.remove(oneSeries))
        onLibraryInstallationStatusChanged();
}

void QvLibraryModel::resetSeriess()
{
    ChildLists::resetAndRemoveAll(series);
}

QvLibraryModel::Series QvLibraryModel::tryGetSeriesWithId(const std::string& id) const
{
    return ChildLists::findWithId(series, id);
}

QvLibraryModel::Series QvLibraryModel::tryGetSeriesWithTitle(const std::string& title) const
{
    return ChildLists::findWithTitle(series, title);
}

QvLibraryModel::Collection QvLibraryModel::tryGetCollectionWithId(const std::string& id) const
{
    // If an id occurs twice, the first match in the order of the series is returned.
    for (const auto& oneSeries : series.snapshot())
        if (auto collection = oneSeries->tryGetCollectionWithId(id))
            return collection;
    return nullptr;
}

QvLibraryModel::Instrument QvLibraryModel::tryGetInstrumentWithId(const std::string& id) const
{
    for (const auto& collection : getAllCollections())
        if (auto instrument = collection->tryGetInstrumentWithId(id))
            return instrument;
    return nullptr;
}

QvLibraryModel::MicPosition QvLibraryModel::tryGetMicPositionWithKey(const std::string& instrumentId,
                                                                     const std::string& micPositionId) const
{
    const auto instrument = tryGetInstrumentWithId(instrumentId);
    // A position id is only looked up within its instrument, so two instruments can both have a
    // position "close". The result is null if either id is unknown.
    return instrument ? instrument->tryGetMicPositionWithId(micPositionId) : nullptr;
}

std::vector<QvLibraryModel::Collection> QvLibraryModel::getAllCollections() const
{
    std::vector<Collection> all;
    for (const auto& oneSeries : series.snapshot())
        std::ranges::copy(oneSeries->collections.snapshot(), std::back_inserter(all));
    return all;
}

std::vector<QvLibraryModel::Instrument> QvLibraryModel::getAllInstruments() const
{
    std::vector<Instrument> all;
    for (const auto& collection : getAllCollections())
        std::ranges::copy(collection->instruments.snapshot(), std::back_inserter(all));
    return all;
}

std::vector<QvInstalledInstrumentEntry> QvLibraryModel::getInstalledInstrumentEntries() const
{
    std::vector<QvInstalledInstrumentEntry> entries;
    // Instruments without an installed version are left out.
    for (const auto& instrument : getAllInstruments())
        if (auto version = instrument->getInstalledVersion(); !version.empty())
            entries.push_back({instrument->id.get(), std::move(version)});
    return entries;
}

std::vector<QvLibraryModel::Collection> QvLibraryModel::getInstallationCollections() const
{
    return ChildLists::select(getAllCollections(), &QvLibraryNode::isInstalling);
}

std::vector<QvLibraryModel::Collection> QvLibraryModel::getSuggestedInstallationCollections() const
{
    std::vector<Collection> suggested;
    // Filters on two levels: a suggested collection is ignored if its series isn't suggested.
    for (const auto& oneSeries : ChildLists::select(series.snapshot(), &QvLibraryNode::isSuggested))
        std::ranges::copy_if(oneSeries->collections.snapshot(), std::back_inserter(suggested),
                             &QvLibraryNode::isSuggested);
    return suggested;
}

std::int64_t QvLibraryModel::getFirstSuggestedCollectionOnlineContentSize() const
{
    const auto suggested = getSuggestedInstallationCollections();
    if (suggested.empty())
        return 0;

    // Must be a 64-bit number, because two positions of 6000000000 already add up to 12000000000.
    // Only the suggested positions in the suggested instruments of the first collection count.
    std::int64_t size = 0;
    for (const auto& instrument : suggested.front()->getSuggestedInstallationInstruments())
        for (const auto& micPosition : instrument->getSuggestedInstallationMicPositions())
            size += micPosition->onlineContentSize.get();
    return size;
}

std::vector<std::pair<std::string, QvLibraryModel::MicPosition>> QvLibraryModel::getAllInstallingMicPositions() const
{
    std::vector<std::pair<std::string, MicPosition>> installing;
    for (const auto& instrument : getAllInstruments())
        for (const auto& micPosition : instrument->micPositions.snapshot())
            if (micPosition->isInstalling())
                installing.emplace_back(instrument->id.get(), micPosition);
    return installing;
}

std::vector<QvLibraryModel::Instrument> QvLibraryModel::getAllInstallingInstruments() const
{
    return ChildLists::select(getAllInstruments(), &QvLibraryNode::isInstalling);
}

} // namespace Sampler
