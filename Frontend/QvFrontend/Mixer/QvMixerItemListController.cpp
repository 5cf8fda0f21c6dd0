#include "QvFrontend/Mixer/QvMixerItemListController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/InstrumentMerging.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Mixer/Merge/QvMicMergeProgressWindow.h"
#include "QvFrontend/Mixer/QvMixerSection.h"
#include "QvFrontend/Mixer/QvMixerView.h"
#include "QvFrontend/ReadonlyTooltip.h"

namespace Sampler
{
namespace
{

/// Adds, removes and sorts sections until there is one for each model, in the order of the models. `create(model,
/// section)` returns a controller that connects the two.
template <typename Element, typename Child, typename Create>
void updateRow(QvMixerViewport& viewport, const ElementList<Element>& models,
               std::vector<std::unique_ptr<Child>>& controllers, Element* (Child::*getModel)() const, Create create)
{
    auto& row = viewport.itemsComponent;
    const auto hasLeft = [&](const auto& controller) { return !models.indexOf(std::invoke(getModel, controller)); };
    for (const auto& controller : controllers)
        if (hasLeft(controller))
            row.removeItem(controller->getMixerSection());
    std::erase_if(controllers, hasLeft);

    std::vector<const QvMixerSection*> order;
    for (const auto& model : models.snapshot())
    {
        auto found = std::ranges::find(controllers, model.get(), getModel);
        if (found == controllers.end())
        {
            auto section = std::make_unique<QvMixerSection>();
            found = controllers.insert(found, create(model, *section));
            row.addItem(std::move(section));
        }
        order.push_back((*found)->getMixerSection());
    }
    row.sortItems(order);
    viewport.resized();
}

} // namespace

QvMixerItemListController::QvMixerItemListController(MasterController& masterController,
                                                     juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(nullptr)
{
}

QvMixerItemListController::~QvMixerItemListController() = default;

void QvMixerItemListController::bind(QvMixerView& mixerView, QvSamplerModel& model)
{
    removeModelListeners();
    instrumentControllers.clear();
    micRemoteControllers.clear();
    view = &mixerView;
    samplerModel = &model;
    view->micMergeSetupWindow.setListener(this);
    view->instrumentsViewport.itemsComponent.clearItems();
    view->micRemotesViewport.itemsComponent.clearItems();

    const auto follow = [this](const auto& list, const ListenerCollection<>& sorted, const Callback& update)
    {
        for (const auto* change : {&list.added, &list.removed})
            addModelHandler(*change, [update](std::size_t) { update(); });
        addModelChangeHandler(sorted, update, true);
    };
    follow(model.instruments, model.instrumentsSorted, [this] { onInstrumentsChanged(); });
    follow(model.micPositionRemotes, model.micRemotesSorted, [this] { onMicRemotesChanged(); });
    addModelHandler(model.getLibraryModel().readonly, &QvMixerItemListController::onReadonlyFlagSet);
}

void QvMixerItemListController::onInstrumentsChanged()
{
    const auto create = [this](const auto& instrument, QvMixerSection& section)
    {
        auto controller = std::make_unique<QvMixerInstrumentController>(*getMasterController(), getUndoManager(), this);
        controller->bind(instrument, section);
        controller->listener = this;
        return controller;
    };
    updateRow(view->instrumentsViewport, samplerModel->instruments, instrumentControllers,
              &QvMixerInstrumentController::getInstrumentModel, create);
    onReadonlyFlagSet();

    if (mergingInstrument && !samplerModel->instruments.indexOf(mergingInstrument.get()))
    {
        mergingInstrument.reset();
        view->micMergeSetupWindow.closeButtonPressed();
    }
}

void QvMixerItemListController::onMicRemotesChanged()
{
    const auto create = [this](const auto& remote, QvMixerSection& section)
    {
        auto controller = std::make_unique<QvMicPositionRemoteController>(*getMasterController(), getUndoManager());
        controller->bind(section, remote);
        return controller;
    };
    updateRow(view->micRemotesViewport, samplerModel->micPositionRemotes, micRemoteControllers,
              &QvMicPositionRemoteController::getMicPositionRemoteModel, create);
}

void QvMixerItemListController::onReadonlyFlagSet()
{
    const bool isReadonly = samplerModel->getLibraryModel().isReadonly();
    for (const auto& controller : instrumentControllers)
        showReadonlyState(controller->getMixerSection()->mainItem.mergeButton, isReadonly);
}

void QvMixerItemListController::unwrapAllInstruments()
{
    for (const auto& controller : instrumentControllers)
        controller->getMixerSection()->mainItem.unwrapButton.setToggleState(true, juce::sendNotification);
}

void QvMixerItemListController::onMixerUnwrapButtonClicked()
{
    view->instrumentsViewport.resized();
    view->micRemotesViewport.resized();
}

void QvMixerItemListController::micMergeButtonClicked(QvMixerInstrumentController& controller)
{
    if (!MicMerging::hasSources(*controller.getInstrumentModel()))
    {
        setMergingInstrument(mergingInstrument);
        refusal =
            askQuestion({.title = "Mic Merge",
                         .message = "All microphone positions of \"" + controller.getInstrumentModel()->title.get() +
                                    "\" are silent. Switch on the positions that you want to merge.",
                         .answers = {"OK"},
                         .associatedComponent = view},
                        [](int) {});
        return;
    }
    setMergingInstrument(controller.getInstrumentModel()->shared_from_this());
    view->micMergeSetupWindow.open(MicMerging::listTakenNames(*samplerModel, *mergingInstrument));
}

void QvMixerItemListController::startMicMerge(const juce::String& name)
{
    if (!mergingInstrument)
        return;
    auto data = MicMerging::makeProcessData(*samplerModel, *mergingInstrument, name.toStdString());
    if (data.sources.empty())
        return cancel();
    mergeRun = std::make_unique<QvMicMergeProgressWindow>(std::move(data), *view, [this] { onMicMergeComplete(); });
}

void QvMixerItemListController::onMicMergeComplete()
{
    mergeRun.reset();
    setMergingInstrument(nullptr);
}

void QvMixerItemListController::setMergingInstrument(std::shared_ptr<QvInstrumentModel> instrument)
{
    mergingInstrument = std::move(instrument);
    for (const auto& controller : instrumentControllers)
        controller->getMixerSection()->mainItem.mergeButton.setToggleState(
            controller->getInstrumentModel() == mergingInstrument.get(), juce::dontSendNotification);
}

} // namespace Sampler
