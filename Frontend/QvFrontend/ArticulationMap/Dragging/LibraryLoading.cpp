#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"
#include "QvBackend/Sampler/Loading/PatchFileDefiner.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

namespace Sampler
{
namespace
{

/// Calls `action(slot, entry)` for each slot that contains a valid index of `list`.
template <typename Entry, typename Action>
void forEachValidSlot(const DragNDropArticulationArray& slots, const ElementList<Entry>& list, Action action)
{
    const auto entries = list.snapshot();
    for (std::size_t slot = 0; slot < slots.indices.size(); ++slot)
        if (const auto index = slots.indices[slot]; index >= 0 && index < std::ssize(entries))
            action(slot, *entries[static_cast<std::size_t>(index)]);
}

QvInstrumentLoadResult load(QvSamplerModel& samplerModel, const QvInstrumentDefinition& definition, const EntryIds& ids,
                            const DropPlace& place)
{
    if (place.existing == nullptr)
        return samplerModel.loadInstrument(
            definition, {.ids = ids, .insertIndex = place.position, .midiChannel = place.midiChannel});

    const auto index = samplerModel.instruments.indexOf(place.existing);
    if (!index)
        return {};
    return samplerModel.loadInstrument(
        definition, {.ids = ids, .existingIndex = static_cast<int>(*index), .insertPosition = place.position});
}

} // namespace

bool hasLegatoVariant(const QvLibraryArticulationModel& articulation)
{
    return articulation.legatoActiveOnDefault.get() && !articulation.autoSustain.get();
}

LibraryEntries listAllEntries(const QvLibraryInstrumentModel& libraryInstrument)
{
    LibraryEntries entries;
    int index = 0;
    for (const auto& articulation : libraryInstrument.articulations.snapshot())
    {
        if (hasLegatoVariant(*articulation))
            entries.articulations.append(index, true);
        entries.articulations.append(index++);
    }
    for (index = 0; index < std::ssize(libraryInstrument.polyMapPresets); ++index)
        entries.presets.append(index);
    return entries;
}

EntryIds listEntryIds(const QvLibraryInstrumentModel& libraryInstrument, const LibraryEntries& entries)
{
    EntryIds ids;
    forEachValidSlot(
        entries.articulations, libraryInstrument.articulations,
        [&](std::size_t slot, const QvLibraryArticulationModel& articulation)
        { ids.push_back(articulation.id.get() + (entries.articulations.flags[slot] ? legatoVariantMarker : "")); });
    forEachValidSlot(entries.presets, libraryInstrument.polyMapPresets,
                     [&](std::size_t slot, const QvLibraryPolyMapPresetModel& preset)
                     {
                         const auto place = preset.insertAfterArticIdx.get() + static_cast<std::ptrdiff_t>(slot);
                         ids.insert(place >= 0 && place < std::ssize(ids) ? ids.begin() + place : ids.end(),
                                    preset.id.get());
                     });
    return ids;
}

std::vector<EntryIds> splitIntoParts(const EntryIds& ids)
{
    std::vector<EntryIds> parts;
    for (const auto& id : ids)
    {
        if (parts.empty() || parts.back().size() == entriesPerPart)
            parts.emplace_back();
        parts.back().push_back(id);
    }
    return parts;
}

std::shared_ptr<QvInstrumentDefinition> readValidDefinition(const QvLibraryInstrumentModel& libraryInstrument,
                                                            const char* invalidText)
{
    auto definition = libraryInstrument.getInstrumentDefinition();
    if (definition != nullptr && definition->isValid())
        return definition;

    report(ConsoleMessageSeverity::ERROR, "Load Error", invalidText,
           definition != nullptr ? definition->getValidationReport()
                                 : "No microphone position of \"" + libraryInstrument.title.get() + "\" is installed.");
    return nullptr;
}

QvInstrumentLoadResult loadForDrop(QvSamplerModel& samplerModel, const QvLibraryInstrumentModel& libraryInstrument,
                                   const EntryIds& ids, const DropPlace& place)
{
    if (!samplerModel.checkForMissingFiles(&libraryInstrument))
        return {};
    const auto definition = readValidDefinition(libraryInstrument);
    if (definition == nullptr)
        return {};

    if (place.existing == nullptr && samplerModel.selectRestoredInstrument(
                                         libraryInstrument.id.get(), {.ids = ids, .midiChannel = place.midiChannel}))
        return {};

    const auto selected = samplerModel.getSelectedInstrument();
    auto result = load(samplerModel, *definition, ids, place);
    if (!result.articulations.empty() || !result.polyMapPresets.empty())
        return result;

    if (place.existing == nullptr && result.instrument != nullptr)
        samplerModel.removeInstrument(result.instrument);
    if (selected)
        samplerModel.setSelectedInstrument(selected);
    return {};
}

} // namespace Sampler
