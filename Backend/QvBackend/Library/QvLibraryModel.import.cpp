// Adds microphone positions to the library. All values that can cause an error are read first, so a damaged file
// doesn't change the library.

#include "QvBackend/Library/QvLibraryModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/OwnFolder.h"
#include "QvBackend/Library/QvLibraryError.h"
#include "QvBackend/Library/Series/ChildLists.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using ChildLists::withId;
using Status = QvLibraryInstallationStatus;

constexpr auto IMPORT_ERROR_TITLE = "Cannot import file.";
// Default for a missing instrument sort index. install() then leaves the index in the library
// unchanged, and does the same if the file itself contains -1.
constexpr int NO_SORT_INDEX = -1;

// Rules for copying optional texts from the file to the library. `WhenEmpty` decides whether an empty text replaces the
// text in the library.

enum WhenEmpty
{
    // With `KEEP`, an empty text is skipped and the library's text stays. With `OVERWRITE`, it
    // clears the library's text.
    KEEP,
    OVERWRITE
};

// One row of the tables below. A table belongs to one node type, so a property of another type
// doesn't compile. applyTexts() uses `whenMissing` before it checks for an empty text, so a
// default that isn't empty is written even with `KEEP`.
template <typename Node>
struct TextRule
{
    const char* key;
    Property<std::string> Node::*property;
    WhenEmpty whenEmpty = KEEP;
    const char* whenMissing = "";
};

// Also applied to a series that is already in the library. If the file has no series title, the
// title becomes empty, but a missing genre leaves the old one.
constexpr TextRule<QvLibrarySeriesModel> seriesTexts[] = {
    {ROOT_NODE__SERIES_TITLE_FIELD, &QvLibrarySeriesModel::title, OVERWRITE},
    {ROOT_NODE__SERIES_GENRE_FIELD, &QvLibrarySeriesModel::genre},
};

// Without a title in the file, the collection is called "Collection", even if it had another title
// before. A missing subtitle clears the old one. The other texts only change if the file has a
// value for them.
constexpr TextRule<QvLibraryCollectionModel> collectionTexts[] = {
    {ROOT_NODE__COLLECTION_TITLE_FIELD, &QvLibraryCollectionModel::title, OVERWRITE, "Collection"},
    {ROOT_NODE__COLLECTION_SUBTITLE_FIELD, &QvLibraryCollectionModel::subtitle, OVERWRITE},
    {ROOT_NODE__COLLECTION_GENRE_FIELD, &QvLibraryCollectionModel::genre},
    {ROOT_NODE__COLLECTION_KEYWORDS_FIELD, &QvLibraryCollectionModel::keywords},
    {ROOT_NODE__COLLECTION_DEVELOPER_FIELD, &QvLibraryCollectionModel::developer},
    {ROOT_NODE__COLLECTION_STUDIO_FIELD, &QvLibraryCollectionModel::studio},
    {ROOT_NODE__COLLECTION_CITY_FIELD, &QvLibraryCollectionModel::city},
};

// Kept apart from `collectionTexts`, because applyThumbnails() converts these names to paths and
// skips both if the shop's thumbnails are present. It ignores empty names without looking at
// `whenEmpty`.
constexpr TextRule<QvLibraryCollectionModel> thumbnailNames[] = {
    {ROOT_NODE__COLLECTION_SMALL_THUMBNAIL_FILENAME_FIELD, &QvLibraryCollectionModel::smallThumbnailFilename},
    {ROOT_NODE__COLLECTION_BIG_THUMBNAIL_FILENAME_FIELD, &QvLibraryCollectionModel::bigThumbnailFilename},
};

// Only applied to an instrument that installFromOfflineFallback() has just created. Importing
// another position of a known instrument doesn't change these texts.
constexpr TextRule<QvLibraryInstrumentModel> instrumentTexts[] = {
    {ROOT_NODE__INSTRUMENT_TITLE_FIELD, &QvLibraryInstrumentModel::title, KEEP, "Instrument"},
    {ROOT_NODE__INSTRUMENT_FOLDER_FIELD, &QvLibraryInstrumentModel::folder},
    {ROOT_NODE__INSTRUMENT_GENRE_FIELD, &QvLibraryInstrumentModel::genre},
    {ROOT_NODE__INSTRUMENT_KEYWORDS_FIELD, &QvLibraryInstrumentModel::keywords},
};

