/*
 * Manages the microphone positions, articulations and presets of an instrument in the library.
 * Most answers about the instrument are calculated on demand from a snapshot of its microphone
 * positions, while status and progress are rolled up and passed on to the collection when a
 * position changes. The download functions only set flags on the positions and then announce that
 * the content has changed.
 */
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"

#include "Backend/Strings/StringUtils.h"
#include "Drives.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/Series/ChildLists.h"

#include <charconv>

namespace Sampler
{
namespace
{

using Instrument = QvLibraryInstrumentModel;

/// Returns true if the text is a version number that can be compared. Texts such as "1..2" pass isVersionNumber(), but
/// comparing them would throw an exception.
bool isComparableVersion(const std::string& version)
{
    const auto beginsWithNumber = [](const std::string& position)
    {
        // from_chars() reports an error if the part is empty, like the middle one of "1..2", or if
        // its number doesn't fit into an int.
        int number = 0;
        return std::from_chars(position.data(), position.data() + position.size(), number).ec == std::errc();
    };
    return StringUtils::isVersionNumber(version) &&
           std::ranges::all_of(StringUtils::split(version, "."), beginsWithNumber);
}

} // namespace

QvLibraryInstrumentModel::QvLibraryInstrumentModel(juce::UndoManager& libraryUndoManager, ParentLink collection)
    : QvLibraryNode(libraryUndoManager, std::move(collection), 0)
{
}

Instrument::MicPosition QvLibraryInstrumentModel::createMicPosition()
{
    return std::make_shared<QvLibraryMicPositionModel>(getUndoManager(), weak_from_this());
}

Instrument::MicPosition QvLibraryInstrumentModel::addMicPosition()
{
    auto micPosition = micPositions.add(createMicPosition());
    // This sort uses the sortIndex that the new position has now. If the caller sets another one
    // afterwards, the list has to be sorted again.
    sortMicPositions();
    return micPosition;
}

void QvLibraryInstrumentModel::removeMicPosition(const MicPosition& micPosition)
{
    if (!micPositions.remove(micPosition))
        return;
    sortMicPositions();
    onLibraryInstallationStatusChanged();
}

void QvLibraryInstrumentModel::sortMicPositions()
{
    // The sort is stable, so positions with the same sortIndex keep their order and don't jump
    // around when another one is added or removed.
    micPositions.change([](auto& all) { std::ranges::stable_sort(all, compareMicPositionOrder); });
}

Instrument::MicPosition QvLibraryInstrumentModel::tryGetMicPositionWithId(const std::string& micPositionId) const
{
    return ChildLists::findWithId(micPositions, micPositionId);
}

Instrument::Articulation QvLibraryInstrumentModel::createArticulation() const
{
    return std::make_shared<QvLibraryArticulationModel>(getUndoManager());
}

Instrument::Articulation QvLibraryInstrumentModel::tryGetArticulationWithId(const std::string& articulationId) const
{
    return ChildLists::findWithId(articulations, articulationId);
}

Instrument::Articulation
QvLibraryInstrumentModel::tryGetArticulationWithTitle(const std::string& articulationTitle) const
{
    return ChildLists::findWithTitle(articulations, articulationTitle);
}

Instrument::PolyMapPreset QvLibraryInstrumentModel::createPolyMapPreset() const
{
    return std::make_shared<QvLibraryPolyMapPresetModel>(getUndoManager());
}

Instrument::PolyMapPreset QvLibraryInstrumentModel::tryGetPolyMapPresetWithId(const std::string& presetId) const
{
    return ChildLists::findWithId(polyMapPresets, presetId);
}

Instrument::PolyMapPreset QvLibraryInstrumentModel::tryGetPolyMapPresetWithTitle(const std::string& presetTitle) const
{
    return ChildLists::findWithTitle(polyMapPresets, presetTitle);
}

void QvLibraryInstrumentModel::reset()
{
    resetAll(id, title, subtitle, sortIndex, color, folder, genre, keywords, onlineVersion);
    resetArticulations();
    resetMicPositions();
}

void QvLibraryInstrumentModel::resetArticulations()
{
    ChildLists::resetAndRemoveAll(articulations);
}

void QvLibraryInstrumentModel::resetMicPositions()
{
    ChildLists::resetAndRemoveAll(micPositions);
}

bool QvLibraryInstrumentModel::isInstalled() const
{
    // Looks at the installed flag and not at the installation status, so the two can differ for a
    // position.
    return micPositions.find([](const auto& micPosition) { return micPosition.installed.get(); }) != nullptr;
}

void QvLibraryInstrumentModel::askDrivesAhead() const
{
    // Includes the positions that aren't installed, because their paths may be on other drives.
    for (const auto& position : micPositions.snapshot())
        checkDriveInBackground(position->filePath.get());
}

std::shared_ptr<QvInstrumentDefinition> QvLibraryInstrumentModel::getInstrumentDefinition() const
{
    // Created before the paths are collected, so that it already exists while the files are
    // loaded. The definition then takes it over and keeps it for as long as it needs the files. If
    // loading returns null, it is released at the end of this function.
    auto use = std::make_shared<InstrumentReadLock>(std::vector{id.get()});
    std::vector<std::string> paths;
    for (const auto& micPosition : micPositions.snapshot())
        if (micPosition->installed.get())
            paths.push_back(micPosition->filePath.get());
    const auto definition = QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);
    if (definition)
        definition->use = std::move(use);
    return definition;
}

