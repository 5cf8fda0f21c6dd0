#include "QvFrontend/MissingFiles/MissingPosition.h"

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{
namespace
{

constexpr auto containerExtension = ".qvmeta";

MissingPosition describe(const QvLibraryInstrumentModel& instrument, const QvLibraryModel::MicPosition& position,
                         const juce::String& title)
{
    const juce::String storedPath = position->filePath.get();
    const bool isPacked = position->origin.equals(QvLibraryMicPositionModel::SHOP_ORIGIN);
    const auto usualName = (isPacked ? title + containerExtension + "/" : juce::String()) + title + ".qvmf";
    return {.position = position,
            .instrumentId = instrument.id.get(),
            .micPositionId = position->id.get(),
            .shownText = title,
            .storedPath = storedPath,
            .searchName = storedPath.isEmpty() ? usualName : storedPath};
}

} // namespace

void MissingPosition::storeFoundPath() const
{
    if (const auto model = position.lock(); model != nullptr && isFound())
    {
        model->filePath.set(foundPath);
        model->contentDirectoryPath.set(
            juce::File(getPathOnDisk(foundPath)).getParentDirectory().getFullPathName().toStdString());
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

std::vector<MissingPosition> findAllMissingPositions(const QvSamplerModel& model)
{
    juce::StringArray keys;
    for (const auto& instrument : model.getLibraryModel().getAllInstruments())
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
