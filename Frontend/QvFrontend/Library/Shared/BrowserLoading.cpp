#include "QvFrontend/Library/Shared/BrowserLoading.h"

#include "Frontend/RunAndReport.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

namespace Sampler::BrowserLoading
{
namespace
{

constexpr auto failureText = "Error while loading instrument.";

bool needsListOfEntries(const QvLibraryInstrumentModel& instrument)
{
    return instrument.articulations.size() >= entriesPerPart || instrument.articulations.find(hasLegatoVariant);
}

} // namespace

void withValidDefinition(const QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument,
                         const char* invalidText, const std::function<void(const QvInstrumentDefinition&)>& action)
{
    samplerModel.getLibraryModel().followFile();
    const auto readAndAct = [&]
    {
        if (const auto definition = readValidDefinition(instrument, invalidText))
            action(*definition);
    };
    if (instrument.isInstalled())
        runAndReport("Load Error", failureText, readAndAct);
}

void loadWhole(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument)
{
    withValidDefinition(samplerModel, instrument, invalidInstrumentText,
                        [&](const auto& definition) { samplerModel.loadInstrument(definition); });
}

void loadWholeInParts(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument)
{
    if (!needsListOfEntries(instrument))
        return loadWhole(samplerModel, instrument);

    const auto loadParts = [&](const QvInstrumentDefinition& definition)
    {
        std::shared_ptr<QvInstrumentModel> last;
        for (const auto& part : splitIntoParts(listEntryIds(instrument, listAllEntries(instrument))))
            last = samplerModel.loadInstrument(definition, part, -1, true).instrument;
        if (last != nullptr)
            last->decoupleKeyRanges();
    };
    withValidDefinition(samplerModel, instrument, invalidInstrumentText, loadParts);
}

void loadEntries(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument, const EntryIds& ids)
{
    withValidDefinition(samplerModel, instrument, invalidEntryText,
                        [&](const auto& definition) { samplerModel.loadInstrument(definition, ids, -1, true); });
}

void selectEntry(const QvSamplerModel& samplerModel, const EntryIds& ids)
{
    if (!ids.empty())
        runAndReport("Load error", failureText,
                     [&] { samplerModel.getLibraryModel().selectedArticulationId.set(ids.front()); });
}

} // namespace Sampler::BrowserLoading
