// The part of QvSamplerModel that checks whether sample files are missing, and adds merged microphone positions to the
// library. The user creates such a position by mixing several others.

#include "QvBackend/Sampler/QvSamplerModel.h"

#include "Backend/Exceptions/FirstFailure.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Loading/MicPositionLoading.h"

namespace Sampler
{

juce::StringArray QvSamplerModel::checkMissingFiles(const QvLibraryInstrumentModel* libraryInstrument)
{
    juce::StringArray keys;
    if (libraryInstrument == nullptr)
        return keys;

    libraryInstrument->askDrivesAhead();
    for (const auto& micPosition : libraryInstrument->micPositions.snapshot())
        if (micPosition->installed.get() && !isOnDisk(micPosition->filePath.get()))
            keys.addIfNotAlreadyThere(makeMissingPositionKey(libraryInstrument->id.get(), micPosition->id.get()));
    return keys;
}

bool QvSamplerModel::checkForMissingFiles(const QvLibraryInstrumentModel* libraryInstrument,
                                          std::function<void()> onFilesFound)
{
    restoreMissingContent();
    // Reset the property first. Otherwise its listeners wouldn't be notified if the keys are the same, and the dialog
    // for missing files wouldn't open again.
    missingFilesOfLastCheck.reset();
    const auto keys = checkMissingFiles(libraryInstrument);
    afterMissingFiles = keys.isEmpty() ? nullptr : std::move(onFilesFound);
    missingFilesOfLastCheck.set(keys);
    return keys.isEmpty();
}

void QvSamplerModel::onMissingFilesFound()
{
    if (const auto goOn = std::exchange(afterMissingFiles, nullptr))
        goOn();
}

void QvSamplerModel::getMissingSamplesArrays(const juce::StringArray& keys, juce::StringArray& names,
                                             std::vector<std::weak_ptr<QvLibraryMicPositionModel>>& positions) const
{
    const auto libraryInstruments = getLibraryModel().getAllInstruments();
    for (const auto& key : keys)
        for (const auto& instrument : libraryInstruments)
            for (const auto& micPosition : instrument->micPositions.snapshot())
                if (makeMissingPositionKey(instrument->id.get(), micPosition->id.get()) == key.toRawUTF8())
                {
                    names.add(instrument->title.get() + " - " + micPosition->title.get());
                    positions.push_back(micPosition);
                }
}

bool QvSamplerModel::importMicPositionIntoLibrary(const std::string& instrumentId, const std::string&,
                                                  const std::string& micPositionFilePath)
{
    const auto file = QvBackendFileManager::getInstance().loadMicPositionFile(micPositionFilePath);
    if (!file->isValid())
        return false;

    getLibraryModel().importMicPositionFile(*file, true);
    FirstFailure failure;
    for (const auto& instrument : instruments.snapshot())
        if (instrument->id.equals(instrumentId))
            failure.run(
                [&]
                {
                    appendMicPosition(*this, instrument, *file);
                    instrument->engage();
                });
    failure.rethrow();
    return true;
}

} // namespace Sampler
