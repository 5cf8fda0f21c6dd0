#include "QvFrontend/MissingFiles/MissingPosition.h"

#include "Drives.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

#include <algorithm>
#include <filesystem>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

constexpr auto containerExtension = ".qvmeta";

MissingPosition describe(const QvLibraryInstrumentModel& instrument, const QvLibraryModel::MicPosition& position,
                         const juce::String& title)
{
    const auto storedPath = juce::String::fromUTF8(position->filePath.get().c_str());
    const bool isPacked = position->origin.equals(QvLibraryMicPositionModel::SHOP_ORIGIN);
    const auto usualName = (isPacked ? title + containerExtension + "/" : juce::String()) + title + ".qvmf";
    return {.position = position,
            .instrumentId = instrument.id.get(),
            .micPositionId = position->id.get(),
            .shownText = title,
            .storedPath = storedPath,
            .searchName = storedPath.isEmpty() ? usualName : storedPath};
}

/// If a picture was moved together with the file of the microphone position, corrects the path of the picture. Changes
/// nothing if the picture still exists at its old path.
void updatePathOfMovedPicture(Property<std::string>& picture, const std::string& formerFile,
                              const std::string& foundFile)
{
    const fs::path former = picture.get();
    const auto way = former.lexically_relative(fs::path(getFileOnDisk(formerFile)).parent_path());
    const auto moved = (fs::path(getFileOnDisk(foundFile)).parent_path() / way).lexically_normal().string();
    if (!former.empty() && !way.empty() && !isOnDisk(former) && isOnDisk(moved))
        picture.set(moved);
}

} // namespace

bool MissingPosition::isAt(const std::string& path) const
{
    using namespace QvMicPositionJSONPath;
    try
    {
        const auto file = QvBackendFileManager::getInstance().loadMicPositionFile(path);
        return file->isValid() && file->getValue(ROOT_NODE__INSTRUMENT_ID_FIELD, "") == instrumentId &&
               file->getValue(ROOT_NODE__MIC_POSITION_ID_FIELD, "") == micPositionId;
    }
    catch (const std::exception&)
    {
        return false;
    }
}

bool MissingPosition::findAtLibraryPath()
{
    const auto model = position.lock();
    if (isFound() || model == nullptr)
        return false;
    if (const auto path = model->filePath.get(); isDriveThereAtOnce(path) && isAt(path))
        foundPath = path;
    return isFound();
}

void MissingPosition::storeFoundPath(const QvLibraryModel& library) const
{
    if (const auto model = position.lock(); model != nullptr && isFound())
    {
        for (const auto& collection : library.getAllCollections())
            if (const auto instrument = collection->tryGetInstrumentWithId(instrumentId))
                for (auto* picture : {&collection->smallThumbnailFilename, &collection->bigThumbnailFilename})
                    updatePathOfMovedPicture(*picture, model->filePath.get(), foundPath);
        model->filePath.set(foundPath);
        model->contentDirectoryPath.set(fs::path(getFileOnDisk(foundPath)).parent_path());
    }
}

std::vector<MissingPosition> findMissingPositions(const QvSamplerModel& model, const juce::StringArray& keys)
{
    juce::StringArray titles;
    std::vector<std::weak_ptr<QvLibraryMicPositionModel>> positions;
    model.getMissingSamplesArrays(keys, titles, positions);

    const auto instruments = model.getLibraryModel().getAllInstruments();
    std::vector<MissingPosition> missing;
    for (int index = 0; index < titles.size(); ++index)
    {
        const auto position = positions[static_cast<std::size_t>(index)].lock();
        for (const auto& instrument : instruments)
            if (instrument->micPositions.indexOf(position.get()))
                missing.push_back(describe(*instrument, position, titles[index]));
    }
    return missing;
}

std::vector<MissingPosition> findMissingPositionsOfProject(const QvSamplerModel& model)
{
    auto missing = findMissingPositions(model, model.missingFiles.get());
    for (auto& each : findMissingPositions(model, model.switchedOffMissingFiles.get()))
    {
        each.shownText.clear();
        missing.push_back(std::move(each));
    }
    return missing;
}

std::vector<MissingPosition> findAllMissingPositions(const QvSamplerModel& model)
{
    const auto instruments = model.getLibraryModel().getAllInstruments();
    for (const auto& instrument : instruments)
        instrument->askDrivesAhead();

    juce::StringArray keys;
    for (const auto& instrument : instruments)
        keys.mergeArray(QvSamplerModel::checkMissingFiles(instrument.get()));
    auto missing = findMissingPositions(model, keys);
    for (auto& each : missing)
        if (each.storedPath.isEmpty())
            each.shownText.clear();
    return missing;
}

juce::String getPathOnDisk(const juce::String& path)
{
    return path.upToLastOccurrenceOf(containerExtension, true, false);
}

} // namespace Sampler