// Applied at each import, also to a position that exists already. The version is overwritten even
// by an empty text, so the version of an earlier file doesn't remain next to the new file path.
constexpr TextRule<QvLibraryMicPositionModel> micPositionTexts[] = {
    {ROOT_NODE__ORIGIN_FIELD, &QvLibraryMicPositionModel::origin, OVERWRITE, QvLibraryMicPositionModel::DEFAULT_ORIGIN},
    {ROOT_NODE__INSTRUMENT_VERSION_FIELD, &QvLibraryMicPositionModel::installedInstrumentVersion, OVERWRITE},
};

void applyTexts(const JSONNode& file, const auto& rules, auto& node)
{
    // For example, if the instrument title is missing, `text` is "Instrument" and is set. If the
    // title is present but empty, `KEEP` skips it. An empty subtitle is set, because its rule is
    // `OVERWRITE`.
    for (const auto& rule : rules)
        if (const auto text = file.getValue(rule.key, rule.whenMissing); !text.empty() || rule.whenEmpty == OVERWRITE)
            (node.*rule.property).set(text);
}

/// Thumbnails from the shop take precedence over those of the file.
void applyThumbnails(const QvMicPositionFile& file, QvLibraryCollectionModel& collection)
{
    if (!collection.thumbnailImageSignature.equals(""))
        return;

    // The library doesn't store the bare file name, but a path that is built from the location of
    // the microphone position file, the images folder and the name.
    const auto folder = file.getValue(ROOT_NODE__IMAGES_LOCATION_FIELD, "Images");
    for (const auto& rule : thumbnailNames)
        if (const auto name = file.getValue(rule.key, rule.whenMissing); !name.empty())
            (collection.*rule.property).set(QvBackendFileManager::getContentFilePath(file.getFilePath(), folder, name));
}

// Values that are mandatory or have to be converted. Reading them can fail, so all of them are read before the library
// is changed.

struct ArticulationValues
{
    std::string id;
    std::string title;
    bool legatoActiveOnDefault;
    bool autoSustain;
};

struct PresetValues
{
    std::string id;
    std::string title;
    // Only used when the preset is new, see addOrUpdatePreset().
    int insertAfterArticIdx;
};

// Holds what each import needs. The ids of the series and the collection aren't included, because
// only installFromOfflineFallback() needs them, and it reads them itself before its first change.
struct FileValues
{
    std::string instrumentId;
    int instrumentSortIndex;
    int color;
    std::string micPositionId;
    std::string micPositionTitle;
    int micPositionSortIndex;
    std::vector<ArticulationValues> articulations = {};
    std::vector<PresetValues> presets = {};
};

ArticulationValues readArticulation(const JSONNode& node)
{
    const auto legato = node.getNode(ARTICULATION_NODE__LEGATO_OPTIONS_NODE);
    const auto mainOptions = node.getNode(ARTICULATION_NODE__MAIN_OPTIONS_NODE);
    // Legato is only on by default if the file has legato options, adaptive legato can be used,
    // and the legato field is true. If adaptive legato can't be used, the result is false even if
    // the legato field is true. The adaptive legato field is mandatory as soon as the options
    // exist, but a file without the options is accepted.
    return {.id = node.getValue<std::string>(ARTICULATION_NODE__ID_FIELD),
            .title = node.getValue<std::string>(ARTICULATION_NODE__TITLE_FIELD),
            .legatoActiveOnDefault = legato &&
                                     legato->getValue<bool>(LEGATO_OPTIONS_NODE__CAN_USE_ADAPTIVE_LEGATO_FIELD) &&
                                     legato->getValue(LEGATO_OPTIONS_NODE__LEGATO_FIELD, false),
            .autoSustain = mainOptions && mainOptions->getValue(MAIN_OPTIONS_NODE__CAN_AUTO_SUSTAIN_FIELD, false)};
}

PresetValues readPreset(const JSONNode& node)
{
    return {.id = node.getValue<std::string>(POLYMAPPRESET_NODE__ID_FIELD),
            .title = node.getValue<std::string>(POLYMAPPRESET_NODE__TITLE_FIELD),
            .insertAfterArticIdx = node.getValue<int>(POLYMAPPRESET_NODE__INSERTAFTERARTICIDX_FIELD)};
}

