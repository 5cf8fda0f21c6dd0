#include "QvFrontend/ArticulationMap/Dragging/QvArticulationMapDropTarget.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/Dragging/LibraryLoading.h"
#include "QvFrontend/ArticulationMap/Dragging/QvArticulationMapDropListener.h"

namespace Sampler
{
namespace
{

using Type = DragAndDropDataType;

/// Searches `elements` for the object at this address. Returns false if it isn't there.
template <typename Elements, typename Element>
bool lookUp(const Elements& elements, const void* address, std::shared_ptr<Element>& found)
{
    for (const auto& element : elements)
        if (element.get() == address)
            found = element;
    return found != nullptr;
}

bool dropWhole(const QvLibraryInstrumentModel& instrument, QvArticulationMapDropListener& listener, int insertIndex)
{
    return instrument.articulations.find([](const auto& articulation) { return hasLegatoVariant(articulation); })
               ? listener.onLibraryInstrumentDropped(instrument, listAllEntries(instrument), insertIndex)
               : listener.onLibraryInstrumentDropped(instrument, insertIndex);
}

} // namespace

/// The models that a drag description refers to. Which of them are null depends on the type of the dragged object.
struct QvArticulationMapDropTarget::Dragged
{
    bool lookUpModels(const QvSamplerModel& sampler)
    {
        if (payload.type == Type::libraryInstrument || payload.type == Type::libraryArticulations)
            return lookUp(sampler.getLibraryModel().getAllInstruments(), payload.instrument, libraryInstrument);
        if (!lookUp(sampler.instruments.snapshot(), payload.instrument, instrument))
            return false;
        if (payload.type == Type::articulation)
            return lookUp(instrument->articulations.snapshot(), payload.child, articulation);
        return payload.type == Type::instrument || lookUp(instrument->polyMapPresets.snapshot(), payload.child, preset);
    }

    bool isWantedBy(QvArticulationMapDropListener& receiver) const
    {
        switch (payload.type)
        {
        case Type::instrument: return receiver.isInterestedInInstrumentDrag(*instrument);
        case Type::articulation:
        case Type::polyMapPreset: return receiver.isInterestedInArticulationDrag(*instrument);
        case Type::libraryInstrument: return receiver.isInterestedInLibraryInstrumentDrag(*libraryInstrument);
        case Type::libraryArticulations:
            return receiver.isInterestedInLibraryArticulationsDrag(*libraryInstrument, payload.entries);
        }
        return false;
    }

    bool dropOn(QvArticulationMapDropListener& receiver, int insertIndex) const
    {
        switch (payload.type)
        {
        case Type::instrument: return receiver.onInstrumentDropped(*instrument, insertIndex);
        case Type::articulation: return receiver.onArticulationDropped(*instrument, *articulation, insertIndex);
        case Type::polyMapPreset: return receiver.onPolyMapPresetDropped(*instrument, *preset, insertIndex);
        case Type::libraryInstrument: return dropWhole(*libraryInstrument, receiver, insertIndex);
        case Type::libraryArticulations:
            return receiver.onLibraryArticulationsDropped(*libraryInstrument, payload.entries, insertIndex);
        }
        return false;
    }

    DragPayload payload;
    std::shared_ptr<QvInstrumentModel> instrument{};
    std::shared_ptr<QvArticulationModel> articulation{};
    std::shared_ptr<QvPolyMapPresetModel> preset{};
    std::shared_ptr<QvLibraryInstrumentModel> libraryInstrument{};
};

void QvArticulationMapDropTarget::setDropListener(QvArticulationMapDropListener& newListener,
                                                  const QvSamplerModel& instance)
{
    listener = &newListener;
    samplerModel = &instance;
}

auto QvArticulationMapDropTarget::findDragged(const SourceDetails& details) const -> std::optional<Dragged>
{
    const auto payload = readDragDescription(details.description);
    if (listener == nullptr || !payload || !acceptedTypes.contains(payload->type))
        return std::nullopt;
    Dragged dragged{*payload};
    if (!dragged.lookUpModels(*samplerModel))
        return std::nullopt;
    return dragged;
}

bool QvArticulationMapDropTarget::isInterestedInDrag(const SourceDetails& details) const
{
    const auto dragged = findDragged(details);
    return dragged && dragged->isWantedBy(*listener);
}

void QvArticulationMapDropTarget::handleItemDropped(const SourceDetails& details, int insertIndex) const
{
    if (const auto dragged = findDragged(details))
        dragged->dropOn(*listener, insertIndex);
}

} // namespace Sampler