std::string QvLibraryInstrumentModel::getInstalledVersion() const
{
    std::string lowest;
    for (const auto& micPosition : micPositions.snapshot())
    {
        const auto version = micPosition->installedInstrumentVersion.get();
        // Only installed positions from the shop count. The version check has to come before the
        // comparison below, which would throw an exception for a malformed version. If no position
        // qualifies, the result is empty.
        const bool qualifies = micPosition->installed.get() &&
                               micPosition->origin.equals(QvLibraryMicPositionModel::SHOP_ORIGIN) &&
                               isComparableVersion(version);
        // The first qualifying version is taken without a comparison, because the empty start
        // value isn't a version number.
        if (qualifies && (lowest.empty() || StringUtils::versionIsSameOrLater(lowest, version)))
            lowest = version;
    }
    return lowest;
}

void QvLibraryInstrumentModel::pauseDownloading()
{
    controlDownloads(
        [](QvLibraryMicPositionModel& micPosition) {
            // The status is checked first, so the flag is never set for a position in another
            // stage.
            return micPosition.getInstallationStatus() == Status::DOWNLOADING &&
                   micPosition.downloadPausedByUser.set(true);
        });
}

void QvLibraryInstrumentModel::resumeDownloading()
{
    // Doesn't check the status, so the flag is also cleared for a position that is no longer in
    // the stage DOWNLOADING.
    controlDownloads([](QvLibraryMicPositionModel& micPosition)
                     { return micPosition.downloadPausedByUser.set(false); });
}

void QvLibraryInstrumentModel::cancelDownloading()
{
    controlDownloads(
        [](QvLibraryMicPositionModel& micPosition)
        {
            const auto stage = micPosition.getInstallationStatus();
            // A position with a reported problem can be cancelled in any stage. Without one, a
            // position that is UNPACKING, for example, is left alone.
            const bool isInstallationStuck = stage == Status::STOPPED || !micPosition.downloadProblem.equals("");
            if (stage != Status::ACCEPTED && stage != Status::DOWNLOADING && !isInstallationStuck)
                return false;
            // This is only a request. The status stays as it is here.
            micPosition.downloadCancelRequested = true;
            return true;
        });
}

void QvLibraryInstrumentModel::controlDownloads(bool (*control)(QvLibraryMicPositionModel&))
{
    bool affected = false;
    // Unlike ||, the operator |= always evaluates its right side, so control() runs for every
    // position, even after one was affected. The change is then announced once for all of them.
    for (const auto& micPosition : micPositions.snapshot())
        affected |= control(*micPosition);
    if (affected)
        onLibraryContentChanged();
}

std::vector<Instrument::MicPosition> QvLibraryInstrumentModel::getSuggestedInstallationMicPositions() const
{
    return ChildLists::select(micPositions.snapshot(), &QvLibraryNode::isSuggested);
}

bool QvLibraryInstrumentModel::hasCompletedDownloading() const
{
    // Positions that are AVAILABLE or SUGGESTED come before this range, so they don't count as
    // unfinished. An instrument without positions also returns true.
    return !hasPositionBetween(Status::ACCEPTED, Status::RESTARTED);
}

bool QvLibraryInstrumentModel::hasCompletedMoving() const
{
    return !hasPositionBetween(Status::ACCEPTED, Status::MOVING);
}

bool QvLibraryInstrumentModel::hasPositionBetween(Status first, Status last) const
{
    const auto isBetween = [=](const QvLibraryNode& micPosition)
    {
        const auto stage = micPosition.getInstallationStatus();
        // Relies on the order of the enum values. From ACCEPTED to RESTARTED are the values 2 to
        // 6, and MOVING is 10, so a position that is UNPACKING (8) has completed downloading but
        // not moving.
        return stage >= first && stage <= last;
    };
    return micPositions.find(isBetween) != nullptr;
}

void QvLibraryInstrumentModel::onLibraryInstallationStatusChanged()
{
    passStatusUp(micPositions);
}

void QvLibraryInstrumentModel::onLibraryInstallationProgressChanged()
{
    // Leaves out positions that are AVAILABLE or IMPORTED. If one is IMPORTED and two are
    // DOWNLOADING at 20 and 40 percent, the result is 30. Once all are IMPORTED, none is left to
    // count and the progress becomes 0.
    rollUpProgress(micPositions, &QvLibraryNode::isInstalling);
    QvLibraryNode::onLibraryInstallationProgressChanged();
}

bool compareMicPositionOrder(const Instrument::MicPosition& a, const Instrument::MicPosition& b)
{
    // Must stay a strict comparison, because sorting with <= would be undefined behaviour for
    // equal values.
    return a->sortIndex.get() < b->sortIndex.get();
}

std::optional<std::size_t> LibraryInstrumentModelAccess::findMicrophonePositionWithId(const Instrument& instrument,
                                                                                      const std::string& id)
{
    // One snapshot serves the whole loop, so the size and the elements belong together. The
    // returned index refers to this order and may no longer fit after positions are added, removed
    // or sorted.
    const auto all = instrument.micPositions.snapshot();
    for (std::size_t index = 0; index < all.size(); ++index)
        if (all[index]->id.equals(id) && all[index]->getInstallationStatus() == QvLibraryInstallationStatus::IMPORTED)
            return index;
    return std::nullopt;
}

} // namespace Sampler
