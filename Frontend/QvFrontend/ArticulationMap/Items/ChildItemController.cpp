#include "QvFrontend/ArticulationMap/Items/ChildItemController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemView.h"

namespace Sampler
{
namespace
{

constexpr int preloadPollMs = 100;

} // namespace

void ChildItemController::bindChild(ChildItemView& itemView, ChildPtr childModel, InstrumentPtr instrumentModel,
                                    QvSamplerModel& samplerModel)
{
    view = &itemView;
    child = std::move(childModel);
    auto& state = view->getState();
    bindItem(*view, state, std::move(instrumentModel), samplerModel);

    const auto properties = getProperties(*child);
    mirror(properties.title, state.title);
    mirror(properties.active, state.active);
    mirrorBothWays(properties.switchValue, state.switchValue);
    mirror(instrument->midiChannel, state.midiChannel);
    addModelChangeHandler(properties.preloadInitiated, &ChildItemController::onPreloadChanged, true);
    showSelection();
}

void ChildItemController::showSelection()
{
    view->getState().selected.set(getSelectedChild(*sampler) == child);
}

void ChildItemController::showActive()
{
    view->getState().active.set(getProperties(*child).active.get());
}

std::ptrdiff_t ChildItemController::countActiveArticulations() const
{
    return std::ranges::count_if(instrument->articulations.snapshot(),
                                 [](const auto& articulation) { return articulation->active.get(); });
}

void ChildItemController::onContextMenuClicked(int itemId)
{
    switch (itemId)
    {
    case ChildItemState::purge: return purge();
    case ChildItemState::duplicate: return requestDuplicate();
    case ChildItemState::remove: return requestRemoval();
    case ChildItemState::transposeUp: return transpose(1);
    case ChildItemState::transposeDown: return transpose(-1);
    case ChildItemState::keyRangeLowUp: return moveKeyRange(KeyRangeEnd::low, 1);
    case ChildItemState::keyRangeLowDown: return moveKeyRange(KeyRangeEnd::low, -1);
    case ChildItemState::keyRangeHighUp: return moveKeyRange(KeyRangeEnd::high, 1);
    case ChildItemState::keyRangeHighDown: return moveKeyRange(KeyRangeEnd::high, -1);
    }
}

void ChildItemController::onPreloadChanged()
{
    // Reset the flag here, because nothing else does. If the preload ended while the editor was closed, the flag is
    // still set.
    auto& preloadInitiated = getProperties(*child).preloadInitiated;
    if (preloadInitiated.get() && getPreloadProgress() >= preloadComplete)
        preloadInitiated.set(false);

    const bool isPreloading = preloadInitiated.get();
    view->setActive(!isPreloading);
    if (isPreloading)
        startTimer(preloadPollMs);
    else
        stopTimer();
}

void ChildItemController::timerCallback()
{
    runAndReport([this] { onPreloadChanged(); });
}

} // namespace Sampler
