#include "QvFrontend/ArticulationMap/QvArticulationMapController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapItemsController.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapView.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsController.h"
#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsController.h"
#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsView.h"
#include "QvFrontend/Toolkit/Dialogs/LosingWork.h"

namespace Sampler
{
namespace
{

struct Remapping
{
    const char* menuText;
    const char* label;
    QvArticulationSwitchType type;
};

/// The first entry has the menu item ID 1, the second one has ID 2, and so on.
constexpr Remapping remappings[] = {
    {"\tWith Key Switches", "KS", QvArticulationSwitchType::KEYSWITCH},
    {"\tWith Midi Channels", "MIDI", QvArticulationSwitchType::MIDI_SWITCH},
    {"\tWith CC Values", "CC", QvArticulationSwitchType::CC_SWITCH},
    {"\tWith Program Changes", "PRG", QvArticulationSwitchType::PC_SWITCH},
};
constexpr int clearListId = std::size(remappings) + 1;

} // namespace

QvArticulationMapController::QvArticulationMapController(MasterController& masterController,
                                                         juce::UndoManager& instanceUndoManager,
                                                         QvControllerBubblingNode* parentNode)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      QvControllerBubblingNode(parentNode),
      itemsController(std::make_unique<QvArticulationMapItemsController>(masterController, instanceUndoManager, this)),
      articulationOptionsController(
          std::make_unique<QvArticulationOptionsController>(masterController, instanceUndoManager)),
      presetOptionsController(std::make_unique<QvPolyMapPresetOptionsController>(masterController, instanceUndoManager))
{
}

QvArticulationMapController::~QvArticulationMapController() = default;

void QvArticulationMapController::bind(QvArticulationMapView& mapView, QvSamplerModel& samplerModel)
{
    removeModelListeners();
    view = &mapView;
    sampler = &samplerModel;
    view->gearButton.onGearButtonClicked = weakCallback([this] { onOptionsButton(); });
    itemsController->bind(*view->itemsView, *sampler);
    articulationOptionsController->bindFrontend(*view->articulationOptionsView);
    presetOptionsController->bindFrontend(*view->presetOptionsView);

    addModelHandler(sampler->instruments.removed,
                    [this](std::size_t)
                    {
                        if (sampler->instruments.empty())
                            view->setSelectedMapping({});
                    });
    // Articulations and presets are deselected before they are removed. So this handler also disconnects the option
    // pages from removed models.
    addModelHandler(sampler->selectedEntryChanged, &QvArticulationMapController::onSelectedEntryChanged);
    showOptionPage();
}

void QvArticulationMapController::onSelectedEntryChanged()
{
    // While the player is reading a project, or rebuilding all instruments for the "Remap" menu, many entries are
    // selected one after another. So show the option page only once, at the end. The switch modes are already correct,
    // so don't adapt them.
    if (sampler->loading || sampler->remapping)
    {
        hideOptionPages();
        return triggerAsyncUpdate();
    }
    showOptionPage();
    adaptSwitchModeToSelection();
}

void QvArticulationMapController::handleAsyncUpdate()
{
    runAndReport([this] { showOptionPage(); });
}

void QvArticulationMapController::adaptSwitchModeToSelection()
{
    const auto instrument = sampler->getSelectedInstrument();
    if (!instrument || !instrument->switchMode.equals(QvArticulationSwitchMode::POLY))
        return;

    // POLY mode is for combinations of several articulations. If an active preset is selected instead, return to MONO
    // mode.
    if (const auto preset = sampler->getSelectedPolyMapPreset(); preset && preset->active.get())
        instrument->switchMode.set(QvArticulationSwitchMode::MONO);
    else
        instrument->onArticulationActivationsChanged(false);
}

void QvArticulationMapController::showOptionPage()
{
    if (const auto articulation = sampler->getSelectedArticulation())
    {
        presetOptionsController->unbindBackend();
        articulationOptionsController->bindBackend(*articulation, *sampler->getSelectedInstrument(), *sampler);
        view->setArticulationOptionsVisible(true, false);
    }
    else if (const auto preset = sampler->getSelectedPolyMapPreset())
    {
        articulationOptionsController->unbindBackend();
        presetOptionsController->bindBackend(*preset, *sampler);
        view->presetOptionsView->setTitle(preset->title.get());
        view->setArticulationOptionsVisible(false, true);
    }
    else
        hideOptionPages();
}

void QvArticulationMapController::hideOptionPages()
{
    view->setArticulationOptionsVisible(false, false);
    articulationOptionsController->unbindBackend();
    presetOptionsController->unbindBackend();
}

void QvArticulationMapController::onOptionsButton()
{
    juce::PopupMenu menu;
    menu.addSectionHeader("Remap:");
    for (int itemId = 1; const auto& remapping : remappings)
        menu.addItem(itemId++, remapping.menuText);
    menu.addSeparator();
    menu.addItem(clearListId, "Clear List");
    optionsMenu = showMenu(std::move(menu), juce::PopupMenu::Options().withTargetComponent(view->gearButton),
                           [this](int itemId) { onOptionsPopupMenuClicked(itemId); });
}

void QvArticulationMapController::onOptionsPopupMenuClicked(int itemId)
{
    if (itemId == clearListId)
        askBeforeLosingWork(optionsMenu, *sampler, "Clear", *view, [this] { sampler->clearInstruments(); });
    else if (itemId != 0)
    {
        const auto& remapping = remappings[itemId - 1];
        const auto remap = [&]
        {
            if (remapping.type == QvArticulationSwitchType::MIDI_SWITCH)
                sampler->remapWithMidiChannels();
            else
                sampler->remapWithSwitches(remapping.type);
        };
        // If some files can't be read, report an error. The instruments are remapped nevertheless.
        runAndReport("Load Error", "Cannot load the files of the remapped instruments.", remap);
        view->setSelectedMapping(remapping.label);
    }
}

} // namespace Sampler