// Only reads the file and doesn't touch the library, so it needs no lock. A mandatory value that
// is added to the import belongs here, so that requireImportable() checks it too.
FileValues readValues(const JSONNode& file)
{
    FileValues values{.instrumentId = readFolderSafeId(file, ROOT_NODE__INSTRUMENT_ID_FIELD),
                      .instrumentSortIndex = file.getValue(ROOT_NODE__INSTRUMENT_SORT_INDEX_FIELD, NO_SORT_INDEX),
                      .color = file.getValue<int>(ROOT_NODE__INSTRUMENT_COLOR_FIELD),
                      .micPositionId = readFolderSafeId(file, ROOT_NODE__MIC_POSITION_ID_FIELD),
                      .micPositionTitle = file.getValue<std::string>(ROOT_NODE__MIC_POSITION_TITLE_FIELD),
                      .micPositionSortIndex = file.getValue(ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD, 0)};
    // A single articulation with a missing id or title makes the whole import fail, instead of
    // being skipped.
    for (const auto& node : file.getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY))
        values.articulations.push_back(readArticulation(node));
    for (const auto& node : file.tryGetArrayItems(ROOT_NODE__POLYMAPPRESETS_ARRAY))
        values.presets.push_back(readPreset(node));
    return values;
}

// The functions below change the library.

/// Returns the entry with this id. If there is none, looks for an entry that has this title but no id, and gives it the
/// id. Returns null if there is no such entry either.
template <typename Entry>
std::shared_ptr<Entry> findEntry(const ElementList<Entry>& entries, const std::string& id, const std::string& title)
{
    if (auto entry = ChildLists::findWithId(entries, id))
        return entry;

    // An entry with the same title but a different id doesn't match. For example, if the library
    // has "Staccato" with id "a1" and the file has "Staccato" with id "a2", the result is null and
    // the caller adds a second entry.
    auto entry = entries.find([&](const Entry& listed) { return listed.id.equals("") && listed.title.equals(title); });
    // From now on the entry is found by its id, even if its title changes. Another entry of the
    // file with the same title can't take it over any more.
    if (entry)
        entry->id.set(id);
    return entry;
}

void addOrUpdateArticulation(QvLibraryInstrumentModel& instrument, const ArticulationValues& values)
{
    auto articulation = findEntry(instrument.articulations, values.id, values.title);
    if (!articulation)
        articulation = withId(instrument.addArticulation(), values.id);
    articulation->title.set(values.title);
    articulation->legatoActiveOnDefault.set(values.legatoActiveOnDefault);
    articulation->autoSustain.set(values.autoSustain);
}

void addOrUpdatePreset(QvLibraryInstrumentModel& instrument, const PresetValues& values)
{
    auto preset = findEntry(instrument.polyMapPresets, values.id, values.title);
    if (!preset)
    {
        preset = withId(instrument.addPolyMapPreset(), values.id);
        // Only set on creation. A later import updates the title of the preset, but keeps this
        // index.
        preset->insertAfterArticIdx.set(values.insertAfterArticIdx);
    }
    preset->title.set(values.title);
}

// The caller must have locked the library. Both known and newly created instruments end up here.
void install(const QvMicPositionFile& file, const FileValues& values, QvLibraryInstrumentModel& instrument)
{
    // The first positive sort index wins. If the library has 0 and the file 7, it becomes 7. If
    // the library has 3 and the file 7, it stays 3.
    if (instrument.sortIndex.get() <= 0 && values.instrumentSortIndex != NO_SORT_INDEX)
        instrument.sortIndex.set(values.instrumentSortIndex);
    // The color belongs to the whole instrument, so the position that was imported last determines
    // it.
    instrument.color.set(values.color);

    auto position = instrument.tryGetMicPositionWithId(values.micPositionId);
    if (!position)
    {
        // Don't call addMicPosition(), because it sorts the list before the new position has got its sort index. The
        // new position would move to the front, and then stay in front of older positions with the same sort index.
        position = withId(instrument.micPositions.add(instrument.createMicPosition()), values.micPositionId);
        // An existing position keeps its previous status until the import is complete.
        position->setInstallationStatus(Status::IMPORTING);
    }
    position->title.set(values.micPositionTitle);
    position->sortIndex.set(values.micPositionSortIndex);
    position->filePath.set(file.getFilePath());
    applyTexts(file, micPositionTexts, *position);

    // Articulations and presets that aren't in this file stay in the instrument, because they may
    // come from another of its microphone positions.
    for (const auto& articulation : values.articulations)
        addOrUpdateArticulation(instrument, articulation);
    for (const auto& preset : values.presets)
        addOrUpdatePreset(instrument, preset);

    // Set after the path, texts and articulations, so that a listener which reacts to this flag or
    // to the status finds them complete.
    position->installed.set(true);
    position->setInstallationStatus(Status::IMPORTED);
    // Has to come after setting the sort index. An existing position can move too, if the file
    // gives it a new index.
    instrument.sortMicPositions();
}

