#include "QvFrontend/Library/Shared/DoubleClickLoading.h"

#include "Frontend/RunAndReport.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

namespace Sampler::DoubleClickLoading
{
namespace
{

constexpr auto failureText = "Error while loading instrument.";

bool needsListOfEntries(const QvLibraryInstrumentModel& instrument)
{
    return instrument.articulations.size() >= entriesPerPart || instrument.articulations.find(hasLegatoVariant);
}

/// Reads the files of the instrument, and calls `action` if they are valid. If files are missing, asks the user for
/// them first. `ids` says what `action` will load. It is empty for the whole instrument.
void load(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument, const EntryIds& ids,
          const char* invalidText,
          const std::function<void(const QvLibraryInstrumentModel&, const QvInstrumentDefinition&)>& action)
{
    const auto readAndAct = [&samplerModel, weakInstrument = instrument.weak_from_this(), ids, invalidText, action]
    {
        const auto found = weakInstrument.lock();
        if (found == nullptr || !QvSamplerModel::checkMissingFiles(found.get()).isEmpty() ||
            samplerModel.selectRestoredInstrument(found->id.get(), {.ids = ids}))
            return;
        runAndReport("Load Error", failureText,
                     [&]
                     {
                         if (const auto definition = readValidDefinition(*found, invalidText))
                             action(*found, *definition);
                     });
    };
    samplerModel.getLibraryModel().followFile();
    if (instrument.isInstalled() && samplerModel.checkForMissingFiles(&instrument, readAndAct))
        readAndAct();
}

} // namespace

void loadWhole(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument)
{
    load(samplerModel, instrument, {}, invalidInstrumentText,
         [&samplerModel](const auto&, const auto& definition) { samplerModel.loadInstrument(definition); });
}

void loadWholeInParts(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument)
{
    if (!needsListOfEntries(instrument))
        return loadWhole(samplerModel, instrument);

    const auto loadParts =
        [&samplerModel](const QvLibraryInstrumentModel& found, const QvInstrumentDefinition& definition)
    {
        std::shared_ptr<QvInstrumentModel> last;
        for (const auto& part : splitIntoParts(listEntryIds(found, listAllEntries(found))))
            last = samplerModel.loadInstrument(definition, {.ids = part}).instrument;
        if (last != nullptr)
            last->decoupleKeyRanges();
    };
    load(samplerModel, instrument, {}, invalidInstrumentText, loadParts);
}

void loadEntries(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& instrument, const EntryIds& ids)
{
    load(samplerModel, instrument, ids, "The instrument/articulation is invalid.",
         [&samplerModel, ids](const auto&, const auto& definition)
         { samplerModel.loadInstrument(definition, {.ids = ids}); });
}

void selectEntry(const QvSamplerModel& samplerModel, const EntryIds& ids)
{
    if (!ids.empty())
        runAndReport("Load error", failureText,
                     [&] { samplerModel.getLibraryModel().selectedArticulationId.set(ids.front()); });
}

} // namespace Sampler::DoubleClickLoading
