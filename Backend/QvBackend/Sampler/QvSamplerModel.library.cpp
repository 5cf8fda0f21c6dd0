// Where an instance meets the library: updates, content that is missing on disk, and merged positions.

#include "QvBackend/Sampler/QvSamplerModel.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/FirstFailure.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Loading/MicPositionLoading.h"
#include "QvBackend/Shop/QvOnlineLibraryContent.h"
#include "QvBackend/Shop/QvShopModel.h"

namespace Sampler
{

bool QvSamplerModel::updateLibrary()
{
    auto& library = getLibraryModel();
    auto& shop = getShopModel();
    if (library.isReadonly())
    {
        // The views show the read-only notice again.
        library.readonly.notify();
        return false;
    }
    if (!shop.isConnectedToTheInternet())
    {
        report(ConsoleMessageSeverity::INFO, "Update Library Info", "Cannot update the library.",
               "The offline library cannot be updated with online info when the system is offline");
        return false;
    }

    const auto merge = [&]
    {
        const auto content = shop.getUserOnlineLibraryContent(library.getInstalledInstrumentEntries());
        library.updateWithUserOnlineLibraryContent(*content, shop);
    };
    return runGuarded("Integration Error", "Cannot update library.", merge);
}

bool QvSamplerModel::updateLibraryIfNotDoneSinceStart()
{
    static bool s_libraryHasBeenUpdatedSinceStart = false;
    if (!s_libraryHasBeenUpdatedSinceStart)
        s_libraryHasBeenUpdatedSinceStart = updateLibrary();
    return s_libraryHasBeenUpdatedSinceStart;
}

juce::StringArray QvSamplerModel::checkMissingFiles(const QvLibraryInstrumentModel* libraryInstrument)
{
    juce::StringArray keys;
    if (libraryInstrument != nullptr)
        for (const auto& micPosition : libraryInstrument->micPositions.snapshot())
            if (micPosition->installed.get() && !isOnDisk(micPosition->filePath.get()))
                keys.addIfNotAlreadyThere(makeMissingPositionKey(libraryInstrument->id.get(), micPosition->id.get()));
    return keys;
}

bool QvSamplerModel::checkForMissingFiles(const QvLibraryInstrumentModel* libraryInstrument,
                                          std::function<void()> whenAnswered)
{
    getLibraryModel().followFile();
    // Emptied first, so that the same keys open the dialogue again.
    singleInstrumentMissingFiles.reset();
    const auto keys = checkMissingFiles(libraryInstrument);
    afterMissingFiles = keys.isEmpty() ? nullptr : std::move(whenAnswered);
    singleInstrumentMissingFiles.set(keys);
    return keys.isEmpty();
}

void QvSamplerModel::goOnAfterMissingFiles()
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