void installFromOfflineFallback(const QvMicPositionFile& file, const FileValues& values, QvLibraryModel& library)
{
    // This check and the two ids below can throw, so they come before addSeries(). Otherwise, a
    // failed import would leave an empty series behind.
    if (!file.hasNode(ROOT_NODE__OFFLIINE_FALLBACK_NODE))
        throw QvLibraryError(IMPORT_ERROR_TITLE,
                             "Cannot connect the mic position to existing online content and the mic position file "
                             "does not contain an offline fallback section.");
    const auto seriesId = file.getValue<std::string>(ROOT_NODE__SERIES_ID_FIELD);
    const auto collectionId = file.getValue<std::string>(ROOT_NODE__COLLECTION_ID_FIELD);

    // Series and collections are only matched by id. One with the same title but another id isn't
    // reused.
    auto series = library.tryGetSeriesWithId(seriesId);
    if (!series)
        series = withId(library.addSeries(), seriesId);
    applyTexts(file, seriesTexts, *series);

    auto collection = series->tryGetCollectionWithId(collectionId);
    if (!collection)
        collection = withId(series->addCollection(), collectionId);
    applyTexts(file, collectionTexts, *collection);
    applyThumbnails(file, *collection);

    // Added without a search, because the caller has already looked for this id in the whole
    // library. Calling this function for a known instrument would create a duplicate.
    const auto instrument = withId(collection->addInstrument(), values.instrumentId);
    applyTexts(file, instrumentTexts, *instrument);

    install(file, values, *instrument);
}

} // namespace

void QvLibraryModel::importMicPositionFile(const QvMicPositionFile& file, bool saveAndIndex)
{
    if (!file.isValid())
        return;

    // The lock is released when this call returns. Saving locks the library again, and lockModel()
    // throws an exception if this thread still holds the lock.
    addOrUpdateMicPosition(file);
    if (saveAndIndex)
        saveToFileAndIndex();
}

void QvLibraryModel::requireImportable(const QvMicPositionFile& file)
{
    // The values are discarded. Only the exceptions matter.
    readValues(file);
}

void QvLibraryModel::addOrUpdateMicPosition(const QvMicPositionFile& file)
{
    // Read before locking, so other threads don't wait for it, and an error leaves the library
    // unchanged.
    const auto values = readValues(file);

    // Searching and adding have to happen under the same lock. Otherwise, two threads that import
    // positions of the same unknown instrument could both create it.
    const auto lock = lockModel();
    requireWritable();
    if (const auto instrument = tryGetInstrumentWithId(values.instrumentId))
        install(file, values, *instrument);
    else
        installFromOfflineFallback(file, values, *this);
}

void QvLibraryModel::importMicPositionFiles(const std::vector<std::string>& paths, const FileLoadedCallback& onLoaded)
{
    bool changed = false;
    try
    {
        for (const auto& path : paths)
        {
            const auto file = QvBackendFileManager::getInstance().loadMicPositionFile(path);
            // Called without the lock and before the import, so a true value doesn't mean that the
            // import will succeed. If the callback throws an exception, this file isn't imported
            // and the loop ends.
            if (onLoaded)
                onLoaded(path, file->isValid());
            importMicPositionFile(*file, false);
            // Only reached if the import succeeded. If the second of three valid files fails, the
            // first one is still saved and the third one isn't loaded. If the first one fails,
            // nothing is saved.
            changed |= file->isValid();
        }
    }
    catch (...)
    {
        // If saving fails too, report this second error instead of throwing it, because the caller has to get the
        // original exception.
        if (changed)
            runGuarded("Library error", "Failed to save library.", [this] { saveToFileAndIndex(); });
        throw;
    }

    // If the list is empty or no file was valid, the library is neither saved nor indexed.
    if (changed)
        saveToFileAndIndex();
}

} // namespace Sampler
