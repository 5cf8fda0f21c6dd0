// An instrument of the library, with its microphone positions and the descriptions of what it can play.

#pragma once

#include "QvBackend/Library/Series/QvLibraryArticulationModel.h"
#include "QvBackend/Library/Series/QvLibraryMicPositionModel.h"
#include "QvBackend/Library/Series/QvLibraryPolyMapPresetModel.h"

#include <optional>
#include <vector>

namespace Sampler
{

class QvInstrumentDefinition;
struct QvIndexEntry;

/// The `create` functions add nothing. Lookups give the first match, or null.
class QvLibraryInstrumentModel : public QvLibraryNode, public std::enable_shared_from_this<QvLibraryInstrumentModel>
{
public:
    using MicPosition = std::shared_ptr<QvLibraryMicPositionModel>;
    using Articulation = std::shared_ptr<QvLibraryArticulationModel>;
    using PolyMapPreset = std::shared_ptr<QvLibraryPolyMapPresetModel>;

    QvLibraryInstrumentModel(juce::UndoManager& libraryUndoManager, ParentLink collection);

    Property<int> sortIndex;
    /// The version that the shop offers.
    Property<std::string> onlineVersion;
    Property<std::string> subtitle;
    /// An index into the palette.
    Property<int> color;
    Property<std::string> folder;
    Property<std::string> genre;
    Property<std::string> keywords;
    /// A hash of what "Library.json" had for it when it was read last. Only the library's loading uses it.
    std::string storedContent;

    /// In the order of their sort indexes.
    ElementList<QvLibraryMicPositionModel> micPositions;
    ElementList<QvLibraryArticulationModel> articulations;
    ElementList<QvLibraryPolyMapPresetModel> polyMapPresets;

    MicPosition createMicPosition();
    /// Listeners get the index at which it was appended; then it is sorted in, with sort index 0.
    MicPosition addMicPosition();
    void removeMicPosition(const MicPosition& micPosition);
    void sortMicPositions();
    MicPosition tryGetMicPositionWithId(const std::string& micPositionId) const;

    Articulation createArticulation() const;
    Articulation addArticulation() { return articulations.add(createArticulation()); }
    void removeArticulation(const Articulation& articulation) { articulations.remove(articulation); }
    Articulation tryGetArticulationWithId(const std::string& articulationId) const;
    Articulation tryGetArticulationWithTitle(const std::string& articulationTitle) const;

    PolyMapPreset createPolyMapPreset() const;
    PolyMapPreset addPolyMapPreset() { return polyMapPresets.add(createPolyMapPreset()); }
    PolyMapPreset tryGetPolyMapPresetWithId(const std::string& presetId) const;
    PolyMapPreset tryGetPolyMapPresetWithTitle(const std::string& presetTitle) const;

    /// The presets stay.
    void reset();
    void resetArticulations();
    void resetMicPositions();

    /// Some mic position is.
    bool isInstalled() const;
    /// Of all positions. Nobody waits for their answers yet.
    void askDrivesAhead() const;
    /// Reads the files of the installed positions; null when there is none. Throws what reading throws.
    std::shared_ptr<QvInstrumentDefinition> getInstrumentDefinition() const;
    /// The lowest version among the positions installed from the shop, or nothing.
    std::string getInstalledVersion() const;

    /// When they affect a position, the library is saved and indexed, and what that throws reaches the caller.
    void pauseDownloading();
    void resumeDownloading();
    void cancelDownloading();

    std::vector<MicPosition> getSuggestedInstallationMicPositions() const;
    bool hasCompletedDownloading() const;
    bool hasCompletedMoving() const;

    std::string getSearchContent() const;
    /// Adds this instrument's row to the search index.
    void index(const std::string& seriesId, const std::string& collectionId, const std::string& city,
               const std::string& studio, const std::string& collectionContent) const;
    void populateResultData(QvIndexEntry& entry, const std::string& city, const std::string& studio) const;

    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;

private:
    /// `control` answers whether it affected the position.
    void controlDownloads(bool (*control)(QvLibraryMicPositionModel&));
    bool hasPositionBetween(Status first, Status last) const;
};

bool compareMicPositionOrder(const QvLibraryInstrumentModel::MicPosition& a,
                             const QvLibraryInstrumentModel::MicPosition& b);

namespace LibraryInstrumentModelAccess
{

/// The index of the first IMPORTED position with that id.
std::optional<std::size_t> findMicrophonePositionWithId(const QvLibraryInstrumentModel& instrument,
                                                        const std::string& id);

} // namespace LibraryInstrumentModelAccess

} // namespace Sampler
